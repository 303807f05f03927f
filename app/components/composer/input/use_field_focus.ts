import { Platform } from '@platform/react_native/platform';
import { type RefObject, useEffect, useMemo } from 'react';
import { Keyboard, type TextInputInstance } from 'react-native';
import type { DraftText } from '@/components/composer/draft_text';
import { useExtraKeyboardContext } from '@/hooks/extra_keyboard';

/**
 * Returns the field's focus handlers. On Android the back button closes the keyboard without a "blur" event, so closing
 * the keyboard counts as leaving the field.
 */
export function useFieldFocus(text: DraftText, field: RefObject<TextInputInstance | null>, onLeave: () => void) {
  const { registerTextInputFocus, registerTextInputBlur } = useExtraKeyboardContext();
  const handlers = useMemo(
    () => ({
      onFocus() {
        registerTextInputFocus();
        text.setIsFocused(true);
      },
      onBlur() {
        registerTextInputBlur();
        onLeave();
        text.setIsFocused(false);
      },
    }),
    [text, onLeave, registerTextInputFocus, registerTextInputBlur],
  );

  useEffect(() => {
    if (Platform.OS !== 'android') return;
    const shown = Keyboard.addListener('keyboardDidShow', () => field.current?.isFocused() && handlers.onFocus());
    const hidden = Keyboard.addListener('keyboardDidHide', () => field.current?.isFocused() && handlers.onBlur());
    return () => {
      shown.remove();
      hidden.remove();
    };
  }, [field, handlers]);

  // There is no "blur" event when the field is removed.
  useEffect(() => () => text.setIsFocused(false), [text]);

  return handlers;
}
