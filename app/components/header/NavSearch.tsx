/*
 * Puts the shared search bar into the header's colours and reports when it gets the focus. What
 * the caller passes is spread after the colours and styles, so it can replace them, but before the
 * focus handler and the test ID, which therefore stay as set here. The `ref` is among the spread
 * properties and so reaches the search bar itself.
 */
import type { Ref } from 'react';
import { type FocusEvent, View } from 'react-native';
import { SearchBar, type SearchBarHandle, type SearchBarProps } from '@/components/search/SearchBar';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props extends SearchBarProps {
  /**
   * Isn't taken out by `NavSearch`, but passed on with the remaining properties.
   */
  ref?: Ref<SearchBarHandle>;
  /** The height at the usual text size. */
  height: number;
  /** Is called when the field gets the focus, to make room for the results. */
  hideHeader?: () => void;
}

export function NavSearch({ height, hideHeader, onFocus, ...props }: Props) {
  const { sidebarText } = useTheme();
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.field}>
      <SearchBar
        cancelButtonProps={{ color: changeOpacity(sidebarText, 0.72), buttonTextStyle: styles.cancel }}
        clearIconColor={sidebarText}
        inputContainerStyle={[styles.input, { minHeight: textSized(height) }]}
        inputStyle={styles.text}
        placeholderTextColor={changeOpacity(sidebarText, 0.72)}
        searchIconColor={sidebarText}
        selectionColor={sidebarText}
        {...props}
        onFocus={(event: FocusEvent) => {
          // The header is asked to make room first, and then the caller's own handler runs. Both
          // are optional.
          hideHeader?.();
          onFocus?.(event);
        }}
        testID="navigation.header.search_bar"
      />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg, sidebarText }) => ({
  field: { backgroundColor: sidebarBg, paddingHorizontal: 20 },
  input: { backgroundColor: changeOpacity(sidebarText, 0.12) },
  text: { color: sidebarText },
  cancel: typography('Body', 100, 'Regular'),
}));
