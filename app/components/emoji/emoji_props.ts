import type { ImageStyle, StyleProp, TextStyle, ViewStyle } from 'react-native';

export interface EmojiProps {
  emojiName: string;
  /** The text to show if there is no image. Often it is the name as it was written, with its colons. */
  literal?: string;
  /** By default, the font size of `textStyle`. */
  size?: number;
  /** The style of texts and of emoji that are characters. */
  textStyle?: StyleProp<TextStyle>;
  /** The style of emoji that are images. */
  imageStyle?: StyleProp<ImageStyle>;
  commonStyle?: StyleProp<ViewStyle>;
  testID?: string;
}

export type CustomEmojiProps = Omit<EmojiProps, 'emojiName'> & { name: string };
