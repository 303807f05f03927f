/*
 * Gives a settings screen its background, its padding and its scrolling. An outer view fills the
 * screen, and a scroll view inside it holds the children. Both derive their ids from `testID`:
 * `about` gives `about.screen` and `about.scroll_view`.
 */
import { KeyboardAwareScrollView } from '@platform/react_native/KeyboardAwareScrollView';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { COLUMN } from '@/constants/view';
import { useSafeAreaInsets } from '@/hooks/device';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';

interface Props {
  /** The `testID` of the screen. */
  testID: string;
  children: ReactNode;
}

/** The scrolling content of a settings screen. It keeps a focused field above the keyboard. */
export function SettingContainer({ testID, children }: Props) {
  const styles = getStyleSheet(useTheme());
  // The top inset is left out, so this container doesn't keep its content clear of the status bar
  // by itself.
  const { left, right, bottom } = useSafeAreaInsets();
  // With `handled`, a tap on a button works while the keyboard is open, instead of just closing
  // the keyboard.
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(`${testID}.screen`)}
      style={[styles.screen, { paddingBottom: bottom, paddingLeft: left, paddingRight: right }]}
      testID={`${testID}.screen`}
    >
      <KeyboardAwareScrollView
        alwaysBounceVertical={false}
        contentContainerStyle={styles.content}
        enableResetScrollToCoords={false}
        extraScrollHeight={48}
        keyboardShouldPersistTaps="handled"
        testID={`${testID}.scroll_view`}
      >
        {children}
      </KeyboardAwareScrollView>
    </View>
  );
}

/**
 * `flexGrow` stretches short content to the height of the scroll view, while longer content can
 * still exceed it and scroll.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
  content: { ...COLUMN, flexGrow: 1, paddingTop: 8 },
}));
