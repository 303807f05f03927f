import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { colouredText } from '@/utils/theme/color';

const BOTH = { id: t('mobile.post_pre_header.pinned_saved'), defaultMessage: 'Pinned and Saved' };
const PINNED = { id: t('mobile.post_pre_header.pinned'), defaultMessage: 'Pinned' };
const SAVED = { id: t('mobile.post_pre_header.saved'), defaultMessage: 'Saved' };

/** The line above a post that is pinned or saved. Its icons are above the author's picture. */
export function PreHeader({ isPinned, isSaved }: { isPinned: boolean; isSaved: boolean }) {
  const styles = getStyleSheet(useTheme());
  const pinned = isSaved ? BOTH : PINNED;
  return (
    <View style={styles.line}>
      <View style={styles.glyphs}>
        {isPinned && <GlimmarkIcon name="pin" size={14} style={styles.glyph} />}
        {isSaved && <GlimmarkIcon name="bookmark" size={14} style={styles.glyph} />}
      </View>
      <FormattedText {...(isPinned ? pinned : SAVED)} style={styles.text} testID="post_pre_header.text" />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, linkColor }) => {
  const color = colouredText(linkColor, centerChannelColor);
  return {
    line: { justifyContent: 'center', marginBottom: 3 },
    glyphs: { flexDirection: 'row', gap: 4, marginRight: 10, position: 'absolute', right: '100%' },
    glyph: { color },
    text: { ...typography('Body', 100), alignSelf: 'flex-start', color, fontSize: 13, lineHeight: 15 },
  };
});
