import { Text } from 'react-native';
import type { EmojiProps } from './emoji_props';

type Props = Pick<EmojiProps, 'literal' | 'commonStyle' | 'textStyle' | 'testID'>;

/** Draws the text that was written, if there is no such emoji. */
export const EmojiLiteral = ({ literal, commonStyle, textStyle, testID }: Props) => (
  <Text style={[commonStyle, textStyle]} testID={testID}>
    {literal}
  </Text>
);
