import { type Insets, View } from 'react-native';

/**
 * Put into a `Pressable`, it makes the area larger that can be pressed. No parent of the `Pressable` may cut off what
 * overflows.
 */
export function TouchMargin({ size }: { size: number | Insets | null | undefined }) {
  const {
    top = 0,
    bottom = 0,
    left = 0,
    right = 0,
  } = typeof size === 'number' ? { top: size, bottom: size, left: size, right: size } : (size ?? {});
  return <View style={{ position: 'absolute', top: -top, bottom: -bottom, left: -left, right: -right }} />;
}
