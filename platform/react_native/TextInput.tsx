import { type ComponentProps, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import type { TextInputChangeEvent, TextInputInstance, TextInputProps } from 'react-native';
import { StyleSheet, TextInput as WebTextInput } from 'react-native-web';
import { Platform } from './platform';

/** An iPhone zooms the page into a field whose letters are smaller. */
const SMALLEST_LETTERS = { fontSize: 16 };

/** Fields of these kinds drop blanks while one types. As text fields they only bring up the keyboard. */
const KEYBOARDS = new Map<unknown, string>([
  ['email-address', 'email'],
  ['email', 'email'],
  ['url', 'url'],
]);

/** react-native-web's, but a multi-line one grows with its text, and e-mail addresses and links stay as typed. */
function GrowingTextInput({ ref, inputMode, keyboardType, onChange, ...props }: ComponentProps<typeof WebTextInput>) {
  const input = useRef<TextInputInstance>(null);
  const keyboard = KEYBOARDS.get(inputMode ?? keyboardType);
  useImperativeHandle(ref, () => input.current as TextInputInstance);
  useLayoutEffect(() => {
    if (keyboard && input.current instanceof HTMLInputElement) input.current.inputMode = keyboard;
  }, [keyboard]);
  useLayoutEffect(() => {
    if (input.current instanceof HTMLTextAreaElement) fitToText(input.current);
  });
  // A browser follows only a caret that the person moves.
  useLayoutEffect(() => {
    const field = input.current;
    if (field instanceof HTMLTextAreaElement && props.selection?.start === field.value.length) {
      field.scrollTop = field.scrollHeight;
    }
  }, [props.selection]);
  return (
    <WebTextInput
      {...props}
      {...(!keyboard && { inputMode, keyboardType })}
      onChange={onChange && ((event) => onChange(withSelection(event)))}
      ref={input}
      style={Platform.OS === 'ios' ? withoutZoom(props.style) : props.style}
    />
  );
}

export const TextInput = Object.assign(GrowingTextInput, { State: WebTextInput.State });

function withoutZoom(style: TextInputProps['style']) {
  const { fontSize = 0 } = StyleSheet.flatten(style) ?? {};
  return Number(fontSize) < SMALLEST_LETTERS.fontSize ? [style, SMALLEST_LETTERS] : style;
}

/** As on a phone, a change says where it has left the caret. The report of the selection comes later, or not at all. */
function withSelection(event: TextInputChangeEvent) {
  const field: unknown = event.target;
  if (field instanceof HTMLTextAreaElement || field instanceof HTMLInputElement) {
    Object.assign(event.nativeEvent, { selection: { start: field.selectionStart, end: field.selectionEnd } });
  }
  return event;
}

function fitToText(field: HTMLTextAreaElement) {
  if (CSS.supports('field-sizing', 'content')) {
    field.style.setProperty('field-sizing', 'content');
    return;
  }
  field.style.height = 'auto';
  field.style.height = `${field.scrollHeight}px`;
}
