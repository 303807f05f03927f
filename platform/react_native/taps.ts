import { hasJustFollowed, hasStood, type Landing, type Point, watchChanges } from './standing';

interface Tap extends Landing {
  /** What it presses. Undefined leaves the choice to the browser, and null means nothing at all. */
  on?: Element | null;
}

/** Two taps at one place within this time are a double tap. */
export const DOUBLE_TAP_MS = 500;
/** Touches that are nearer to each other than this, in pixels, are at one place. So are a touch and its click. */
const REACH = 24;

const areNear = (one: Point, other: Point) => Math.hypot(one.x - other.x, one.y - other.y) < REACH;

/** The latest touch. Undefined once a mouse or a pen is used. */
let finger: Tap | undefined;

/** Whether the latest touch presses this element or something in it. Always true for a mouse or a pen. */
export const isTouched = (element?: Element): boolean => !finger || element?.contains(finger.on ?? null) === true;

/**
 * Makes a tap press what lies under the finger, if that has stood there for long enough to be recognised. A newer
 * element is passed over, as if it hadn't come yet, and the tap presses what lies below it. But if the newer element
 * has just replaced another one, the tap presses nothing.
 *
 * Without this, browsers would give a touch to the nearest small thing that can have the focus, or to whatever has come
 * under the finger by the time of the click. Keys, code and screen readers press what they like. For a mouse, only
 * double clicks are checked.
 */
export function followTaps(isPressable: (element: Element) => boolean) {
  let last: Tap | undefined;

  const pressableAround = (element?: Element | null): Element | undefined =>
    !element || isPressable(element) ? (element ?? undefined) : pressableAround(element.parentElement);

  /** Whether `before` pressed another element than `on`, and that other element is no longer there. */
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
    // If the touched element has gone, nothing is pressed: the tap wasn't meant for what lay below that element.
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
