import type { ImageStyle, StyleProp, TextStyle, ViewStyle } from 'react-native';

export interface EmojiProps {
  emojiName: string;
  /** What to show while there is no picture: often the name as it was written, with its colons. */
  literal?: string;
  /** When absent, the font size of `textStyle`. */
  size?: number;
  /** Of texts, and of emoji that are characters. */
  textStyle?: StyleProp<TextStyle>;
  /** Of pictures. */
  imageStyle?: StyleProp<ImageStyle>;
  commonStyle?: StyleProp<ViewStyle>;
  testID?: string;
}

export type CustomEmojiProps = Omit<EmojiProps, 'emojiName'> & { name: string };
