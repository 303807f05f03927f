/*
 * Shows a row with a switch for raising the user's own hand and a button for each quick emoji. The
 * hand's state isn't kept here: a tap calls an action, and the look changes once `isHandRaised`
 * does. Taps on the hand go through a double tap guard, while each tap on an emoji sends a
 * reaction.
 */
import { Pressable, View } from 'react-native';
import { raiseHand, sendReaction, unraiseHand } from '@/calls/actions/join';
import { LOWER_HAND } from '@/calls/utils/texts';
import { makeCallsTheme } from '@/calls/utils/theme';
import { EmojiWrapper } from '@/components/emoji/EmojiWrapper';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

const RAISE_HAND = { id: t('mobile.calls_raise_hand'), defaultMessage: 'Raise hand' };

/**
 * `name` picks the picture and is the React key, so it must be unique. `unified` holds hexadecimal
 * code points joined by hyphens: the heart needs two, 2764 and the variation selector FE0F.
 */
const QUICK_EMOJI = [
  { name: '+1', unified: '1F44D' },
  { name: 'clap', unified: '1F44F' },
  { name: 'joy', unified: '1F602' },
  { name: 'heart', unified: '2764-FE0F' },
];

export function ReactionBar({ isHandRaised, isLandscape }: { isHandRaised: boolean; isLandscape: boolean }) {
  const styles = getStyleSheet(useTheme());
  // After the first tap the button may already be rendered with the opposite action, so an
  // unguarded second tap would undo it.
  const toggleHand = usePreventDoubleTap(isHandRaised ? unraiseHand : raiseHand);
  // Shared by glyph and text. A raised hand fills its pill with `buttonColor`, on which the usual
  // ink, a paler shade of the same colour, would hardly be seen.
  const ink = isHandRaised ? styles.inkWhenRaised : styles.ink;
  return (
    <View style={[styles.bar, isLandscape && styles.gathered]}>
      <Pressable
        role="button"
        onPress={toggleHand}
        style={dimsOnPress([styles.pill, styles.hand, isHandRaised && styles.raised])}
      >
        <GlimmarkIcon name={isHandRaised ? 'hand-right-outline-off' : 'hand-right'} size={24} style={ink} />
        <FormattedText {...(isHandRaised ? LOWER_HAND : RAISE_HAND)} numberOfLines={1} style={[styles.label, ink]} />
      </Pressable>
      {QUICK_EMOJI.map((emoji) => (
        <Pressable
          key={emoji.name}
          role="button"
          onPress={() => sendReaction(emoji)}
          style={dimsOnPress([styles.pill, styles.emoji])}
        >
          <EmojiWrapper emojiName={emoji.name} size={24} />
        </Pressable>
      ))}
    </View>
  );
}

/**
 * Heights and widths built with `textSized` follow the text size. A pill is 48px high until
 * `textSized(30)` exceeds that, and an emoji's `minWidth` wins over its width of 48 in the same
 * way, so larger text isn't cut off.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  bar: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: 4,
    justifyContent: 'space-between',
    paddingHorizontal: 16,
    paddingTop: 16,
  },
  gathered: { columnGap: 24, justifyContent: 'center', paddingTop: 12 },
  pill: {
    alignItems: 'center',
    backgroundColor: changeOpacity(theme.buttonColor, 0.08),
    borderRadius: 30,
    flexDirection: 'row',
    height: `max(48px, ${textSized(30)})`,
    justifyContent: 'center',
  },
  hand: { flexShrink: 1, gap: 6, maxWidth: textSized(160), paddingHorizontal: 12 },
  raised: { backgroundColor: theme.buttonColor },
  emoji: { flexShrink: 1, minWidth: textSized(36), width: 48 },
  label: { ...typography('Body', 100, 'SemiBold'), flexShrink: 1 },
  ink: { color: changeOpacity(theme.buttonColor, 0.56) },
  inkWhenRaised: { color: makeCallsTheme(theme).callsBg },
}));
