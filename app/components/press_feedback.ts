import { type PressableStateCallbackType, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

/** Returns the style of a `Pressable` that turns paler while it is pressed, also when it is pale already. */
export const dimsOnPress =
  (style?: StyleProp<ViewStyle>) =>
  ({ pressed }: PressableStateCallbackType) =>
    pressed ? [style, { opacity: opacityOf(style) / 2 }] : style;

const opacityOf = (style: StyleProp<ViewStyle>) => Number(StyleSheet.flatten(style)?.opacity ?? 1);
