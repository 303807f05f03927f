import { type Insets, View } from 'react-native';

/** Enlarges the area in which the `Pressable` around it can be pressed. No parent may cut off what overflows. */
export function TouchMargin({ size }: { size: number | Insets | null | undefined }) {
  const {
    top = 0,
    bottom = 0,
    left = 0,
    right = 0,
  } = typeof size === 'number' ? { top: size, bottom: size, left: size, right: size } : (size ?? {});
  return <View style={{ position: 'absolute', top: -top, bottom: -bottom, left: -left, right: -right }} />;
}
