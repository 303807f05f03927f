import {
  KeyboardAwareScrollView,
  type KeyboardAwareScrollViewHandle,
} from '@platform/react_native/KeyboardAwareScrollView';
import { Platform } from '@platform/react_native/platform';
import { type ReactNode, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from '@/hooks/device';
import { useAvoidKeyboard } from '@/hooks/keyboard';
import { useScreenSlide } from '@/hooks/use_screen_slide';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { useTheme } from '@/theme/theme_context';
import { Background } from './Background';

interface Props {
  componentId: string;
  children: ReactNode;
  /** Must position itself at the lower edge. */
  footer?: ReactNode;
  /** Whether the form slides in from the right when the screen opens. */
  enters?: boolean;
  /** Whether a bar with buttons covers the upper edge of the screen. */
  hasBar?: boolean;
  isCentred?: boolean;
  /** The free space at both sides. */
  gutter?: number;
  /** When the keyboard opens, the form moves up by the keyboard's height divided by this. */
  keyboardRatio?: number;
  /** Whether to allow screenshots even if the current server forbids them. */
  isOpenToCapture?: boolean;
}

const BAR_HEIGHT = Platform.select({ ios: 44, android: 56 });

/** The frame of the screens for adding a server and signing in. Their forms slide over a fixed background. */
export function SignInFrame(props: Props) {
  const {
    componentId,
    children,
    footer,
    enters,
    hasBar = true,
    isCentred = true,
    gutter = 24,
    keyboardRatio,
    isOpenToCapture = true,
  } = props;
  const { top, right, bottom, left } = useSafeAreaInsets();
  const form = useRef<KeyboardAwareScrollViewHandle>(null);
  const content = useScreenSlide(componentId, { enters });
  useAvoidKeyboard(form, keyboardRatio);
  const room = {
    paddingTop: top + (hasBar ? BAR_HEIGHT : 0),
    paddingRight: right,
    paddingBottom: bottom,
    paddingLeft: left,
  };
  return (
    <View
      style={styles.screen}
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId, { skip: isOpenToCapture })}
    >
      <Background theme={useTheme()} />
      <View ref={content} style={[styles.content, room]}>
        <KeyboardAwareScrollView
          ref={form}
          enableAutomaticScroll={false}
          keyboardDismissMode="on-drag"
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[
            styles.form,
            isCentred && styles.centred,
            footer != null && styles.aboveFooter,
            { paddingHorizontal: gutter },
          ]}
        >
          <View style={styles.column}>{children}</View>
          {footer}
        </KeyboardAwareScrollView>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, overflow: 'hidden' },
  content: { flex: 1 },
  form: { alignItems: 'center', flexGrow: 1, paddingVertical: 24 },
  centred: { justifyContent: 'center' },
  aboveFooter: { paddingBottom: 40 },
  column: { maxWidth: 600, width: '100%' },
});
