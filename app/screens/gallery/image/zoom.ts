import type { GestureEvent } from '@platform/react_native/gestures';
import { cancelAnimation, makeMutable, withDecay, withSpring, withTiming } from 'react-native-reanimated';
import { createGestureHandler } from '@/screens/gallery/gesture_handler';
import { clamp, timingConfig } from '@/screens/gallery/motion';
import type { Size } from '@/utils/file/images';

const MIN_SCALE = 0.7;
const MAX_SCALE = 3;
/** How far a pinch may exceed `MAX_SCALE` before it is released. */
const OVER_SCALE = 0.5;
const DOUBLE_TAP_SCALE = 3;
const DECELERATION = 0.9915;
const springConfig = { stiffness: 1000, damping: 500, mass: 3, overshootClamping: true };

type Axis = 'x' | 'y';
type Vector = Record<Axis, number>;
const AXES = ['x', 'y'] as const;
const SIDE = { x: 'width', y: 'height' } as const;
const ZERO: Vector = { x: 0, y: 0 };

export interface ZoomSetting {
  page: Size;
  /** The size of the picture at its normal scale, centred on the page. Neither side is 0. */
  fitted: Size;
  /** Asked when a gesture begins. */
  isEnabled: () => boolean;
  isOnImage: (target: EventTarget | null) => boolean;
  onTap: () => void;
  /** Called with whether the picture was zoomed in before. */
  onDoubleTap: (isScaled: boolean) => void;
  /** Called when a pan or a pinch begins. */
  onInteraction: () => void;
}

/** The scale and position of a picture, and how gestures change them. The position is the sum of three vectors. */
export class Zoom {
  readonly scale = makeMutable(1);
  /** The result of all finished gestures. */
  readonly offset = animatedVector();
  /** The movement of the current pan. */
  readonly translation = animatedVector();
  /** The movement that keeps the picture under the fingers while they pinch. */
  readonly scaleTranslation = animatedVector();
  /** The scale when no pinch is in progress, or at the end of the current animation. */
  #scaleOffset = 1;
  #pinchOrigin = ZERO;
  /** The part of the pan that happened during a pinch, and so doesn't move the picture. */
  #panOffset = ZERO;

  constructor(public setting: ZoomSetting) {}

  /** All values on which `scale` and `shift` depend. */
  get values() {
    return [this.scale, ...AXES.flatMap((axis) => this.#shifts(axis))];
  }

  shift(axis: Axis) {
    return this.#shifts(axis).reduce((sum, { value }) => sum + value, 0);
  }

  get isAtRest() {
    return this.scale.value === 1 && AXES.every((axis) => this.shift(axis) === 0);
  }

  readonly onPinch = createGestureHandler({
    shouldHandleEvent: () => this.setting.isEnabled(),
    onStart: (event) => {
      this.#takeHold();
      this.#pinchOrigin = this.#focalOf(event);
    },
    onActive: (event) => {
      const scale = clamp(event.scale * this.#scaleOffset, MIN_SCALE, MAX_SCALE + OVER_SCALE);
      const focal = this.#focalOf(event);
      this.scale.value = scale;
      for (const axis of AXES) {
        this.scaleTranslation[axis].value = focal[axis] - (scale / this.#scaleOffset) * this.#pinchOrigin[axis];
      }
    },
    onFinish: () => {
      this.#keep(this.scaleTranslation);
      this.#scaleTo(clamp(this.scale.value, 1, MAX_SCALE));
      this.#settle(ZERO);
    },
  });

  readonly onPan = createGestureHandler({
    shouldHandleEvent: () => this.scale.value > 1 && this.setting.isEnabled(),
    onStart: () => {
      this.#takeHold();
      this.#panOffset = ZERO;
    },
    onActive: ({ numberOfPointers, translationX: x, translationY: y }) => {
      if (numberOfPointers > 1) {
        // With two fingers the pinch moves the picture. If one is lifted, the pan continues from there.
        if (AXES.some((axis) => this.translation[axis].value)) this.#keep(this.translation);
        this.#panOffset = { x, y };
      } else if (this.#scaleOffset > 1) {
        this.translation.x.value = x - this.#panOffset.x;
        if (this.#bound('y') > 0) this.translation.y.value = y - this.#panOffset.y;
      }
    },
    onFinish: ({ velocityX, velocityY }) => {
      this.#keep(this.translation);
      this.#settle({ x: velocityX, y: velocityY });
    },
  });

  readonly onSingleTap = createGestureHandler({
    shouldHandleEvent: () => this.scale.value === 1 && this.setting.isEnabled(),
    onActive: () => this.setting.onTap(),
  });

  readonly onDoubleTap = createGestureHandler({
    shouldHandleEvent: ({ target }) => this.setting.isEnabled() && this.setting.isOnImage(target),
    onActive: (event) => {
      const isScaled = this.#scaleOffset > 1;
      this.setting.onDoubleTap(isScaled);
      if (isScaled) this.zoomOut();
      else this.#zoomIn(event);
    },
  });

  zoomOut() {
    this.#scaleTo(1);
    this.#settle(ZERO);
  }

  keepInBounds() {
    this.#settle(ZERO);
  }

  /** Returns to the normal scale without an animation. */
  reset() {
    this.#scaleOffset = 1;
    for (const animated of this.values) animated.value = animated === this.scale ? 1 : 0;
  }

  /** Zooms in on the tapped point. A tap on the picture's edge moves that edge to the edge of the page. */
  #zoomIn(tap: Vector) {
    this.#scaleTo(DOUBLE_TAP_SCALE);
    for (const axis of AXES) {
      const [page, fitted] = [this.setting.page[SIDE[axis]], this.setting.fitted[SIDE[axis]]];
      const overhang = (DOUBLE_TAP_SCALE * fitted - page) / 2;
      const towardsEdge = clamp((tap[axis] - page / 2) / (fitted / 2), -1, 1);
      this.offset[axis].value = withTiming(axis === 'y' && overhang < 0 ? 0 : -overhang * towardsEdge, timingConfig);
    }
  }

  /** Centres a picture at its normal scale. A zoomed one glides on within its bounds, or springs back into them. */
  #settle(velocity: Vector) {
    for (const axis of AXES) {
      const offset = this.offset[axis];
      const bound = this.#bound(axis);
      if (this.#scaleOffset === 1) offset.value = withTiming(0, timingConfig);
      else if (Math.abs(offset.value) > bound)
        offset.value = withSpring(clamp(offset.value, -bound, bound), springConfig);
      else if (velocity[axis] && bound) {
        offset.value = withDecay({ velocity: velocity[axis], deceleration: DECELERATION, clamp: [-bound, bound] });
      }
    }
  }

  /** How far the picture may be from the centre. Horizontally this depends on the width of the page. */
  #bound(axis: Axis) {
    const { page, fitted } = this.setting;
    const side = axis === 'x' ? page.width : fitted.height;
    return Math.max(0, (side * this.#scaleOffset - page[SIDE[axis]]) / 2);
  }

  #scaleTo(scale: number) {
    this.#scaleOffset = scale;
    this.scale.value = withTiming(scale, timingConfig);
  }

  #takeHold() {
    this.setting.onInteraction();
    for (const axis of AXES) cancelAnimation(this.offset[axis]);
  }

  /** Adds the movement of a finished gesture to `offset`. */
  #keep(movement: Zoom['offset']) {
    for (const axis of AXES) {
      this.offset[axis].value += movement[axis].value;
      movement[axis].value = 0;
    }
  }

  /** The position of the event relative to the centre of the picture. */
  #focalOf({ x, y }: GestureEvent): Vector {
    const { width, height } = this.setting.page;
    return { x: x - width / 2 - this.offset.x.value, y: y - height / 2 - this.offset.y.value };
  }

  #shifts(axis: Axis) {
    return [this.offset[axis], this.translation[axis], this.scaleTranslation[axis]];
  }
}

const animatedVector = () => ({ x: makeMutable(0), y: makeMutable(0) });
