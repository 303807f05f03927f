import { useRef } from 'react';
import type { ViewInstance } from 'react-native';

/**
 * For one thumbnail: `ref` goes to its picture and `onGestureEvent` to its press. There is no gallery yet that would
 * grow out of the picture, so it is registered nowhere.
 */
export function useGalleryItem(
  identifier: string,
  index: number,
  onPress: (identifier: string, index: number) => void,
) {
  const ref = useRef<ViewInstance>(null);
  return { ref, onGestureEvent: () => onPress(identifier, index) };
}
