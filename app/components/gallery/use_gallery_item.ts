import { useCallback, useEffect, useRef } from 'react';
import { GalleryManager } from './gallery_manager';

/**
 * For one thumbnail: `ref` goes to the view of its picture and `onGestureEvent` to its press. The open gallery hides
 * that view itself, so the thumbnail is never drawn anew for it.
 */
export function useGalleryItem(
  identifier: string,
  index: number,
  onPress: (identifier: string, index: number) => void,
) {
  const element = useRef<HTMLElement>(null);
  // A frozen screen empties its refs, just when the open gallery needs its way back: the element is kept.
  const ref = useCallback((view: unknown) => {
    if (view instanceof HTMLElement) element.current = view;
  }, []);
  useEffect(() => GalleryManager.get(identifier).registerItem(index, element), [identifier, index]);
  return { ref, onGestureEvent: () => onPress(identifier, index) };
}
