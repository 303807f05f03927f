import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  /** Whether the post has the background of a mention. */
  highlight?: boolean;
  /** Whether the text above is collapsed. */
  showMore?: boolean;
  onPress: () => void;
}

/** The button below a text that is cut off. The end of the text fades out above it. */
export function ShowMoreButton({ highlight = false, showMore = true, onPress }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.row}>
      {showMore && <View style={[styles.fade, highlight && styles.highlightedFade]} />}
      <View style={styles.line} />
      <Pressable
        role="button"
        aria-expanded={!showMore}
        aria-label={formatMessage(showMore ? MORE : LESS)}
        onPress={() => onPress()}
        style={dimsOnPress(styles.button)}
      >
        <GlimmarkIcon name={showMore ? 'chevron-down' : 'chevron-up'} size={28} style={styles.chevron} />
      </Pressable>
      <View style={styles.line} />
    </View>
  );
}

const MORE = { id: t('mobile.search.show_more'), defaultMessage: 'Show more' };
const LESS = { id: t('mobile.search.show_less'), defaultMessage: 'Show less' };

const fadeTo = (color: string, middle: number, end: number) =>
  `linear-gradient(${changeOpacity(color, 0)}, ${changeOpacity(color, middle)} 70%, ${changeOpacity(color, end)})`;

const getStyleSheet = makeStyleSheetFromTheme((theme) => {
  const faint = changeOpacity(theme.centerChannelColor, 0.2);
  return {
    row: { alignItems: 'center', flexDirection: 'row', gap: 10, marginBottom: 6 },
    fade: {
      backgroundImage: fadeTo(theme.centerChannelBg, 0.75, 1),
      bottom: '100%',
      height: 50,
      left: 0,
      pointerEvents: 'none',
      position: 'absolute',
      right: 0,
    },
    highlightedFade: { backgroundImage: fadeTo(theme.mentionHighlightBg, 0.15, 0.5) },
    line: { backgroundColor: faint, flex: 1, height: 1 },
    button: {
      alignItems: 'center',
      backgroundColor: theme.centerChannelBg,
      borderColor: faint,
      borderRadius: 22,
      borderWidth: 1,
      height: 44,
      justifyContent: 'center',
      width: 44,
    },
    chevron: { color: theme.linkColor },
  };
});
