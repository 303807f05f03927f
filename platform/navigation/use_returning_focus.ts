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
    // Called after the first painting: a change of the focus makes the browser lay out the page at once, which would
    // delay the painting.
    const give = () => {
      const place = places.find(({ element }) => element.isConnected); // some may have been removed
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
 * Calls `focus` now, and again whenever an open alert closes, until none is left: nothing beneath an alert can have the
 * focus. Returns a function that prevents further calls.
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
 * Call this when a screen has closed and another is about to open: it gives the focus to the screen in front. Otherwise
 * the button there that had the focus before would get it back, and would be pressed by a space that was typed for the
 * screen to come. Does this only after Enter, since a finger doesn't type ahead.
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

/**
 * Gives the focus back, without a ring if there was none. After typing, browsers would draw one around anything, also
 * for somebody who goes back by a touch.
 */
export function returnFocus({ element, hasRing }: FocusedPlace): void {
  element.focus({ preventScroll: true });
  if (hasRing || element.style.outline) return;
  element.style.outline = 'none';
  element.addEventListener('blur', () => element.style.removeProperty('outline'), { once: true });
}

function mayTakeFocus(target: HTMLElement) {
  const { activeElement, body } = document;
  if (!activeElement || activeElement === body) return true;
  // An element in a part that has just become inert keeps the focus for a moment, and the target may take it from
  // there. But if that element was pressed by a finger or a mouse, no text field takes the focus, since that would open
  // the keyboard. An element that was reached by keys has a ring.
  const inert = activeElement.closest('[inert]');
  const mayType = inert === activeElement || activeElement.matches(':focus-visible');
  return inert !== null && (mayType || !target.matches('input, textarea'));
}
