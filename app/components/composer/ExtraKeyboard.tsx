import { useKeyboardOverlap } from '@platform/react_native/use_keyboard_overlap';
import { useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useExtraKeyboardContext } from '@/hooks/extra_keyboard';

const PANEL_HEIGHT = 291;

/** Reserves the space below the composer on an iPhone or iPad, for the soft keyboard or the panel that replaces it. */
export function ExtraKeyboard({ bottomInset }: { bottomInset: number }) {
  const { isExtraKeyboardVisible, component } = useExtraKeyboardContext();
  const room = useRef<ViewInstance>(null);
  // `overlap` is less than the keyboard's height if there is a tab bar below.
  const { height: keyboardHeight, overlap } = useKeyboardOverlap(room);
  const isOpen = keyboardHeight > 0;
  const withoutKeyboard = bottomInset + (isExtraKeyboardVisible ? PANEL_HEIGHT : 0);
  return (
    <View
      ref={room}
      style={isOpen ? { height: overlap } : [styles.glides, { height: withoutKeyboard, paddingBottom: bottomInset }]}
    >
      {isExtraKeyboardVisible && component}
    </View>
  );
}

const styles = StyleSheet.create({ glides: { transitionDuration: '250ms', transitionProperty: 'height' } });
