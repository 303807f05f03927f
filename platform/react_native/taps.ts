interface Point {
  x: number;
  y: number;
}

interface Tap extends Point {
  time: number;
  /** What was to be pressed there, if anything. */
  on: Element | undefined;
}

/** Two taps at one place within this time are a double tap. */
export const DOUBLE_TAP_MS = 500;
/** Two touches of one place are no farther apart than this. Nor is a click from its touch. */
const REACH = 24;

const areNear = (one: Point, other: Point) => Math.hypot(one.x - other.x, one.y - other.y) < REACH;

/**
 * Sees to it that a tap presses what lies under the finger, once. Browsers give a touch to the nearest small thing that
 * can have the focus, and the second tap of a double tap to whatever the first one has brought there. Keys and code
 * press what they like; of a mouse only double clicks are looked at.
 */
export function followTaps(isPressable: (element: Element) => boolean) {
  /** Set from when a finger lands until its click. On a busy page that of an earlier touch may still come before. */
  let finger: Tap | undefined;
  let last: Tap | undefined;

  const pressableAround = (element: Element | null): Element | undefined =>
    !element || isPressable(element) ? (element ?? undefined) : pressableAround(element.parentElement);
  const pressableAt = ({ x, y }: Point) => pressableAround(document.elementFromPoint(x, y));

  /** Whether it is the second tap of a double tap, and the first one has changed what lies there. */
  const isStray = (tap: Tap, clicks: number) => {
    if (!last || tap.on === last.on) return false;
    const isSecond = finger ? areNear(tap, last) && tap.time - last.time < DOUBLE_TAP_MS : clicks > 1;
    return isSecond && pressableAt(last) !== last.on;
  };

  function direct(event: MouseEvent) {
    if (!event.isTrusted || !event.detail || !(event.target instanceof Element)) return;
    const { timeStamp: time, clientX: x, clientY: y } = event;
    const chosen = pressableAround(event.target);
    const touch = finger && areNear(finger, { x, y }) ? finger : undefined;
    const tap = { ...(touch ?? { time, x, y }), on: touch?.on?.isConnected ? touch.on : chosen };
    const isDropped = isStray(tap, event.detail);
    const isClick = event.type === 'click';
    if (isClick && touch) finger = undefined;
    if (isClick && !isDropped) last = tap;
    if (!isDropped && tap.on === chosen) return;

    event.preventDefault(); // of a "mousedown", so that the focus stays where it is
    event.stopImmediatePropagation();
    if (isClick && !isDropped && tap.on instanceof HTMLElement) press(tap.on, event);
  }

  for (const type of ['mousedown', 'click'] as const) document.addEventListener(type, direct, { capture: true });
  document.addEventListener(
    'pointerdown',
    ({ pointerType, timeStamp: time, clientX: x, clientY: y }) => {
      finger = pointerType === 'touch' ? { time, x, y, on: pressableAt({ x, y }) } : undefined;
    },
    { capture: true },
  );
}

function press(element: HTMLElement, event: MouseEvent) {
  if (element.matches('input, textarea')) element.focus();
  element.dispatchEvent(new MouseEvent('click', event));
}
