/*
 * Renders the short names of one emoji on a single line, each between colons, in the theme's text
 * colour.
 */
import { Text } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { getEmojiByName } from '@/utils/emoji/emoji';

/** All the names by which an emoji can be written. */
export function EmojiAliases({ emojiName }: { emojiName: string }) {
  const styles = getStyleSheet(useTheme());
  // If the lookup finds nothing, the given name stands alone, so `own_emoji` is drawn as
  // `:own_emoji:` and the line isn't empty.
  const names = getEmojiByName<never>(emojiName, [])?.short_names ?? [emojiName];
  return (
    <Text numberOfLines={1} style={styles.names}>
      {names.map((name) => `:${name}:`).join('  ')}
    </Text>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  names: {
    ...typography('Body', 75, 'SemiBold'),
    color: centerChannelColor,
    flexShrink: 0,
    marginBottom: 16,
    whiteSpace: 'pre',
  },
}));
