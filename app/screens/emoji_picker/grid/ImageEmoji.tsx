import type { ComponentProps } from 'react';
import { useIntl } from 'react-intl';
import { Image, Pressable, StyleSheet, View } from 'react-native';
import { FileIcon } from '@/components/file/FileIcon';
import { dimsOnPress } from '@/components/press_feedback';
import { pictureAddress } from '@/utils/file/picture_address';
import { DEFAULT_MESSAGE, DEFAULT_ROW_HEIGHT, ROW_HEIGHT } from './sections';

/** The icon that a bookmark has without an emoji: that of its file or of its site. */
export interface DefaultChoice {
  file?: ComponentProps<typeof FileIcon>['file'];
  imageUrl?: string;
}

interface Props extends DefaultChoice {
  columns: number;
  onEmojiPress: (name: '') => void;
}

/** The row in which the user chooses this icon instead of an emoji. */
export function ImageEmoji({ file, imageUrl, columns, onEmojiPress }: Props) {
  return (
    <View style={styles.row}>
      <Pressable
        aria-label={useIntl().formatMessage(DEFAULT_MESSAGE)}
        onPress={() => onEmojiPress('')}
        role="button"
        style={dimsOnPress([styles.cell, { width: `${100 / columns}%` }])}
      >
        {imageUrl ? (
          <Image source={{ uri: pictureAddress(imageUrl) }} style={styles.image} />
        ) : (
          <FileIcon file={file} iconSize={30} />
        )}
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { height: DEFAULT_ROW_HEIGHT },
  cell: { alignItems: 'center', height: ROW_HEIGHT, justifyContent: 'center' },
  image: { height: 28, width: 28 },
});
