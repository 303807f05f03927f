import { Pressable, StyleSheet } from 'react-native';
import type { ApiFileInfo } from '@/types/file';
import { FileIcon } from './FileIcon';

interface Props {
  file: ApiFileInfo;
  backgroundColor?: string;
  disabled?: boolean;
  onPress: () => void;
}

/** Does what the file's name beside it does, so that keyboards and screen readers needn't meet it. */
export const FileIconButton = ({ file, backgroundColor = 'transparent', disabled, onPress }: Props) => (
  <Pressable
    aria-hidden
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => pressed && styles.pressed}
    tabIndex={-1}
  >
    <FileIcon file={file} backgroundColor={backgroundColor} />
  </Pressable>
);

const styles = StyleSheet.create({ pressed: { opacity: 0.5 } });
