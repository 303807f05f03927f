/*
 * Draws one row for a plain string in the invite screens, where a user's row would not fit.
 * `KINDS` turns the `type` into an optional glyph, set in a round disc, and an optional translated
 * prefix, and `TextItem` puts these before the text. Prefix and text share one line, which is cut
 * off if it is too long.
 */
import { Text, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import type { GlyphName } from '@/constants/glyphs';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

type TextItemType = 'search_failed' | 'search_invite' | 'search_no_results' | 'summary';

/**
 * The Record makes the compiler ask for an entry when a type is added. An empty entry means the
 * bare text. With `search_no_results` and "zoe" the row reads "No one found matching zoe", with
 * "zoe" in semibold.
 */
const KINDS: Record<TextItemType, { glyph?: GlyphName; prefix?: { id: string; defaultMessage: string } }> = {
  search_failed: {},
  search_invite: {
    glyph: 'email-plus-outline',
    prefix: { id: t('invite.search.email_invite'), defaultMessage: 'invite' },
  },
  search_no_results: { prefix: { id: t('invite.search.no_results'), defaultMessage: 'No one found matching' } },
  summary: { glyph: 'email-outline' },
};

/** A row with an address, a search term or an error. It is aligned with the rows of users. */
export function TextItem({ text, type }: { text: string; type: TextItemType }) {
  const styles = getStyleSheet(useTheme());
  const { glyph, prefix } = KINDS[type];
  // The space before the inner `{text}` is what separates it from the prefix, since JSX drops the
  // line break between the two elements.
  return (
    <View style={styles.row} testID={`invite.text_item.${type}`}>
      {glyph && (
        <View style={styles.disc}>
          <GlimmarkIcon name={glyph} size={14} style={styles.glyph} />
        </View>
      )}
      <Text numberOfLines={1} style={styles.text}>
        {prefix && <FormattedText {...prefix} />}
        {prefix ? <Text style={styles.strong}> {text}</Text> : text}
      </Text>
    </View>
  );
}

/**
 * The disc is a circle because its radius is half of its side, 12 of 24. `flexShrink` lets a long
 * text give way to the disc instead of running out of the row.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { alignItems: 'center', flexDirection: 'row', gap: 12, minHeight: 40 },
  disc: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderRadius: 12,
    height: 24,
    justifyContent: 'center',
    width: 24,
  },
  glyph: { color: changeOpacity(centerChannelColor, 0.64) },
  text: { ...typography('Body', 200), color: centerChannelColor, flexShrink: 1 },
  strong: typography('Body', 200, 'SemiBold'),
}));
