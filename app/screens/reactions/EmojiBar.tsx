/*
 * Draws a horizontal row of tabs, one per reaction group, each with its emoji and the number of
 * users in the group. The selection isn't kept here: `selectedIndex` comes from the parent, and a
 * press reports the chip's index through `onSelect`. A ref follows the selected chip from render
 * to render, and a single timer reads it to bring that chip into view. Later selections don't
 * scroll the bar.
 */
import { useEffect, useRef } from 'react';
import { Pressable, ScrollView, type ViewInstance } from 'react-native';
import { EmojiWrapper } from '@/components/emoji/EmojiWrapper';
import { AnimatedNumber } from '@/components/post/reaction/AnimatedNumber';
import type { ReactionGroup } from '@/components/post/reaction/use_reaction_groups';
import { dimsOnPress } from '@/components/press_feedback';
import { useIsTablet } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  groups: readonly ReactionGroup[];
  selectedIndex: number;
  onSelect: (index: number) => void;
}

/** Milliseconds after which the chips have their final sizes. */
const SCROLL_DELAY_MS = 100;

/** A chip for each emoji. When the sheet opens, the bar scrolls to the selected one. */
export function EmojiBar({ groups, selectedIndex, onSelect }: Props) {
  const styles = getStyleSheet(useTheme());
  const isTablet = useIsTablet();
  const selectedChip = useRef<ViewInstance>(null);
  // The ref is read when the timer fires, so a chip selected within the first 100 ms is the one
  // scrolled to. The cleanup stops the timer if the sheet closes earlier.
  useEffect(() => {
    const timer = setTimeout(() => scrollToEndOf(selectedChip.current), SCROLL_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <ScrollView
      horizontal
      role="tablist"
      bounces={false}
      contentContainerStyle={styles.chips}
      showsHorizontalScrollIndicator={false}
      style={[styles.bar, isTablet && styles.onTablet]}
    >
      {groups.map(({ emojiName, userIds: { length } }, index) => {
        const isSelected = index === selectedIndex;
        return (
          <Pressable
            key={emojiName}
            ref={isSelected ? selectedChip : undefined}
            role="tab"
            aria-label={`:${emojiName}: ${length}`}
            aria-selected={isSelected}
            onPress={() => onSelect(index)}
            style={dimsOnPress([styles.chip, isSelected && styles.selected])}
          >
            <EmojiWrapper emojiName={emojiName} literal={`:${emojiName}:`} size={20} textStyle={styles.name} />
            <AnimatedNumber
              animateToNumber={length}
              animationDuration={450}
              fontStyle={[styles.count, isSelected && styles.selectedCount]}
            />
          </Pressable>
        );
      })}
    </ScrollView>
  );
}

/** Scrolls only the bar. `scrollIntoView` would also scroll its parents while the sheet is still rising. */
function scrollToEndOf(chip: unknown) {
  // Without any chips the ref is null, and there is nothing to scroll to.
  if (!(chip instanceof Element)) return;
  const bar = chip.closest('[role=tablist]');
  // Moves by the distance between the two right edges. A chip that ends at 500 in a bar that ends
  // at 390 gives 110, which puts it flush with the bar's edge. With left-to-right layout, a chip
  // already in view gives a negative number, and a bar that is still at its start can't go further
  // back, so it stays.
  bar?.scrollBy(chip.getBoundingClientRect().right - bar.getBoundingClientRect().right, 0);
}

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  bar: { flexGrow: 0, flexShrink: 0 },
  onTablet: { marginTop: 12 },
  chips: { gap: 12, paddingBottom: 12 },
  chip: {
    alignItems: 'center',
    borderRadius: 4,
    flexDirection: 'row',
    gap: 5,
    justifyContent: 'center',
    minHeight: 32,
    minWidth: 50,
    paddingHorizontal: 6,
  },
  selected: { backgroundColor: changeOpacity(buttonBg, 0.08) },
  /** Is seen if there is no such emoji. */
  name: { ...typography('Body', 100), color: changeOpacity(centerChannelColor, 0.72) },
  count: { ...typography('Body', 100, 'SemiBold'), color: changeOpacity(centerChannelColor, 0.56) },
  selectedCount: { color: buttonBg },
}));
