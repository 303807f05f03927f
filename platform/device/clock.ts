let aheadMs = 0;

/** Call this once others have told by how many milliseconds this device's clock is ahead. */
export function noteClockError(ms: number): void {
  aheadMs = ms;
}

/** The time that it is for everybody. For what others do at a time, and for what is chosen to end at one. */
export const trueNow = (): number => Date.now() - aheadMs;

/**
 * Whether `time` lies less than `ms` milliseconds back. One that is still to come doesn't: the clock was ahead then, and
 * nothing should wait until it is reached.
 */
export function isRecent(time: number, ms: number): boolean {
  const age = Date.now() - time;
  return age >= 0 && age < ms;
}
