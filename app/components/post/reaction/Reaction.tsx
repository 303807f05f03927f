/*
 * Draws one emoji reaction to a post as a pressable chip, with the emoji and an animated count.
 * The chip holds no state of its own: a press or a long press hands the emoji's name back to the
 * parent, which decides what happens, and a new look comes only from new props. Colours come from
 * the theme, and the least width comes from the number of digits in the count.
 */
import { memo } from 'react';
import { Pressable } from 'react-native';
import { ScopedEmoji } from '@/components/markdown/ScopedEmoji';
import { CHIP_MARGIN } from '@/components/post/post_styles';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { makeStyleSheetFromSize, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, colouredText } from '@/utils/theme/color';
import { AnimatedNumber } from './AnimatedNumber';

interface Props {
  emojiName: string;
  count: number;
  /** Whether the current user has reacted with this emoji. */
  highlight: boolean;
  /**
   * `highlight` is the state that the chip showed when it was pressed. The parent chooses between
   * adding and removing by it.
   */
  onPress: (emojiName: string, state: { highlight: boolean }) => void;
  onLongPress: (emojiName: string) => void;
}

/**
 * `memo` skips a render while all props are the same, so the parent must pass callbacks that keep
 * their identity. That is why they take the emoji's name instead of being made anew for each chip.
 */
export const Reaction = memo(function Reaction({ emojiName, count, highlight, onPress, onLongPress }: Props) {
  const styles = getStyleSheet(useTheme());
  // Counts with equally many digits get the same least width: 7 gives 55, and both 10 and 99 give
  // 60. A chip needn't change its size with each reaction.
  const { wide } = getWidths(String(count).length);
  return (
    <Pressable
      role="button"
      aria-label={`:${emojiName}: ${count}`}
      aria-pressed={highlight}
      delayLongPress={350}
      onLongPress={() => onLongPress(emojiName)}
      onPress={() => onPress(emojiName, { highlight })}
      style={dimsOnPress([styles.chip, highlight && styles.highlighted, wide])}
    >
      <TouchMargin size={CHIP_MARGIN} />
      <ScopedEmoji emojiName={emojiName} literal={`:${emojiName}:`} size={20} textStyle={styles.name} />
      <AnimatedNumber
        animateToNumber={count}
        animationDuration={450}
        fontStyle={[styles.count, highlight && styles.highlightedCount]}
      />
    </Pressable>
  );
});

const getWidths = makeStyleSheetFromSize((digits) => ({ wide: { minWidth: 50 + 5 * digits } }));

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  chip: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderColor: 'transparent',
    borderRadius: 4,
    borderWidth: 1,
    flexDirection: 'row',
    gap: 5,
    justifyContent: 'center',
    maxWidth: '100%',
    minHeight: 32,
    paddingHorizontal: 6,
  },
  highlighted: { backgroundColor: changeOpacity(buttonBg, 0.08), borderColor: buttonBg },
  /** Its colour is seen if there is no such emoji. The line is as high as an emoji is drawn. */
  name: { ...typography('Body', 100), color: changeOpacity(centerChannelColor, 0.72), flexShrink: 1, lineHeight: 26 },
  count: { ...typography('Body', 100, 'SemiBold'), color: changeOpacity(centerChannelColor, 0.56) },
  highlightedCount: { color: colouredText(buttonBg, centerChannelColor) },
}));
