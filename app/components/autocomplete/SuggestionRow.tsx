/*
 * Provides the row that can be pressed to take a suggestion, and the measures by which titles and
 * the list's height are fitted to it.
 */
import type { ReactNode } from 'react';
import { Pressable, type StyleProp, type ViewStyle } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/** The space at both sides of every row and title. */
export const ROW_PADDING = 16;

/** The height at the usual text size. */
export const ROW_HEIGHT = 40;

interface Props {
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
  testID?: string;
  children: ReactNode;
}

/**
 * The role stands after the given props. The pressed colour comes last, so it also shows over a
 * background from `style`.
 */
export function SuggestionRow({ style, ...props }: Props) {
  const styles = getStyleSheet(useTheme());
  return <Pressable {...props} role="button" style={({ pressed }) => [styles.row, style, pressed && styles.pressed]} />;
}

/**
 * Only the least height is fixed, so larger text can stretch the row.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg }) => ({
  row: { alignItems: 'center', flexDirection: 'row', gap: 12, minHeight: ROW_HEIGHT, paddingHorizontal: ROW_PADDING },
  pressed: { backgroundColor: changeOpacity(buttonBg, 0.08) },
}));
