/**
 * Turns bytes into whole units, rounded down, using the largest unit they exceed.
 */
const UNITS = [
  ['TB', 1024 ** 4],
  ['GB', 1024 ** 3],
  ['MB', 1024 ** 2],
  ['KB', 1024],
] as const;

export function getFormattedFileSize(bytes: number) {
  const [unit, size] = UNITS.find(([, size]) => bytes > size) ?? ['B', 1];
  return `${Math.floor(bytes / size)} ${unit}`;
}
