import { type StyleProp, Text, type TextStyle } from 'react-native';
import { useTheme } from '@/theme/theme_context';
import { toPieces } from '@/utils/plain_markdown';
import { tryOpenURL } from '@/utils/url';

/** The words and links of a text in markdown, in their lines. */
export function PlainMarkdown({ text, style }: { text: string; style?: StyleProp<TextStyle> }) {
  const { linkColor } = useTheme();
  return (
    <Text style={style}>
      {toPieces(text).map(({ text: words, url }, index) =>
        url ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text never move.
          <Text key={index} role="link" onPress={() => tryOpenURL(url)} style={{ color: linkColor }}>
            {words}
          </Text>
        ) : (
          words
        ),
      )}
    </Text>
  );
}
