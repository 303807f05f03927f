import type { GestureEvent } from '@platform/react_native/gestures';
import { makeMutable, withSpring } from 'react-native-reanimated';
import { createGestureHandler } from '@/screens/gallery/gesture_handler';
import { clampVelocity, friction } from '@/screens/gallery/motion';

const GUTTER_WIDTH = 10;
// In points a second.
const MIN_VELOCITY = 700;
const MAX_VELOCITY = 3000;
const FLING_VELOCITY = 10;

export interface PagerOptions {
  initialIndex: number;
  totalCount: number;
  width: number;
  onIndexChange: (index: number) => void;
  /** The consent of what is round the pager, asked when a pan begins. */
  shouldHandleGestureEvent: () => boolean;
  /** Sees every event of a pan while the row and its page are at rest, also of a pan that doesn't page. */
  onEnabledGesture: (event: GestureEvent) => void;
}

export const getPageTranslate = (index: number, width: number) => -index * (width + GUTTER_WIDTH);

/** Where the row of pages is, and how a pan moves it. It is drawn at `offsetX` + `pagerX`. */
export class PagerMotion {
  /** On its way to the current page's place, or there. */
  readonly offsetX;
  /** What the finger adds while it drags. */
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

  /** Whether the row is off the current page's place. */
  readonly isPagerInProgress = () => Math.abs(this.offsetX.value + this.pagerX.value - this.#place) >= 1;

  /** While the picture on show is zoomed or moved, pans are its own. */
  readonly onPageStateChange = (isAtRest: boolean) => {
    this.#isPageAtRest = isAtRest;
  };

  readonly onPan = (event: GestureEvent) => {
    if (this.#isPageAtRest && !this.isPagerInProgress()) this.#options.onEnabledGesture(event);
    this.#page(event);
  };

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
    if (!this.#getCanSwipe(drag) || !(isFling || Math.abs(drag) > this.#width / 2)) return;
    this.#index = this.#getNextIndex(isFling ? velocity : drag);
    this.#options.onIndexChange(this.#index);
  }

  #settle(velocity: number) {
    const from = this.offsetX.value + this.pagerX.value;
    this.pagerX.value = 0;
    this.offsetX.value = from;
    this.offsetX.value = withSpring(this.#place, getSpringConfig(velocity, from - this.#place));
  }

  /** Whether the row would still be between its first and its last page. */
  #getCanSwipe(drag: number) {
    const next = this.offsetX.value + drag;
    return next <= 0 && next > getPageTranslate(this.#options.totalCount - 1, this.#width);
  }

  /** A row that is still travelling in that direction doesn't skip the page that it is heading for. */
  #getNextIndex(direction: number) {
    const step = direction < 0 ? 1 : -1;
    const isUnderWay = (this.offsetX.value - this.#place) * step >= 1;
    const next = this.#index + step;
    return isUnderWay || next < 0 || next >= this.#options.totalCount ? this.#index : next;
  }
}

function getSpringConfig(velocity: number, distance: number) {
  const [stiffness, mass, dampingRatio] = [100, 0.4, 1.1];
  // It rests within a point of its aim, which is said as a share of the energy that it begins with.
  const energyThreshold = stiffness / (stiffness * distance ** 2 + mass * velocity ** 2);
  return { stiffness, mass, damping: dampingRatio * 2 * Math.sqrt(mass * stiffness), velocity, energyThreshold };
}
