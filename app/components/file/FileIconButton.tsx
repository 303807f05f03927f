import { Pressable, StyleSheet } from 'react-native';
import type { ApiFileInfo } from '@/types/file';
import { FileIcon } from './FileIcon';

interface Props {
  file: ApiFileInfo;
  backgroundColor?: string;
  disabled?: boolean;
  onPress: () => void;
}

export const FileIconButton = ({ file, backgroundColor = 'transparent', disabled, onPress }: Props) => (
  <Pressable
    role="button"
    aria-label={file.name}
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => pressed && styles.pressed}
  >
    <FileIcon file={file} backgroundColor={backgroundColor} />
  </Pressable>
);

const styles = StyleSheet.create({ pressed: { opacity: 0.5 } });
