/*
 * Draws the search field beside the skin tone selector. The text belongs to the parent, which
 * passes it in and hears of each change, while this component only keeps whether the field has the
 * focus.
 */
import { useExpandSheet } from '@platform/react_native/SnapSheet';
import { type ComponentProps, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SearchBar } from '@/components/search/SearchBar';
import { getKeyboardAppearanceFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { SkinToneSelector } from './skin_tone/SkinToneSelector';

interface Props extends Omit<ComponentProps<typeof SkinToneSelector>, 'isSearching'> {
  value: string;
  onChangeText: (text: string) => void;
}

export function PickerHeader({ value, onChangeText, ...selectorProps }: Props) {
  // Follows the focus and not the text: after a blur it is false even if a search term remains.
  const [isSearching, setSearching] = useState(false);
  const expandSheet = useExpandSheet();
  return (
    <View style={styles.header}>
      <SearchBar
        autoCapitalize="none"
        autoCorrect={false}
        containerStyle={styles.search}
        keyboardAppearance={getKeyboardAppearanceFromTheme(useTheme())}
        onBlur={() => setSearching(false)}
        onChangeText={onChangeText}
        onFocus={() => {
          // Typing needs room for the results above the keyboard, so the focus opens the sheet
          // fully.
          expandSheet();
          setSearching(true);
        }}
        testID="emoji_picker.search_bar"
        value={value}
      />
      <SkinToneSelector {...selectorProps} isSearching={isSearching} />
    </View>
  );
}

const styles = StyleSheet.create({
  header: { alignItems: 'center', flexDirection: 'row' },
  search: { flex: 1 },
});
