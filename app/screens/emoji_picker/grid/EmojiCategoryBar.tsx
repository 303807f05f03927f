/*
 * Draws the row of section icons and marks the one whose section is at the top of the list. Bar
 * and list don't know each other: the list publishes its sections and current index in the shared
 * state, and a press here writes a selected index there. The list then scrolls and clears that
 * index. This works the same whether the bar is in the sheet's footer or below the list on a
 * tablet.
 */
import { useExpandSheet } from '@platform/react_native/SnapSheet';
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { selectEmojiCategoryBarSection, useEmojiCategoryBar } from './category_bar_state';
import type { Section } from './sections';

/**
 * In a sheet the list keeps a bottom margin of this height, so that the bar in the footer doesn't
 * cover its last rows.
 */
export const CATEGORY_BAR_HEIGHT = 55;
/** The icons can be pressed in the whole height of the bar. */
const MARGIN = { top: 11, bottom: 12, left: 2, right: 2 };

/** An icon for each section of the list. A press opens the sheet fully and scrolls to that section. */
export function EmojiCategoryBar() {
  const styles = getStyleSheet(useTheme());
  // Each field is read separately, so that a change of `selectedIndex` alone doesn't draw the bar
  // again.
  const icons = useEmojiCategoryBar('icons');
  const currentIndex = useEmojiCategoryBar('currentIndex');
  const expandSheet = useExpandSheet();
  // There are no icons before the list has mounted, nor after it has unmounted, as during a
  // search.
  if (!icons) return null;

  const select = (index: number) => {
    expandSheet();
    // An index into `icons`, which is the list's own array of sections, so both sides mean the
    // same section.
    selectEmojiCategoryBarSection(index);
  };
  return (
    <View role="tablist" style={styles.bar} testID="emoji_picker.category_bar">
      {icons.map((section, index) => (
        <EmojiCategoryBarIcon
          key={section.key}
          isSelected={index === currentIndex}
          onPress={() => select(index)}
          section={section}
        />
      ))}
    </View>
  );
}

interface IconProps {
  section: Section;
  isSelected: boolean;
  onPress: () => void;
}

function EmojiCategoryBarIcon({ section, isSelected, onPress }: IconProps) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const color = isSelected ? theme.buttonBg : changeOpacity(theme.centerChannelColor, 0.56);
  return (
    <Pressable
      aria-label={useIntl().formatMessage(section.message)}
      aria-selected={isSelected}
      onPress={onPress}
      role="tab"
      style={dimsOnPress([styles.icon, isSelected && styles.selected])}
    >
      <GlimmarkIcon color={color} name={section.icon} size={20} />
      <TouchMargin size={MARGIN} />
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelBg, centerChannelColor }) => ({
  bar: {
    backgroundColor: centerChannelBg,
    borderTopColor: changeOpacity(centerChannelColor, 0.08),
    borderTopWidth: 1,
    flexDirection: 'row',
    height: CATEGORY_BAR_HEIGHT,
    justifyContent: 'space-between',
    paddingHorizontal: 12,
    paddingTop: 11,
  },
  icon: { alignItems: 'center', borderRadius: 4, flexShrink: 1, height: 32, justifyContent: 'center', width: 32 },
  selected: { backgroundColor: changeOpacity(buttonBg, 0.08) },
}));
