import { isChoosing } from '@platform/device/hardware_keys';
import { type RefObject, useEffect, useRef } from 'react';
import type { ViewInstance } from 'react-native';
import './key_choice.css';

interface Options {
  /** The text that is being typed. Each change of it ends the choice. */
  text: string;
  isShowing: boolean;
  onClose: () => void;
}

/** The buttons to choose from. Those of a list that is fading out are inert, and left out. */
const BUTTONS = ':is(button, [role=button]):not([inert] *)';
/** By this id the field names the chosen button to screen readers. */
const CHOSEN = 'chosen-by-key';

/**
 * Lets a keyboard choose among the buttons of a list while the text field keeps the focus: arrows choose one, Enter
 * presses it, and Escape closes the list. Without a choice, Enter does what it does in the field.
 */
export function useKeyChoice(list: RefObject<ViewInstance | null>, { text, isShowing, onClose }: Options) {
  const close = useRef(onClose);
  useEffect(() => {
    close.current = onClose;
  });
  const changedAt = useRef<number>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it notes where the caret is after each change of the `text`.
  useEffect(() => {
    changedAt.current = caretIn(document.activeElement);
  }, [text]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another `text` has other suggestions.
  useEffect(() => {
    const frame = list.current;
    if (!isShowing || !(frame instanceof Element)) return;
    let endChoice = () => {};
    const onKeyDown = (event: KeyboardEvent) => {
      const field = event.target;
      if (!(field instanceof HTMLElement && field.matches('input, textarea')) || !isPlain(event)) return;
      const buttons = [...frame.querySelectorAll<HTMLElement>(BUTTONS)];
      const chosen = buttons.findIndex(({ id }) => id === CHOSEN);
      if (event.key === 'Escape') close.current();
      else if (event.key === 'Enter' && chosen >= 0) buttons[chosen]?.click();
      else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
        // If the caret was moved after the last change of the text, the person isn't choosing: the arrow moves the
        // caret on.
        if (chosen < 0 && caretIn(field) !== changedAt.current) return;
        endChoice();
        const next = event.key === 'ArrowDown' ? Math.min(chosen + 1, buttons.length - 1) : Math.max(chosen, 0) - 1;
        endChoice = choose(buttons.at(next), field);
      } else return;
      event.preventDefault();
      event.stopPropagation();
    };
    document.addEventListener('keydown', onKeyDown, { capture: true });
    return () => {
      document.removeEventListener('keydown', onKeyDown, { capture: true });
      endChoice();
    };
  }, [list, isShowing, text]);
}

const isPlain = (event: KeyboardEvent) =>
  !(event.defaultPrevented || event.shiftKey || event.ctrlKey || event.altKey || event.metaKey || isChoosing(event));

const caretIn = (field: Element | null) =>
  field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement
    ? (field.selectionEnd ?? undefined)
    : undefined;

/** Returns a function that undoes it. */
function choose(button: HTMLElement | undefined, field: HTMLElement) {
  if (!button) return () => {};
  button.id = CHOSEN;
  button.scrollIntoView({ block: 'nearest' });
  field.setAttribute('aria-activedescendant', CHOSEN);
  return () => {
    button.removeAttribute('id');
    field.removeAttribute('aria-activedescendant');
  };
}
