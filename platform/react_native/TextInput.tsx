import { type ComponentProps, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import type { TextInputChangeEvent, TextInputInstance, TextInputProps } from 'react-native';
import { StyleSheet, TextInput as WebTextInput } from 'react-native-web';
import { Keyboard } from './keyboard';
import { Platform } from './platform';
import { withoutTowers } from './traps';

/** An iPhone zooms the page into a field whose letters are smaller. */
const SMALLEST_LETTERS = { fontSize: 16 };

/**
 * Browsers remove spaces from fields of type "email" and "url" while one types. So these stay text fields, and only
 * their `inputMode` brings up the right keyboard.
 */
const KEYBOARDS = new Map<unknown, string>([
  ['email-address', 'email'],
  ['email', 'email'],
  ['url', 'url'],
]);

/**
 * react-native-web's TextInput, but a multi-line one without a height grows with its text, and e-mail addresses and
 * links stay as typed. After Enter, a field of one line gives up the focus only to close a soft keyboard. Without one
 * it keeps the focus, which would otherwise fall to the page.
 */
function GrowingTextInput({ ref, inputMode, keyboardType, onChange, ...props }: ComponentProps<typeof WebTextInput>) {
  const input = useRef<TextInputInstance>(null);
  const keyboard = KEYBOARDS.get(inputMode ?? keyboardType);
  useImperativeHandle(ref, () => input.current as TextInputInstance);
  useLayoutEffect(() => {
    if (keyboard && input.current instanceof HTMLInputElement) input.current.inputMode = keyboard;
  }, [keyboard]);
  // The browser's own `autofocus` would scroll to the field, whose screen may still be on its way in from below.
  const isNew = useRef(true); // the effect runs again when a covered screen comes back
  useLayoutEffect(() => {
    if (props.autoFocus && isNew.current && input.current instanceof HTMLElement)
      input.current.focus({ preventScroll: true });
    isNew.current = false;
  }, [props.autoFocus]);
  useLayoutEffect(() => {
    const field = input.current;
    if (!(field instanceof HTMLElement)) return undefined;
    field.addEventListener('beforeinput', leaveOutTowers);
    return () => field.removeEventListener('beforeinput', leaveOutTowers);
  }, []);
  const closesKeyboard = !props.multiline && props.submitBehavior === undefined;
  const isGrowing = StyleSheet.flatten(props.style)?.height === undefined;
  const grow = () => {
    if (isGrowing && input.current instanceof HTMLTextAreaElement) fitToText(input.current);
  };
  useLayoutEffect(grow);
  // Browsers scroll only to a caret that the person moves, not to one that `selection` has put at the end.
  useLayoutEffect(() => {
    const field = input.current;
    if (field instanceof HTMLTextAreaElement && props.selection?.start === field.value.length) {
      field.scrollTop = field.scrollHeight;
    }
  }, [props.selection]);
  return (
    <WebTextInput
      {...props}
      autoFocus={false}
      defaultValue={props.defaultValue && withoutTowers(props.defaultValue)}
      {...(!keyboard && { inputMode, keyboardType })}
      {...(closesKeyboard && {
        onSubmitEditing(event) {
          props.onSubmitEditing?.(event);
          if (Keyboard.isVisible()) input.current?.blur();
        },
        submitBehavior: 'submit',
      })}
      onChange={(event) => {
        grow();
        onChange?.(withSelection(event));
      }}
      ref={input}
      placeholder={props.placeholder && withoutTowers(props.placeholder)}
      style={Platform.OS === 'ios' ? withoutZoom(props.style) : props.style}
      value={props.value && withoutTowers(props.value)}
    />
  );
}

export const TextInput = Object.assign(GrowingTextInput, { State: WebTextInput.State });

/** Pastes a text without what would block the page. */
function leaveOutTowers(event: InputEvent) {
  const text = event.data && withoutTowers(event.data);
  if (!text || text === event.data || !event.cancelable) return;
  event.preventDefault();
  document.execCommand('insertText', undefined, text); // which can be undone, unlike a new value
}

function withoutZoom(style: TextInputProps['style']) {
  const { fontSize = 0 } = StyleSheet.flatten(style) ?? {};
  return Number(fontSize) < SMALLEST_LETTERS.fontSize ? [style, SMALLEST_LETTERS] : style;
}

/**
 * Adds the place of the caret to a change event, as a phone does. `onSelectionChange` is called later, or not at all.
 */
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
  // While the field is measured, the page is shorter, and the browser may scroll what lies around it.
  const places = scrolledAround(field).map((scroller) => [scroller, scroller.scrollTop] as const);
  field.style.height = 'auto';
  const borders = field.offsetHeight - field.clientHeight;
  field.style.height = `${field.scrollHeight + borders}px`;
  for (const [scroller, top] of places) scroller.scrollTop = top;
}

function scrolledAround(element: Element): Element[] {
  const around = element.parentElement;
  if (!around) return [];
  return around.scrollTop ? [around, ...scrolledAround(around)] : scrolledAround(around);
}
