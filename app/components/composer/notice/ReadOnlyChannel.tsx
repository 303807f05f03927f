/*
 * Draws the notice for a channel in which the user may only read: a tinted strip with an icon and
 * one sentence. The outer view has the tint and the bottom inset, the inner one the border and the
 * layout, so the tint also fills the inset below the row.
 */
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';

export function ReadOnlyChannel({ bottomInset, testID }: { bottomInset: number; testID?: string }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={[styles.background, { paddingBottom: bottomInset }]}>
      <View style={styles.row} testID={testID}>
        <GlimmarkIcon name="glasses" size={20} style={styles.glyph} />
        <FormattedText
          id={t('mobile.create_post.read_only')}
          defaultMessage="This channel is read-only."
          style={styles.text}
        />
      </View>
    </View>
  );
}

/**
 * `minHeight` lets the row grow with larger text: with an inset of 34, the strip is at least 50 +
 * 34 = 84 high. `flexShrink` makes a long translation wrap beside the icon instead of running over
 * the edge.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  background: { backgroundColor: changeOpacity(centerChannelColor, 0.04) },
  row: {
    alignItems: 'center',
    borderTopColor: changeOpacity(centerChannelColor, 0.2),
    borderTopWidth: 1,
    flexDirection: 'row',
    gap: 9,
    minHeight: 50,
    paddingHorizontal: 12,
  },
  glyph: { color: changeOpacity(centerChannelColor, 0.56) },
  text: { ...typography('Body', 100), color: quietText(centerChannelColor), flexShrink: 1 },
}));
