import { expect, test } from 'vitest';
import { walk } from './finger/walk';

test.each([
  ['a phone', 1],
  ['a tablet', 6],
])(
  'a restless finger on %s finds no error, no blank screen, no endless spinner and always a way back',
  async (_device, seed) => {
    const report = await walk(seed, 80);
    expect(report, report).toBe('');
  },
  900_000,
);
