import { type PressableStateCallbackType, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

/** The style of a Pressable that pales while it is pressed. */
export const dimsOnPress =
  (style?: StyleProp<ViewStyle>) =>
  ({ pressed }: PressableStateCallbackType) => [style, pressed && styles.pressed];

const styles = StyleSheet.create({ pressed: { opacity: 0.5 } });
