import { expect, test } from 'vitest';
import { tapAround } from './finger/taps';

/** Where a second tap once met a message, an emoji or a server's icon, or took back what the first one had done. */
const PLAN = {
  Home: [/^Workbench/],
  Channel: [/^Add Reaction/, /^\W?Acknowledge/],
  ChannelInfo: [/^close/, /^\W?Mute/],
};

test.concurrent.each([
  ['a phone', 1, { ...PLAN, Channel: [/header\.back/, ...PLAN.Channel] }],
  ['a tablet', 10, PLAN],
])(
  'on %s a double tap does no more than a tap, and a broad finger presses only what lies under it',
  async (_device, seed, plan) => {
    const report = await tapAround(seed, plan);
    expect(report, report).toBe('');
  },
  900_000,
);
