/** Distances and speeds count downwards or to the right, in pixels and pixels a millisecond. */
export interface DragHandlers {
  /** Called once, at a drag's first move. If it returns false, the drag is left to the browser, which may scroll. */
  takes(distance: number, target: Element): boolean;
  onMove(distance: number): void;
  onEnd(speed: number): void;
}

interface Drag {
  pointerId: number;
  target: Element;
  x: number;
  y: number;
  isTaken: boolean;
  moves: { distance: number; time: number }[];
}

const CLICK_REACH = 5; // a press that moves less than this is still a click
const SPEED_MS = 100; // the time over which the speed is measured

/**
 * Follows a finger, a pen or the mouse that drags an element up and down, or aside, until the returned function is
 * called.
 */
export function followDrags(element: HTMLElement, { takes, onMove, onEnd }: DragHandlers, axis: 'x' | 'y' = 'y') {
  const ended = new AbortController();
  const on = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    listener: (event: HTMLElementEventMap[Name]) => void,
    { capture = false }: { capture?: boolean } = {},
  ) => element.addEventListener(name, listener, { capture, passive: false, signal: ended.signal });
  let drag: Drag | undefined;
  let wasDragged = false;

  const finish = (time: number) => {
    const finished = drag;
    drag = undefined;
    if (finished?.isTaken) onEnd(speedOf(finished, time));
  };
  const begin = ({ button, clientX, clientY, isPrimary, pointerId, target, timeStamp }: PointerEvent) => {
    if (drag?.isTaken && !isPrimary) return; // a second finger
    finish(timeStamp); // in case the browser hasn't told that the last finger was lifted
    wasDragged = false;
    const isFree = isPrimary && button === 0 && target instanceof Element && !target.closest('input, textarea, select');
    drag = isFree ? { pointerId, target, x: clientX, y: clientY, isTaken: false, moves: [] } : undefined;
  };
  const end = ({ pointerId, timeStamp }: PointerEvent) => pointerId === drag?.pointerId && finish(timeStamp);
  const move = (event: PointerEvent) => {
    if (event.pointerId !== drag?.pointerId) return;
    if (!event.buttons) return finish(event.timeStamp); // the button was released outside the page
    const way = { x: event.clientX - drag.x, y: event.clientY - drag.y };
    const distance = way[axis];
    if (!drag.isTaken) {
      const aside = Math.abs(axis === 'y' ? way.x : way.y);
      if (event.pointerType === 'mouse' && Math.max(aside, Math.abs(distance)) < CLICK_REACH) return;
      if (aside >= Math.abs(distance) || !takes(distance, drag.target)) {
        drag = undefined;
        return;
      }
      drag.isTaken = true;
      element.dispatchEvent(new Event('scroll')); // as a scroll does, this ends a press on a row
    }
    wasDragged ||= Math.abs(distance) >= CLICK_REACH;
    drag.moves.push({ distance, time: event.timeStamp });
    onMove(distance);
  };

  on('pointerdown', begin);
  // On the window, since a quick mouse has left the element before its first "pointermove".
  window.addEventListener('pointermove', move, { signal: ended.signal });
  window.addEventListener('pointerup', end, { signal: ended.signal });
  window.addEventListener('pointercancel', end, { signal: ended.signal });
  on('touchmove', (event) => drag?.isTaken && event.preventDefault());
  on('dragstart', (event) => event.preventDefault());
  // Drops the click that follows a drag. Clicks by keys and screen readers have the detail 0.
  on('click', (event) => wasDragged && event.detail > 0 && event.stopPropagation(), { capture: true });
  return () => ended.abort();
}

function speedOf({ moves }: Drag, now: number) {
  const recent = moves.filter(({ time }) => now - time < SPEED_MS);
  const [first, last] = [recent[0], recent.at(-1)];
  return first && last && now > first.time ? (last.distance - first.distance) / (now - first.time) : 0;
}
