import { type PressableStateCallbackType, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

/** Returns the style of a `Pressable` that turns paler while it is pressed. */
export const dimsOnPress =
  (style?: StyleProp<ViewStyle>) =>
  ({ pressed }: PressableStateCallbackType) => [style, pressed && styles.pressed];

const styles = StyleSheet.create({ pressed: { opacity: 0.5 } });
