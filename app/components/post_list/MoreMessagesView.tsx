/*
 * Draws a floating bar with two buttons, one that jumps to the new messages and one that closes
 * the bar. It keeps no state: the caller decides whether it is shown and what it counts. It stays
 * mounted while hidden, so a change of `isShown` only moves it and the style's transition animates
 * the way.
 */
import { useIntl } from 'react-intl';
import { ActivityIndicator, Pressable, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { FLOATING_EDGE } from '@/constants/view';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

const TEXT = {
  id: t('more_messages.text'),
  defaultMessage: '{count} new {count, plural, one {message} other {messages}}',
};
const CLOSE = { id: t('more_messages.close'), defaultMessage: 'Close' };

interface Props {
  isShown: boolean;
  /**
   * Must keep its last value when `isShown` turns false, since the text can still be read while
   * the bar slides out.
   */
  count: number;
  /**
   * Swaps the arrow for a spinner, though not while the bar is hidden.
   */
  isLoading: boolean;
  /** The height of other bars that cover the list's upper end. */
  top: number;
  onPress: () => void;
  onClose: () => void;
  testID?: string;
}

export function MoreMessagesView({ isShown, count, isLoading, top, onPress, onClose, testID }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // The percentage refers to the bar's own height. With `top: 8` in the style, the hidden bar's
  // lower edge ends at 8 - 20 = -12 px, which also hides the shadow that reaches 4 + 8 = 12 px
  // below it.
  const transform = isShown ? `translateY(${top}px)` : 'translateY(calc(-100% - 20px))';
  return (
    <View aria-hidden={!isShown} style={[styles.bar, { transform }]}>
      <Pressable role="button" disabled={!isShown} onPress={onPress} style={dimsOnPress(styles.jump)} testID={testID}>
        <View style={styles.sign}>
          {isLoading && isShown ? (
            <ActivityIndicator color={theme.buttonColor} />
          ) : (
            <GlimmarkIcon name="arrow-up" size={18} style={styles.arrow} />
          )}
        </View>
        <FormattedText {...TEXT} style={styles.text} values={{ count }} />
      </Pressable>
      <Pressable
        role="button"
        aria-label={formatMessage(CLOSE)}
        disabled={!isShown}
        onPress={onClose}
        style={dimsOnPress(styles.close)}
      >
        <GlimmarkIcon name="close" size={18} style={styles.cross} />
      </Pressable>
    </View>
  );
}

/**
 * The 1.25 in the timing curve carries the bar slightly past its goal before it settles.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, buttonColor }) => ({
  bar: {
    ...FLOATING_EDGE,
    backgroundColor: buttonBg,
    borderRadius: 8,
    boxShadow: '0 4px 8px rgba(0, 0, 0, 0.16)',
    flexDirection: 'row',
    left: 8,
    minHeight: 40,
    position: 'absolute',
    right: 8,
    top: 8,
    transitionDuration: '350ms',
    transitionProperty: 'transform',
    transitionTimingFunction: 'cubic-bezier(0.3, 1.25, 0.6, 1)',
  },
  jump: { alignItems: 'center', flex: 1, flexDirection: 'row', paddingLeft: 4 },
  sign: { alignItems: 'center', width: 32 },
  arrow: { color: buttonColor },
  text: { ...typography('Body', 200, 'SemiBold'), color: buttonColor, flexShrink: 1 },
  close: { alignItems: 'center', justifyContent: 'center', width: 40 },
  cross: { color: changeOpacity(buttonColor, 0.56) },
}));
