/*
 * Renders a tab whose look and `aria-selected` both follow `selected`. It doesn't remember a
 * choice: a press calls `onPress`, and the parent has to pass the new `selected` to each of its
 * tabs.
 */
import type { ReactNode } from 'react';
import { Pressable, Text } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { dimsOnPress } from './press_feedback';

interface Props {
  text: string;
  selected: boolean;
  onPress: () => void;
  /** An additional mark, such as a dot. */
  children?: ReactNode;
}

/** One of the tabs above a list. Their parent needs the role "tablist". */
export function SelectButton({ text, selected, onPress, children }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable
      role="tab"
      aria-selected={selected}
      onPress={onPress}
      style={dimsOnPress([styles.tab, selected && styles.selectedTab])}
    >
      <Text style={[styles.text, selected && styles.selectedText]}>{text}</Text>
      {children}
    </Pressable>
  );
}

/**
 * The selected styles come second in their arrays, so they add a background and replace the text
 * colour but leave padding and font alone. That way selecting a tab doesn't change its size.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  tab: { borderRadius: 4, paddingHorizontal: 16, paddingVertical: 8 },
  selectedTab: { backgroundColor: changeOpacity(buttonBg, 0.08) },
  text: { ...typography('Body', 200, 'SemiBold'), color: changeOpacity(centerChannelColor, 0.56) },
  selectedText: { color: buttonBg },
}));
