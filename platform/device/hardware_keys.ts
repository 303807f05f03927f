import { Navigation } from '@platform/navigation/navigation';
import { Keyboard } from '@platform/react_native/keyboard';
import { useEffect, useRef } from 'react';

/** A handler that returns false leaves the key to the field that has the focus. */
type KeyHandler = () => unknown;

interface HardwareKeyHandlers {
  onEnterPressed?: KeyHandler;
  onShiftEnterPressed?: KeyHandler;
  /** Ctrl or Cmd + K */
  onFindChannels?: KeyHandler;
  /** Not called while an arrow moves something else: a caret, or the place in a video. */
  onArrowLeft?: KeyHandler;
  onArrowRight?: KeyHandler;
}

/** Calls the handlers for keys of a real keyboard, whichever component has the focus, unless `Navigation.isHeld()`. */
export function useHardwareKeyboardEvents(handlers: HardwareKeyHandlers) {
  const latest = useRef(handlers);
  useEffect(() => {
    latest.current = handlers;
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const handler = event.defaultPrevented || Navigation.isHeld() ? undefined : handlerFor(event, latest.current);
      if (handler && handler() !== false) event.preventDefault();
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, []);
}

function handlerFor(event: KeyboardEvent, handlers: HardwareKeyHandlers) {
  if (isK(event) && !event.shiftKey && (event.ctrlKey || event.metaKey)) return handlers.onFindChannels;
  if (event.ctrlKey || event.metaKey || event.altKey) return undefined;
  if (event.key === 'ArrowLeft' || event.key === 'ArrowRight')
    return isAt(event, 'input, textarea, video') ? undefined : handlers[`on${event.key}`];
  if (event.key !== 'Enter') return undefined;
  if (!isTyped(event) || isChoosing(event)) return undefined;
  return event.shiftKey ? handlers.onShiftEnterPressed : handlers.onEnterPressed;
}

/** Keyboards without Latin letters, as Greek or Persian ones, have the shortcuts on the same keys. */
const isK = ({ key, code }: KeyboardEvent) => (/^[a-z]$/i.test(key) ? key.toLowerCase() === 'k' : code === 'KeyK');

/**
 * Whether the key was pressed in a text field and on a real keyboard. On a button Enter is a press, and on a touch
 * keyboard, whose keys have an empty `code`, it is a line break.
 */
const isTyped = (event: KeyboardEvent) => isAt(event, 'input, textarea') && event.code !== '' && !Keyboard.isVisible();

const isAt = ({ target }: KeyboardEvent, selector: string) => target instanceof HTMLElement && target.matches(selector);

/**
 * While a word is composed, as in Japanese, Enter takes the suggestion. Safari tells so by the old `keyCode` 229 alone:
 * https://developer.mozilla.org/en-US/docs/Web/API/Element/keydown_event
 */
export const isChoosing = ({ isComposing, keyCode }: KeyboardEvent) => isComposing || keyCode === 229;
