/*
 * Draws the button over a post list that leads back to the newest post, and widens it into a
 * labelled badge when there are new posts. The caller decides both states and does the scrolling.
 * The view stays mounted and is moved by styles alone, so that the changes of position and width
 * can be animated.
 */
import { memo } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { Screens } from '@/constants';
import { useTextScale } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

const NEW_MESSAGES = { id: t('postList.scrollToBottom.newMessages'), defaultMessage: 'New messages' };
const NEW_REPLIES = { id: t('postList.scrollToBottom.newReplies'), defaultMessage: 'New replies' };
const TO_THE_END = { id: t('postList.scrollToBottom.label'), defaultMessage: 'Go to the newest message' };

interface Props {
  showScrollToEndBtn: boolean;
  /** Whether new posts have arrived since the list was at its newest end. */
  isNewMessage: boolean;
  location: string;
  onPress: () => void;
}

/** A button that scrolls to the newest post. It moves in from the lower edge when the list is scrolled up. */
export const ScrollToEndView = memo(function ScrollToEndView(props: Props) {
  // While hidden, the button still exists below the lower edge. It is therefore also disabled and
  // `aria-hidden`, or it could be reached without being seen.
  const { showScrollToEndBtn: isShown, isNewMessage, location, onPress } = props;
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  // The limit grows with the text scale: at 1.5 it is 169 × 1.5 = 253.5. The transition of
  // `max-width` runs between this number and the circle's 40.
  const maxWidth = BADGE_WIDTH * useTextScale();
  // This text is both drawn in the badge and spoken as its label. The circle has only an arrow, so
  // it is spoken as `TO_THE_END`.
  const news = formatMessage(location === Screens.THREAD ? NEW_REPLIES : NEW_MESSAGES);
  return (
    <View aria-hidden={!isShown} style={[styles.place, isShown && styles.shown]} testID="scroll-to-end-view">
      <Pressable
        role="button"
        aria-label={isNewMessage ? news : formatMessage(TO_THE_END)}
        disabled={!isShown}
        onPress={onPress}
        style={dimsOnPress([styles.button, isNewMessage ? [styles.badge, { maxWidth }] : styles.circle])}
      >
        <GlimmarkIcon name="arrow-down" size={18} style={isNewMessage ? styles.badgeGlyph : styles.glyph} />
        {isNewMessage && (
          <Text numberOfLines={1} style={styles.text}>
            {news}
          </Text>
        )}
      </Pressable>
    </View>
  );
});

const SIZE = 40;
const BADGE_WIDTH = 169;

/**
 * `place` puts the 40 high button 70 below the container's lower edge, so its top is 30 below that
 * edge. `shown` moves it up by 80, which leaves it 10 above. These numbers and `SIZE` have to be
 * changed together.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, buttonColor, centerChannelBg, centerChannelColor }) => ({
  place: {
    alignSelf: 'center',
    bottom: -70,
    position: 'absolute',
    transitionDuration: '300ms',
    transitionProperty: 'transform',
  },
  shown: { transform: 'translateY(-80px)' },
  button: {
    alignItems: 'center',
    boxShadow: '0 4px 8px rgba(0, 0, 0, 0.16)',
    flexDirection: 'row',
    gap: 8,
    height: SIZE,
    justifyContent: 'center',
    minWidth: SIZE,
    overflow: 'hidden',
    transitionDuration: '300ms',
    transitionProperty: 'max-width',
  },
  circle: {
    backgroundColor: centerChannelBg,
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderRadius: SIZE / 2,
    borderWidth: 1,
    maxWidth: SIZE,
  },
  badge: { backgroundColor: buttonBg, borderRadius: 8, paddingHorizontal: 12 },
  glyph: { color: changeOpacity(centerChannelColor, 0.56) },
  badgeGlyph: { color: buttonColor },
  text: { ...typography('Body', 200, 'SemiBold'), color: buttonColor, flexShrink: 1 },
}));
