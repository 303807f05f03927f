import { type RefObject, useLayoutEffect, useRef } from 'react';

/** Gives the focus to a screen that comes into view, and back to where it was when the screen above has gone. */
export function useReturningFocus(element: RefObject<HTMLElement | null>, { covered }: { covered: boolean }) {
  const before = useRef<Element | null>(null);
  useLayoutEffect(() => {
    const screen = element.current;
    if (covered || !screen) return;
    const target = before.current?.isConnected ? before.current : screen;
    if (target instanceof HTMLElement && mayTakeFocus(target)) target.focus({ preventScroll: true });
    const remember = ({ target }: FocusEvent) => {
      before.current = target instanceof Element ? target : null;
    };
    screen.addEventListener('focusin', remember);
    return () => screen.removeEventListener('focusin', remember);
  }, [covered, element]);
}

function mayTakeFocus(target: HTMLElement) {
  const { activeElement, body } = document;
  if (!activeElement || activeElement === body) return true;
  // A part that has just become inert keeps the focus for a moment, and it may be taken from there. But after a press
  // on a button in that part no text field takes it, since that would open the keyboard.
  const inert = activeElement.closest('[inert]');
  return inert !== null && (inert === activeElement || !target.matches('input, textarea'));
}
