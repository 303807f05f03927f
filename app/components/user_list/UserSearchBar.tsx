/*
 * Draws a `SearchBar` in the colours of the theme, with margins and without automatic capitals.
 * The caller's props are spread last and override these defaults, so a `containerStyle` from
 * outside replaces the margins instead of adding to them.
 */
import { StyleSheet } from 'react-native';
import { SearchBar, type SearchBarProps } from '@/components/search/SearchBar';
import { columnMargin } from '@/constants/view';
import { getKeyboardAppearanceFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

export function UserSearchBar(props: SearchBarProps) {
  const theme = useTheme();
  return (
    <SearchBar
      autoCapitalize="none"
      containerStyle={styles.bar}
      keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
      placeholderTextColor={changeOpacity(theme.centerChannelColor, 0.5)}
      {...props}
    />
  );
}

const styles = StyleSheet.create({
  bar: { marginHorizontal: columnMargin(12), marginVertical: 12 },
});
