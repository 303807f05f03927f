import { hasJustFollowed, hasStood, type Landing, type Point, watchChanges } from './standing';

interface Tap extends Landing {
  /** What it presses. Undefined leaves the choice to the browser, and null means nothing at all. */
  on?: Element | null;
}

/** Two taps at one place within this time are a double tap. */
export const DOUBLE_TAP_MS = 500;
/** Two touches of one place are no farther apart than this. Nor is a click from its touch. */
const REACH = 24;

const areNear = (one: Point, other: Point) => Math.hypot(one.x - other.x, one.y - other.y) < REACH;

/** The latest touch. Undefined once a mouse or a pen is used. */
let finger: Tap | undefined;

/** Whether the finger presses this element or something in it. A mouse always does. */
export const isTouched = (element?: Element): boolean => !finger || element?.contains(finger.on ?? null) === true;

/**
 * Sees to it that a tap presses what lies under the finger, if that has stood there for long enough to be recognised.
 * What is newer is passed over, as if it hadn't come yet, but keeps the touch if it has followed something in its place.
 * Browsers give a touch to the nearest small thing that can have the focus, and to whatever has come by the time of the
 * click. Keys, code and screen readers press what they like; of a mouse only double clicks are looked at.
 */
export function followTaps(isPressable: (element: Element) => boolean) {
  let last: Tap | undefined;

  const pressableAround = (element?: Element | null): Element | undefined =>
    !element || isPressable(element) ? (element ?? undefined) : pressableAround(element.parentElement);

  /** Whether this lies where something else was pressed before, which has gone. */
  const isInPlaceOf = (before: Tap, on?: Element) =>
    on !== before.on && pressableAround(document.elementFromPoint(before.x, before.y)) !== before.on;

  function aim(touch: Landing) {
    const stack = document.elementsFromPoint(touch.x, touch.y);
    const [top = null] = stack;
    if (hasJustFollowed(pressableAround(top) ?? top, touch)) return null;
    const on = pressableAround(stack.find((element) => hasStood(pressableAround(element) ?? element, touch)));
    if (!last || !areNear(last, touch) || !isInPlaceOf(last, on)) return on;
    const isJustUncovered = touch.time - last.time < DOUBLE_TAP_MS || (last.on && !hasStood(last.on, touch));
    return isJustUncovered ? null : on;
  }

  function direct(event: MouseEvent) {
    if (!event.isTrusted || !event.detail || !(event.target instanceof Element)) return;
    const { clientX: x, clientY: y, timeStamp: time } = event;
    const chosen = pressableAround(event.target);
    const touch = finger && areNear(finger, { x, y }) ? finger : undefined;
    const isStray = touch
      ? !hasStood(chosen ?? event.target, touch)
      : event.detail > 1 && last && isInPlaceOf(last, chosen);
    // What goes from under the finger takes the press along: it wasn't meant for what lay below.
    const on = touch?.on === undefined ? (isStray ? null : chosen) : touch.on?.isConnected ? touch.on : null;
    const isClick = event.type === 'click';
    if (isClick && on !== null) last = { ...(touch ?? { time, x, y }), on };
    if (on === chosen) return;

    event.preventDefault(); // of a "mousedown", so that the focus stays where it is
    event.stopImmediatePropagation();
    if (isClick && on instanceof HTMLElement) press(on, event);
  }

  watchChanges();
  for (const type of ['mousedown', 'click'] as const) document.addEventListener(type, direct, { capture: true });
  document.addEventListener(
    'pointerdown',
    ({ pointerType, timeStamp: time, clientX: x, clientY: y }) => {
      finger = pointerType === 'touch' ? { time, x, y, on: aim({ time, x, y }) } : undefined;
    },
    { capture: true },
  );
}

function press(element: HTMLElement, event: MouseEvent) {
  if (element.matches('input, textarea')) element.focus();
  element.dispatchEvent(new MouseEvent('click', event));
}
