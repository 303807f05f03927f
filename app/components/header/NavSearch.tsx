import { Platform } from '@platform/react_native/platform';
import { type Ref, useEffect } from 'react';
import { type FocusEvent, Keyboard, View } from 'react-native';
import { SearchBar, type SearchBarHandle, type SearchBarProps } from '@/components/search/SearchBar';
import { Events } from '@/constants';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { DeviceEvents } from '@/utils/device_events';
import { changeOpacity } from '@/utils/theme/color';

interface Props extends SearchBarProps {
  ref?: Ref<SearchBarHandle>;
  /** The height at the usual text size. */
  height: number;
  /** Is called when the field gets the focus, to make room for the results. */
  hideHeader?: () => void;
}

export function NavSearch({ height, hideHeader, onFocus, ...props }: Props) {
  const { sidebarText } = useTheme();
  const styles = getStyleSheet(useTheme());
  useEffect(hideTabBarUnderKeyboard, []);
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
          hideHeader?.();
          onFocus?.(event);
        }}
        testID="navigation.header.search_bar"
      />
    </View>
  );
}

function hideTabBarUnderKeyboard() {
  if (Platform.OS !== 'android') return;
  const show = (visible: boolean) => () => DeviceEvents.emit(Events.TAB_BAR_VISIBLE, visible);
  const subscriptions = [
    Keyboard.addListener('keyboardDidShow', show(false)),
    Keyboard.addListener('keyboardDidHide', show(true)),
  ];
  return () => {
    for (const subscription of subscriptions) subscription.remove();
  };
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg, sidebarText }) => ({
  field: { backgroundColor: sidebarBg, paddingHorizontal: 20 },
  input: { backgroundColor: changeOpacity(sidebarText, 0.12) },
  text: { color: sidebarText },
  cancel: typography('Body', 100, 'Regular'),
}));
