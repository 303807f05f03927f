import { useCallback, useEffect, useMemo, useRef } from 'react';
import { GalleryManager } from './gallery_manager';

/** The gallery with this identifier. */
export const useGallery = (identifier: string) => useMemo(() => GalleryManager.get(identifier), [identifier]);

/**
 * Connects a thumbnail with its gallery: pass `ref` to the view with the picture, and `onGestureEvent` to the press.
 * The open gallery hides that view without rendering the thumbnail.
 */
export function useGalleryItem(
  identifier: string,
  index: number,
  onPress: (identifier: string, index: number) => void,
) {
  const element = useRef<HTMLElement>(null);
  // Keeps the element, because React clears refs while a screen is frozen, and the gallery needs it for closing.
  const ref = useCallback((view: unknown) => {
    if (view instanceof HTMLElement) element.current = view;
  }, []);
  useEffect(() => GalleryManager.get(identifier).registerItem(index, element), [identifier, index]);
  return { ref, onGestureEvent: () => onPress(identifier, index) };
}
