import { afterPaint } from '@platform/device/after_paint';
import { heirsOf } from '@platform/react_native/focus_heirs';
import { isOpenedByEnter } from '@platform/react_native/key_focus';
import { type RefObject, useLayoutEffect, useRef } from 'react';

/** Gives the focus to a screen that comes into view, and back to where it was when the screen above has gone. */
export function useReturningFocus(element: RefObject<HTMLElement | null>, { covered }: { covered: boolean }) {
  const before = useRef<FocusedPlace>(undefined);
  const heirs = useRef<HTMLElement[]>([]);
  useLayoutEffect(() => {
    const screen = element.current;
    if (covered || !screen) return;
    const afterKeys = heirs.current.map((heir) => ({ element: heir, hasRing: true }));
    const places = [before.current, ...afterKeys, { element: screen, hasRing: false }]
      .filter((one) => one !== undefined)
      .filter(({ element }) => mayTakeFocus(element));
    let isOver = false;
    // To move the focus, the browser lays out the page at once. Before the first painting that would delay it.
    const give = () => {
      const place = places.find(({ element }) => element.isConnected); // some go with the screen above
      if (place && !isOver && mayTakeFocus(place.element)) returnFocus(place);
    };
    void afterPaint().then(() => focusBeneathAlert(give));
    const remember = () => {
      before.current = focusedPlace();
    };
    screen.addEventListener('focusin', remember);
    return () => {
      isOver = true;
      heirs.current = before.current?.hasRing ? heirsOf(before.current.element) : [];
      screen.removeEventListener('focusin', remember);
    };
  }, [covered, element]);
}

/**
 * Calls `focus` now, and again whenever an alert closes that lies over all, until none is left: before that nothing
 * beneath it can have the focus. Returns the function that prevents that.
 */
export function focusBeneathAlert(focus: () => void): () => void {
  let alert: Element | null;
  const next = () => {
    focus();
    alert = document.querySelector('dialog:modal');
    alert?.addEventListener('close', next, { once: true });
  };
  next();
  return () => alert?.removeEventListener('close', next);
}

/**
 * Call it when a screen has closed and another is about to open. What had the focus below would else get it back, and be
 * pressed by a blank that was typed for what comes. Only for keys: a finger doesn't type ahead.
 */
export function focusFrontScreen(): void {
  if (!isOpenedByEnter()) return;
  const screens = [...document.querySelectorAll<HTMLElement>('[role=main], [role=dialog]')];
  screens.findLast((screen) => !screen.closest('[inert]'))?.focus({ preventScroll: true });
}

interface FocusedPlace {
  element: HTMLElement;
  hasRing: boolean;
}

/** What has the focus, and whether the browser shows that: it does so for keys and in text fields. */
export function focusedPlace(): FocusedPlace | undefined {
  const { activeElement: element } = document;
  return element instanceof HTMLElement ? { element, hasRing: element.matches(':focus-visible') } : undefined;
}

/** After typing, browsers would draw a ring around anything, also for somebody who goes back by a touch. */
export function returnFocus({ element, hasRing }: FocusedPlace): void {
  element.focus({ preventScroll: true });
  if (hasRing || element.style.outline) return;
  element.style.outline = 'none';
  element.addEventListener('blur', () => element.style.removeProperty('outline'), { once: true });
}

function mayTakeFocus(target: HTMLElement) {
  const { activeElement, body } = document;
  if (!activeElement || activeElement === body) return true;
  // A part that has just become inert keeps the focus for a moment, and it may be taken from there. But after a press
  // on a button in that part no text field takes it, since that would open the keyboard. Whoever uses keys has a ring.
  const inert = activeElement.closest('[inert]');
  const mayType = inert === activeElement || activeElement.matches(':focus-visible');
  return inert !== null && (mayType || !target.matches('input, textarea'));
}
