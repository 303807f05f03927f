/**
 * Whether `time` lies less than `ms` milliseconds back. One that is still to come doesn't: the clock was ahead then, and
 * nothing should wait until it is reached.
 */
export function isRecent(time: number, ms: number): boolean {
  const age = Date.now() - time;
  return age >= 0 && age < ms;
}
