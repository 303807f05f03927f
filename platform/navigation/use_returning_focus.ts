import { type RefObject, useLayoutEffect, useRef } from 'react';

/** Gives the focus to a screen that comes into view, and back to where it was when the screen above has gone. */
export function useReturningFocus(element: RefObject<HTMLElement | null>, covered: boolean) {
  const before = useRef<Element | null>(null);
  useLayoutEffect(() => {
    const screen = element.current;
    if (covered || !screen) return;
    const target = before.current?.isConnected ? before.current : screen;
    const isFree = !document.activeElement || document.activeElement === document.body;
    if (isFree && target instanceof HTMLElement) target.focus({ preventScroll: true });
    const remember = ({ target }: FocusEvent) => {
      before.current = target instanceof Element ? target : null;
    };
    screen.addEventListener('focusin', remember);
    return () => screen.removeEventListener('focusin', remember);
  }, [covered, element]);
}
