/** For people who use keys: what they have pressed last, and what takes the focus when a button goes. */
import { heirsOf, OTHER_PRESSABLES } from './focus_heirs';
import { Keyboard } from './keyboard';
import { DOUBLE_TAP_MS } from './taps';

/** How many milliseconds a server may take to answer a press. */
const COMING_MS = 10_000;

/** When Enter was last pressed. Minus infinity if a pointer, Tab or Space has been used since. */
let enteredAt = Number.NEGATIVE_INFINITY;
let lastKeyed: EventTarget | null = null;
/**
 * The button that a key pressed last, if it was removed, often for a spinner, and nothing that can be pressed has come
 * in its place yet. `around` has the elements that the button lay in, the innermost first.
 */
let gap: { button: HTMLElement; around: Element[] } | undefined;
/** For each button that was removed so, the element that has come in its place. */
const successors = new WeakMap<EventTarget, HTMLElement>();
/** What has taken the focus of a pressed button last, and when. */
let successor: { element: HTMLElement; since: number } | undefined;

/**
 * Whether what opens now was opened by Enter, so that the person may begin to type at once. True for `COMING_MS` after
 * Enter, unless a pointer, Tab or Space has been used since.
 */
export const isOpenedByEnter = (): boolean => performance.now() - enteredAt < COMING_MS;

/** What was pressed last, if that was by a key. */
export const getLastKeyed = (): EventTarget | null => lastKeyed;

/** The element, or what has come in its place. */
export const successorOf = (element: EventTarget | null): EventTarget | null => {
  const successor = element && successors.get(element);
  return successor ? successorOf(successor) : element;
};

/** Call this once: it listens to the whole page. */
export function followKeys() {
  document.addEventListener('keydown', notePressKey, { capture: true });
  document.addEventListener('pointerdown', () => {
    enteredAt = Number.NEGATIVE_INFINITY;
    lastKeyed = null;
    gap = undefined;
  });
}

/**
 * Call this when an element that has the focus is removed: one of its heirs takes the focus. Otherwise the focus would
 * fall to the page, and with the next Tab some browsers would begin at the top. When a list removes rows that were
 * scrolled away, their heirs are out of sight too and don't take the focus, since a screen reader would follow it
 * there.
 */
export function handOnFocus(node: HTMLElement) {
  const heirs = node.matches(':focus-visible') ? heirsOf(node) : [];
  const screen = node.closest('[role=main], [role=dialog]');
  const wasPressed = node === successorOf(lastKeyed);
  if (screen && !heirs.length && wasPressed) gap = { button: node, around: elementsUpTo(screen, node) };
  // Measured only once React has changed all: a list that is shorter for a moment would jump to its end.
  queueMicrotask(() => {
    if (document.activeElement !== document.body) return;
    const heir = heirs.find(({ isConnected }) => isConnected);
    if (!heir || !isNearView(heir)) return;
    heir.focus({ preventScroll: true });
    if (wasPressed) successor = { element: heir, since: performance.now() };
  });
}

const elementsUpTo = (screen: Element, { parentElement: next }: Element): Element[] =>
  next && screen.contains(next) ? [next, ...elementsUpTo(screen, next)] : [];

function isNearView(element: Element) {
  const { bottom, top } = element.getBoundingClientRect();
  const margin = window.innerHeight / 2;
  return bottom > -margin && top < window.innerHeight + margin;
}

/**
 * Call this for each new element that can be pressed. If the element belongs to what has come in place of a button, the
 * first thing there that can be pressed takes the focus, unless the person has moved the focus elsewhere meanwhile.
 */
export function fillGap(node: HTMLElement) {
  if (!gap) return;
  const { button, around } = gap;
  const holder = around.find(({ isConnected }) => isConnected);
  if (holder && !holder.contains(node)) return;
  gap = undefined;
  if (!holder) return;
  queueMicrotask(() => {
    const part = [...holder.children].find((child) => child.contains(node));
    const element = part?.matches(OTHER_PRESSABLES) ? part : part?.querySelector(OTHER_PRESSABLES);
    if (!(element instanceof HTMLElement)) return;
    successors.set(button, element);
    if (document.activeElement !== document.body) return;
    element.focus({ preventScroll: true });
    successor = { element, since: performance.now() };
  });
}

/**
 * Notes which element Enter or Space presses, anywhere on the page. Enter on a soft keyboard doesn't count: a text
 * field that then took the focus would open that keyboard again.
 */
function notePressKey(event: KeyboardEvent) {
  const { key, target } = event;
  if ((key === 'Enter' || key === ' ') && isMeantForFormer(event)) {
    event.preventDefault();
    event.stopPropagation();
    return;
  }
  successor = undefined; // whoever types there has seen it
  if (key === ' ' && isAheadOfField(target)) return;
  const isReal = !Keyboard.isVisible();
  const isRepeated = gap !== undefined && target === document.body; // the pressed button has given way to a spinner
  if ((key === 'Enter' || key === ' ') && !isRepeated) lastKeyed = isReal ? target : null;
  if (key === 'Enter' && isReal) enteredAt = performance.now();
  else if (key === 'Tab' || key === ' ') enteredAt = Number.NEGATIVE_INFINITY;
}

/**
 * Whether a key is still meant for a button that has gone. Something else has the focus, but too recently for anybody to
 * recognise it. Without this check, pressing "Retry" twice would accept the terms of service that come in its place, and
 * pressing "Dismiss" twice would send the draft in the field below. A space may be typed for that field.
 */
const isMeantForFormer = ({ key, target }: KeyboardEvent) =>
  successor?.element === target &&
  performance.now() - successor.since < DOUBLE_TAP_MS &&
  (key === 'Enter' || !successor.element.matches('input, textarea'));

/**
 * Whether a space is typed for a text field that Enter has asked for and that hasn't come yet. The focus is then still
 * on the button that was pressed, or on nothing that can be pressed.
 */
const isAheadOfField = (target: EventTarget | null) =>
  target === lastKeyed || !(target instanceof Element && target.matches(OTHER_PRESSABLES));
