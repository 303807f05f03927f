/*
 * Checks when replies are folded into threads, from the user's choice and the server's
 * configuration, and which threads form the edges of a list.
 */
import { expect, test } from 'vitest';
import type { ApiThread } from '@/types/thread';
import { getThreadsListEdges, processIsCRTEnabled } from './crt';

// An empty choice counts as none, so the server's default decides. Version 7.5.0 is too old by
// itself and needs the flag "true".
test.each([
  ['', 'default_on', '', '7.6.0', true],
  ['off', 'default_on', '', '7.6.0', false],
  ['off', 'always_on', '', '7.6.0', true],
  ['on', 'disabled', 'true', '7.6.0', false],
  ['', undefined, '', '7.6.0', false],
  ['on', undefined, '', '7.6.0', true],
  ['', 'always_on', 'false', '7.5.0', false],
  ['', 'always_on', 'true', '7.5.0', true],
])(
  'chosen "%s", server %s, flag "%s", version %s: threads are folded: %s',
  (value, setting, flag, version, expected) => {
    const config = { CollapsedThreads: setting, FeatureFlagCollapsedThreads: flag, Version: version };
    const preferences = [{ category: 'display_settings', name: 'collapsed_reply_threads', value }];
    expect(processIsCRTEnabled(preferences, config)).toBe(expected);
  },
);

test('threads without replies count from their first post', () => {
  const thread = (id: string, last_reply_at: number, create_at: number) =>
    ({ id, reply_count: 0, last_reply_at, post: { create_at } }) as ApiThread;
  // The activity times are 5, 4 and 6. By `create_at` alone "b" would wrongly be the earliest,
  // with 1.
  const { earliestThread, latestThread } = getThreadsListEdges([
    thread('b', 5, 1),
    thread('a', 0, 4),
    thread('c', 0, 6),
  ]);
  expect([earliestThread.id, latestThread.id]).toEqual(['a', 'c']);
});
