import type { GestureEvent } from '@platform/react_native/gestures';
import { makeMutable, withSpring } from 'react-native-reanimated';
import { createGestureHandler } from '@/screens/gallery/gesture_handler';
import { clampVelocity, friction } from '@/screens/gallery/motion';

const GUTTER_WIDTH = 10;
// In points per second.
const MIN_VELOCITY = 700;
const MAX_VELOCITY = 3000;
/** A finger that slips back a little while it lifts is slower. */
const FLING_VELOCITY = 200;

export interface PagerOptions {
  initialIndex: number;
  totalCount: number;
  width: number;
  onIndexChange: (index: number) => void;
  /** Asked when a pan begins. If it returns false, the pan doesn't turn pages. */
  shouldHandleGestureEvent: () => boolean;
  /** Called for the events of each pan, also if it turns no page, unless the pager or the picture is moving. */
  onEnabledGesture: (event: GestureEvent) => void;
}

export const getPageTranslate = (index: number, width: number) => -index * (width + GUTTER_WIDTH);

/** The position of the row of pages, which is `offsetX` + `pagerX`, and how a pan changes it. */
export class PagerMotion {
  /** The position of the current page, or a value on its way there. */
  readonly offsetX;
  /** The movement of the current drag. */
  readonly pagerX = makeMutable(0);
  readonly #options: PagerOptions;
  #index: number;
  #width: number;
  #isPageAtRest = true;
  #dragOrigin = 0;

  constructor(options: PagerOptions) {
    this.#options = options;
    this.#index = options.initialIndex;
    this.#width = options.width;
    this.offsetX = makeMutable(this.#place);
  }

  /** Whether the row isn't at the position of the current page. */
  readonly isPagerInProgress = () => Math.abs(this.offsetX.value + this.pagerX.value - this.#place) >= 1;

  /** Told whether the picture on show is at its normal scale and position. If it isn't, pans move the picture. */
  readonly onPageStateChange = (isAtRest: boolean) => {
    this.#isPageAtRest = isAtRest;
  };

  readonly onPan = (event: GestureEvent) => {
    if (this.#isPageAtRest && !this.isPagerInProgress()) this.#options.onEnabledGesture(event);
    this.#page(event);
  };

  /** Turns to the next page (1) or the one before (-1). */
  turnBy(step: 1 | -1) {
    if (!this.#isPageAtRest) return;
    this.#turn(-step * this.#width, 0);
    this.#settle(-step * MIN_VELOCITY);
  }

  resize(width: number) {
    this.#width = width;
    this.offsetX.value = this.#place;
  }

  readonly #page = createGestureHandler({
    shouldHandleEvent: ({ numberOfPointers, velocityX, velocityY }) => {
      const isSwipe = numberOfPointers === 1 && Math.abs(velocityX) > Math.abs(velocityY);
      return (isSwipe && this.#isPageAtRest && this.#options.shouldHandleGestureEvent()) || this.isPagerInProgress();
    },
    onStart: ({ translationX }) => {
      this.#dragOrigin = -Math.abs(translationX);
    },
    onActive: ({ translationX }) => {
      const drag = translationX - this.#dragOrigin;
      this.pagerX.value = this.#getCanSwipe(drag) ? drag : friction(drag);
    },
    onFinish: ({ state, translationX, velocityX }) => {
      if (state === 'end') this.#turn(translationX - this.#dragOrigin, velocityX);
      this.#settle(clampVelocity(velocityX, MIN_VELOCITY, MAX_VELOCITY));
    },
  });

  get #place() {
    return getPageTranslate(this.#index, this.#width);
  }

  #turn(drag: number, velocity: number) {
    const isFling = Math.abs(velocity) > FLING_VELOCITY;
    const isTakenBack = isFling && drag * velocity < 0;
    if (isTakenBack || !this.#getCanSwipe(drag) || !(isFling || Math.abs(drag) > this.#width / 2)) return;
    this.#index = this.#getNextIndex(drag);
    this.#options.onIndexChange(this.#index);
  }

  #settle(velocity: number) {
    const from = this.offsetX.value + this.pagerX.value;
    this.pagerX.value = 0;
    this.offsetX.value = from;
    this.offsetX.value = withSpring(this.#place, getSpringConfig(velocity, from - this.#place));
  }

  /** Whether the row would stay between the first and the last page. */
  #getCanSwipe(drag: number) {
    const next = this.offsetX.value + drag;
    return next <= 0 && next > getPageTranslate(this.#options.totalCount - 1, this.#width);
  }

  /** If the row is still moving to a page in that direction, that page is next, not the one after it. */
  #getNextIndex(direction: number) {
    const step = direction < 0 ? 1 : -1;
    const isUnderWay = (this.offsetX.value - this.#place) * step >= 1;
    const next = this.#index + step;
    return isUnderWay || next < 0 || next >= this.#options.totalCount ? this.#index : next;
  }
}

function getSpringConfig(velocity: number, distance: number) {
  const [stiffness, mass, dampingRatio] = [100, 0.4, 1.1];
  // Ends the animation within a point of its target. The threshold is a share of the initial energy.
  const energyThreshold = stiffness / (stiffness * distance ** 2 + mass * velocity ** 2);
  return { stiffness, mass, damping: dampingRatio * 2 * Math.sqrt(mass * stiffness), velocity, energyThreshold };
}
