/*
 * A pressable cell around one emoji, which reports the emoji's name when pressed. The other props
 * are spread after the default label and role, so a caller can replace those two, but not the
 * press handler.
 */
import { Pressable, type PressableProps, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { PickerEmoji } from './PickerEmoji';

interface Props extends Pick<PressableProps, 'role' | 'aria-label' | 'aria-checked'> {
  name: string;
  onEmojiPress: (name: string) => void;
  size?: number;
  style?: StyleProp<ViewStyle>;
}

export const TouchableEmoji = ({ name, onEmojiPress, size = 30, style, ...props }: Props) => (
  <Pressable
    aria-label={`:${name}:`}
    role="button"
    {...props}
    onPress={() => onEmojiPress(name)}
    style={dimsOnPress([styles.cell, style])}
  >
    <PickerEmoji name={name} size={size} />
  </Pressable>
);

const styles = StyleSheet.create({ cell: { alignItems: 'center', justifyContent: 'center' } });
