let aheadMs = 0;

/** Call this when the servers' answers have shown by how many milliseconds this device's clock is ahead. */
export function noteClockError(ms: number): void {
  aheadMs = ms;
}

/**
 * The present time, even if this device's clock is wrong. For times that others see or set: how long ago they did
 * something, or when a status ends.
 */
export const trueNow = (): number => Date.now() - aheadMs;

const HALF_YEAR = 182 * 86_400_000;

/**
 * The device's offsets from UTC, now and half a year ago, as a text. Compare it with an earlier one to notice a new
 * time zone, since browsers send no event for that. This costs nothing, while a slow phone needs hundreds of
 * milliseconds to name its zone.
 */
export const getDeviceOffsets = (): string =>
  [0, HALF_YEAR].map((past) => new Date(Date.now() - past).getTimezoneOffset()).join();

/**
 * Whether `time` lies less than `ms` milliseconds back. False for a time in the future: the clock was ahead when that
 * was noted, and nothing should wait until the clock reaches it.
 */
export function isRecent(time: number, ms: number): boolean {
  const age = Date.now() - time;
  return age >= 0 && age < ms;
}
