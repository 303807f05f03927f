import { useState } from 'react';
import { Image } from 'react-native';
import { EmojiWrapper } from '@/components/emoji/EmojiWrapper';
import { FileIcon } from '@/components/file/FileIcon';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import type { ApiFileInfo } from '@/types/file';
import { webPictureAddress } from '@/utils/file/picture_address';

interface Props {
  /** The emoji's name, with or without colons. */
  emoji?: string;
  emojiSize: number;
  file?: ApiFileInfo;
  /** The size of the icon for `file`. */
  iconSize: number;
  imageUrl?: string;
  imageSize: number;
}

/** Draws the first of these that exists: the emoji, the icon of the file's type, the website's image, or a book. */
export function BookmarkIcon({ emoji, emojiSize, file, iconSize, imageUrl, imageSize }: Props) {
  const { centerChannelColor } = useTheme();
  const [brokenUri, setBrokenUri] = useState<string>();
  if (emoji) return <EmojiWrapper emojiName={emoji.replaceAll(':', '')} size={emojiSize} />;
  if (file) return <FileIcon file={file} iconSize={iconSize} backgroundColor="transparent" />;

  const uri = webPictureAddress(imageUrl ?? '');
  if (!uri || uri === brokenUri) return <GlimmarkIcon name="book-outline" size={22} color={centerChannelColor} />;
  const size = { height: imageSize, width: imageSize };
  return <Image source={{ uri }} style={[size, { borderRadius: 2 }]} onError={() => setBrokenUri(uri)} />;
}
