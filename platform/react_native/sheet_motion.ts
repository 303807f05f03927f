import { movementMs } from '@platform/device/reduced_motion';
import { getSafeAreaInsets } from '@platform/device/safe_area';
import { type DragHandlers, followDrags } from './drags';
import { type Spring, springPath } from './spring_path';

export interface SheetParts {
  /** The area in which the sheet moves. The sheet rises from the area's lower edge. */
  room: HTMLElement;
  /** As high as the highest snap point. What isn't seen of it lies below the room. */
  sheet: HTMLElement;
  /** As high as what is seen of the sheet at rest, so that lists in it can be scrolled to their end. */
  body: HTMLElement;
  /** Stays at the lower edge of the room. */
  footer: HTMLElement;
  backdrop: HTMLElement;
}

/** In points, or as "50%" of the room. */
export type SnapPoint = number | string;

interface Options {
  initialIndex: number;
  spring: Spring;
  backdropOpacity: number;
  onMoveStart: () => void;
  onRest: (index: number) => void;
}

type Look = (seen: number) => { transform: string } | { opacity: number };

const FRAME_MS = 1000 / 60;
const REACH_MS = 200; // a sheet that is let go settles by where it would be after this time
const FREE_ABOVE = 24;

/** Moves a sheet between its heights, of which the first is the closed one. */
export class SheetMotion {
  #fitted = '';
  #heights: readonly number[] = [];
  /** The snap point where the sheet rests or will rest, unless it has to be at its highest. */
  #index: number;
  #looks: (readonly [HTMLElement, Look])[] = [];
  #moves: Animation[] = [];
  readonly #parts: SheetParts;
  readonly #options: Options;

  constructor(parts: SheetParts, options: Options) {
    this.#parts = parts;
    this.#index = options.initialIndex;
    this.#options = options;
  }

  /** Moves the sheet when the room, the snap points or `staysHighest` have changed. */
  fit(snapPoints: readonly SnapPoint[], { staysHighest }: { staysHighest: boolean }) {
    const { clientHeight } = this.#parts.room;
    const fitted = [clientHeight, staysHighest, ...snapPoints].join();
    if (fitted === this.#fitted) return;
    this.#fitted = fitted;
    this.#heights = heightsIn(clientHeight, snapPoints);
    this.#goTo(staysHighest && this.#index > 0 ? snapPoints.length - 1 : this.#index);
  }

  close() {
    if (this.#index === 0) return; // or each press of Escape would begin the movement anew
    this.#index = 0;
    this.#goTo(0);
  }

  /** Raises the sheet to its highest, unless it is closing. */
  expand() {
    if (this.#index === 0) return;
    this.#index = this.#heights.length - 1;
    this.#goTo(this.#index);
  }

  /** Lets the sheet be dragged, until the returned function is called. */
  followDrags() {
    let start = { seen: 0, scrolled: 0 };
    let list: Element | undefined;
    const handlers: DragHandlers = {
      takes: (distance, target) => {
        const lists = scrollersAround(target, this.#parts.sheet);
        const isFree = distance < 0 ? this.#seen() < this.#highest - 1 : lists.every(({ scrollTop }) => scrollTop <= 0);
        if (!isFree) return false;
        [list] = lists;
        start = { seen: this.#begin(this.#highest), scrolled: list?.scrollTop ?? 0 };
        return true;
      },
      onMove: (distance) => {
        const beyond = start.seen - distance - this.#highest;
        this.#place(this.#highest + Math.min(0, beyond));
        if (list) list.scrollTop = start.scrolled + Math.max(0, beyond); // the list takes what the sheet can't
      },
      onEnd: (speed) => {
        this.#index = this.#nearest(this.#seen() - speed * REACH_MS);
        this.#goTo(this.#index, -speed);
      },
    };
    return followDrags(this.#parts.sheet, handlers);
  }

  /** The speed is upwards, in pixels a millisecond. */
  #goTo(index: number, speed = 0) {
    const target = this.#heights[index] ?? 0;
    const seen = this.#begin(Math.max(target, this.#parts.body.offsetHeight));
    const path = springPath(seen, target, { speed: speed * 1000, spring: this.#options.spring });
    this.#parts.room.inert = index === 0;
    this.#place(target);
    const timing = { duration: movementMs((path.length - 1) * FRAME_MS) };
    this.#moves = this.#looks.map(([element, look]) => element.animate(path.map(look), timing));
    const [move] = this.#moves;
    if (!move) return;
    move.onfinish = () => {
      // The animation of a removed sheet still ends, and `onRest` would then close the next sheet of that name.
      if (!this.#parts.sheet.isConnected) return;
      this.#parts.body.style.height = `${target}px`;
      this.#options.onRest(index);
    };
  }

  /** Stops the sheet where it is, and gives how much of it is seen. */
  #begin(bodyHeight: number) {
    const seen = this.#seen();
    for (const move of this.#moves) move.cancel();
    this.#parts.sheet.style.height = `${this.#highest}px`;
    this.#parts.body.style.height = `${bodyHeight}px`;
    this.#looks = looksOf(this.#parts, this.#heights, this.#options.backdropOpacity);
    this.#place(seen);
    this.#options.onMoveStart();
    return seen;
  }

  #place(seen: number) {
    for (const [element, look] of this.#looks) Object.assign(element.style, look(seen));
  }

  /** How much of the sheet lies above the lower edge, also while it moves. */
  #seen() {
    const { room, sheet } = this.#parts;
    return room.getBoundingClientRect().bottom - sheet.getBoundingClientRect().top;
  }

  get #highest() {
    return this.#heights.at(-1) ?? 0;
  }

  #nearest(seen: number) {
    const distances = this.#heights.map((height) => Math.abs(height - seen));
    return distances.indexOf(Math.min(...distances));
  }
}

/**
 * The snap points in pixels. A fixed height is raised by the system's bar, which covers the sheet's lower edge. Each is
 * at least as high as the one before it: in a low room, a share of the room could be less than a fixed height.
 */
function heightsIn(room: number, snapPoints: readonly SnapPoint[]) {
  const { top, bottom } = getSafeAreaInsets();
  const heights = snapPoints.map((point, index) => {
    const height = typeof point === 'number' ? point + (index && bottom) : (room * Number.parseFloat(point)) / 100;
    return Math.min(height, room - top - FREE_ABOVE);
  });
  return heights.map((_, index) => Math.max(...heights.slice(0, index + 1)));
}

/** The styles of the moving parts, as functions of how much of the sheet is seen. */
function looksOf({ sheet, footer, backdrop }: SheetParts, heights: readonly number[], darkest: number) {
  const [closed = 0, lowest = 1] = heights;
  const highest = heights.at(-1) ?? 0;
  const footerHeight = footer.offsetHeight;
  const opacity = (seen: number) => darkest * Math.min(1, Math.max(0, (seen - closed) / (lowest - closed)));
  return [
    [sheet, (seen) => ({ transform: `translateY(${highest - seen}px)` })],
    [footer, (seen) => ({ transform: `translateY(${Math.max(0, footerHeight - seen)}px)` })],
    [backdrop, (seen) => ({ opacity: opacity(seen) })],
  ] satisfies [HTMLElement, Look][];
}

/** The elements around the target that scroll up and down, the innermost first. */
function scrollersAround(target: Element, sheet: Element) {
  const scrollers: Element[] = [];
  for (let element: Element | null = target; element && element !== sheet; element = element.parentElement) {
    const scrolls = /auto|scroll/.test(getComputedStyle(element).overflowY);
    if (scrolls && element.scrollHeight > element.clientHeight) scrollers.push(element);
  }
  return scrollers;
}
