/*
 * Sends a seeded finger through the app on a phone and a tablet, and passes only if the walk's
 * report is empty.
 */
import { expect, test } from 'vitest';
import { walk } from './finger/walk';

test.each([
  ['a phone', 1, { device: 'reducedMotion' }],
  ['a tablet', 6, { device: 'largeText' }],
] as const)(
  'a restless finger on %s finds no error, no blank screen, no endless spinner and always a way back',
  async (_form, seed, { device }) => {
    const report = await walk(seed, 80, device);
    expect(report, report).toBe('');
  },
  900_000,
);
