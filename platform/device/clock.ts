let aheadMs = 0;

/** Call this once others have told by how many milliseconds this device's clock is ahead. */
export function noteClockError(ms: number): void {
  aheadMs = ms;
}

/** The time that it is for everybody. For what others do at a time, and for what is chosen to end at one. */
export const trueNow = (): number => Date.now() - aheadMs;

const HALF_YEAR = 182 * 86_400_000;

/**
 * Is another text once the device has come to a time zone with other times, of which browsers send no news. At the start
 * this costs nothing, while a slow phone needs hundreds of milliseconds to name its zone.
 */
export const getDeviceOffsets = (): string =>
  [0, HALF_YEAR].map((past) => new Date(Date.now() - past).getTimezoneOffset()).join();

/**
 * Whether `time` lies less than `ms` milliseconds back. One that is still to come doesn't: the clock was ahead then, and
 * nothing should wait until it is reached.
 */
export function isRecent(time: number, ms: number): boolean {
  const age = Date.now() - time;
  return age >= 0 && age < ms;
}
