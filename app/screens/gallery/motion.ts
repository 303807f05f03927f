import { Easing } from 'react-native-reanimated';

export const timingConfig = { duration: 250, easing: Easing.bezier(0.33, 0.01, 0, 1) };

export const clamp = (value: number, lowerBound: number, upperBound: number) =>
  Math.min(Math.max(lowerBound, value), upperBound);

/** Limits the speed and keeps the direction. 0 counts as negative. */
export const clampVelocity = (velocity: number, minVelocity: number, maxVelocity: number) =>
  velocity > 0 ? clamp(velocity, minVelocity, maxVelocity) : clamp(velocity, -maxVelocity, -minVelocity);

/** Whether to draw a page: only those up to `diffValue` pages away from the active one are. */
export const getShouldRender = (index: number, activeIndex: number, diffValue = 3) =>
  Math.abs(index - activeIndex) <= diffValue;

/** How far the pages move when the user drags them beyond the first or last one: between 1 and 30 points. */
export function friction(value: number) {
  const way = clamp((1 + Math.abs(value) * 29) / 200, 1, 30);
  return value > 0 ? way : -way;
}
