type GestureState = 'began' | 'active' | 'end' | 'cancelled';

/** A `singleTap` is emitted when no second tap has followed. Pan and pinch run side by side. */
type GestureKind = 'pan' | 'pinch' | 'singleTap' | 'doubleTap';

/** Distances are in pixels and speeds in pixels a second, downwards or to the right. */
export interface GestureEvent {
  state: GestureState;
  /** Present only when the state has just changed. */
  oldState?: GestureState;
  numberOfPointers: number;
  /** The middle of the pointers, in the window. */
  x: number;
  y: number;
  /** How far that middle has moved since the touch began. A finger that comes or goes doesn't add to it. */
  translationX: number;
  translationY: number;
  velocityX: number;
  velocityY: number;
  /** By how much the fingers have spread since the pinch began. */
  scale: number;
  /** What the first pointer went down on. */
  target: EventTarget | null;
}

interface Point {
  x: number;
  y: number;
}

/** From the first pointer that goes down until the last one is lifted. */
interface Touch {
  target: EventTarget | null;
  /** The earlier translations and their times. */
  trail: (Point & { time: number })[];
  translation: Point;
  /** The farthest that the translation has been from its beginning, along either axis. */
  reach: number;
  hadSeveral: boolean;
  isPanning: boolean;
  pinch?: { firstSpan: number; scale: number; isActive: boolean };
}

const PAN_REACH = 4;
const SINGLE_TAP_REACH = 8;
const CLICK_REACH = 10;
const DOUBLE_TAP_REACH = 16;
const DOUBLE_TAP_MS = 140; // from the lifting of the first tap to the landing of the second
const SPEED_MS = 100; // the time over which the speed is measured
const PLAYER_CONTROLS_HEIGHT = 72;

/** Recognises what fingers, a pen or the mouse do on an element, which needs `touch-action: none`. */
export class GestureRecognizer {
  readonly #listeners = new Set<{ kind: GestureKind; listener: (event: GestureEvent) => void }>();
  readonly #pointers = new Map<number, Point>();
  #touch?: Touch;
  /** A tap that may yet become the first of two. */
  #firstTap?: { event: GestureEvent; isSingle: boolean };
  #tapTimer?: ReturnType<typeof setTimeout>;
  #wasDragged = false;

  /** Returns a function that removes the listener. */
  listen(kind: GestureKind, listener: (event: GestureEvent) => void): () => void {
    const entry = { kind, listener };
    this.#listeners.add(entry);
    return () => void this.#listeners.delete(entry);
  }

  /** Pass it to the element as its `ref`. */
  readonly attach = (element: HTMLDivElement) => {
    const ended = new AbortController();
    const options = { capture: true, passive: false, signal: ended.signal };
    element.addEventListener('pointerdown', (event) => this.#down(event), options);
    // On the window, since a quick mouse has left the element before its first "pointermove".
    window.addEventListener('pointermove', (event) => this.#move(event), options);
    window.addEventListener('pointerup', (event) => this.#lift(event, 'end'), options);
    window.addEventListener('pointercancel', (event) => this.#lift(event, 'cancelled'), options);
    element.addEventListener('touchmove', (event) => this.#touch && event.preventDefault(), options);
    element.addEventListener('dragstart', (event) => event.preventDefault(), options);
    element.addEventListener('click', (event) => this.#swallowAfterDrag(event), options);
    return () => {
      ended.abort();
      clearTimeout(this.#tapTimer);
    };
  };

  #down(event: PointerEvent) {
    if (event.isPrimary) this.#giveUp(event.timeStamp); // the browser hasn't told that earlier pointers were lifted
    if (!this.#touch) this.#wasDragged = false;
    if (event.button !== 0 || isOnPlayerControls(event)) return;
    clearTimeout(this.#tapTimer);
    this.#pointers.set(event.pointerId, pointOf(event));
    if (this.#touch) this.#recount(this.#touch, event.timeStamp);
    else this.#touch = newTouch(event);
  }

  #move(event: PointerEvent) {
    const [touch, last] = [this.#touch, this.#pointers.get(event.pointerId)];
    if (!touch || !last) return;
    if (!event.buttons) return this.#lift(event, 'end'); // the button was released outside the page
    this.#beginPinch(touch, event.timeStamp);
    const { size } = this.#pointers;
    const x = touch.translation.x + (event.clientX - last.x) / size;
    const y = touch.translation.y + (event.clientY - last.y) / size;
    this.#pointers.set(event.pointerId, pointOf(event));
    touch.translation = { x, y };
    touch.trail.push({ x, y, time: event.timeStamp });
    touch.reach = Math.max(touch.reach, Math.abs(x), Math.abs(y));
    this.#pan(touch, event.timeStamp);
    this.#pinch(touch, event.timeStamp);
  }

  #lift({ pointerId, timeStamp }: PointerEvent, state: 'end' | 'cancelled') {
    const touch = this.#touch;
    if (!touch || !this.#pointers.has(pointerId)) return;
    if (this.#pointers.size === 1) return this.#finish(touch, state, timeStamp);
    this.#pointers.delete(pointerId);
    this.#recount(touch, timeStamp);
  }

  #giveUp(time: number) {
    if (this.#touch) this.#finish(this.#touch, 'cancelled', time);
  }

  #finish(touch: Touch, state: 'end' | 'cancelled', time: number) {
    const event = this.#eventOf(touch, time);
    this.#pointers.clear();
    this.#touch = undefined;
    this.#wasDragged = touch.hadSeveral || touch.reach > CLICK_REACH;
    if (touch.pinch?.isActive) this.#emit('pinch', { ...event, state, oldState: 'active' });
    if (touch.isPanning) this.#emit('pan', { ...event, state, oldState: 'active' });
    if (state === 'end' && !touch.hadSeveral && touch.reach <= DOUBLE_TAP_REACH) this.#tap(event, touch.reach);
    else this.#firstTap = undefined;
  }

  /** Called when a finger has come or gone. Only two fingers pinch. */
  #recount(touch: Touch, time: number) {
    const event = this.#eventOf(touch, time);
    touch.hadSeveral = true;
    if (touch.pinch?.isActive) this.#emit('pinch', { ...event, state: 'cancelled', oldState: 'active' });
    touch.pinch = this.#pointers.size === 2 ? { firstSpan: this.#span, scale: 1, isActive: false } : undefined;
    if (touch.isPanning) this.#emit('pan', event);
  }

  #pan(touch: Touch, time: number) {
    if (touch.isPanning) return this.#emit('pan', this.#eventOf(touch, time));
    if (touch.reach <= PAN_REACH) return;
    touch.isPanning = true;
    // The first event has the speed of the whole way so far, which says best where the pan is going.
    this.#begin('pan', this.#eventOf(touch, time, Number.POSITIVE_INFINITY));
  }

  /** Emits the start of a pinch before the first move counts, with the place where the fingers landed. */
  #beginPinch(touch: Touch, time: number) {
    if (!touch.pinch || touch.pinch.isActive) return;
    touch.pinch.isActive = true;
    this.#begin('pinch', this.#eventOf(touch, time));
  }

  #pinch(touch: Touch, time: number) {
    if (!touch.pinch) return;
    touch.pinch.scale = this.#span / touch.pinch.firstSpan;
    this.#emit('pinch', this.#eventOf(touch, time));
  }

  #tap(event: GestureEvent, reach: number) {
    const isSecond = this.#firstTap !== undefined;
    this.#firstTap = isSecond ? undefined : { event, isSingle: reach <= SINGLE_TAP_REACH };
    if (isSecond) return this.#emitWhole('doubleTap', event);
    this.#tapTimer = setTimeout(() => {
      const tap = this.#firstTap;
      this.#firstTap = undefined;
      if (tap?.isSingle) this.#emitWhole('singleTap', tap.event);
    }, DOUBLE_TAP_MS);
  }

  #swallowAfterDrag(click: MouseEvent) {
    if (!this.#wasDragged || click.detail === 0) return; // clicks by keys and screen readers have 0
    click.stopPropagation();
    click.preventDefault();
  }

  /** The distance between two fingers. Never 0, since `#pinch` divides by it. */
  get #span() {
    const [first, second] = this.#pointers.values();
    return Math.max(1, first && second ? Math.hypot(first.x - second.x, first.y - second.y) : 0);
  }

  #eventOf(touch: Touch, time: number, speedOver = SPEED_MS): GestureEvent {
    const points = [...this.#pointers.values()];
    const mean = (axis: keyof Point) => points.reduce((sum, point) => sum + point[axis], 0) / points.length;
    const velocity = velocityOf(touch, time, speedOver);
    return {
      state: 'active',
      numberOfPointers: points.length,
      x: mean('x'),
      y: mean('y'),
      translationX: touch.translation.x,
      translationY: touch.translation.y,
      velocityX: velocity.x,
      velocityY: velocity.y,
      scale: touch.pinch?.scale ?? 1,
      target: touch.target,
    };
  }

  #begin(kind: GestureKind, event: GestureEvent) {
    this.#emit(kind, { ...event, oldState: 'began' });
  }

  #emitWhole(kind: GestureKind, event: GestureEvent) {
    this.#begin(kind, event);
    this.#emit(kind, { ...event, state: 'end', oldState: 'active' });
  }

  #emit(kind: GestureKind, event: GestureEvent) {
    for (const entry of this.#listeners) if (entry.kind === kind) entry.listener(event);
  }
}

const pointOf = ({ clientX, clientY }: PointerEvent): Point => ({ x: clientX, y: clientY });

const newTouch = ({ target, timeStamp }: PointerEvent): Touch => ({
  target,
  trail: [{ x: 0, y: 0, time: timeStamp }],
  translation: { x: 0, y: 0 },
  reach: 0,
  hadSeveral: false,
  isPanning: false,
});

/** The speed over the last `duration` ms. It is 0 for a finger that has rested that long. */
function velocityOf({ trail, translation }: Touch, now: number, duration: number): Point {
  const first = trail.find(({ time }) => now - time < duration) ?? { ...translation, time: now };
  const seconds = Math.max(1, now - first.time) / 1000;
  return { x: (translation.x - first.x) / seconds, y: (translation.y - first.y) / seconds };
}

/** A video's own controls are no elements of the page, so a press on them is known only by its place. */
const isOnPlayerControls = ({ target, clientY }: PointerEvent) =>
  target instanceof HTMLVideoElement &&
  target.controls &&
  target.getBoundingClientRect().bottom - clientY < PLAYER_CONTROLS_HEIGHT;
