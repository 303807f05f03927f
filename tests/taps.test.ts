import { expect, test } from 'vitest';
import { tapAround } from './finger/taps';

/** Where a second tap once met a message, an emoji or a server's icon, or took back what the first one had done. */
const PLAN = {
  Home: [/^Workbench/],
  Channel: [/header\.back/, /^Add Reaction/, /^\W?Acknowledge/],
  ChannelInfo: [/^close/, /^\W?Mute/],
};

test.concurrent.each([
  ['a phone', 1],
  ['a tablet', 10],
])(
  'on %s a double tap does no more than a tap, and a broad finger presses only what lies under it',
  async (_device, seed) => {
    const report = await tapAround(seed, PLAN);
    expect(report, report).toBe('');
  },
  900_000,
);
