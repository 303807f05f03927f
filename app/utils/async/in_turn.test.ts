/*
 * Checks that work on the same subject runs one after another, that a failure doesn't block what
 * follows, and that work which waits for itself is reported instead of hanging.
 */
import { expect, test, vi } from 'vitest';
import { inNextTurn, inTurn } from './in_turn';
import { watchTurns } from './testing/turn_watch';

test('work about the same takes turns, also after a failure, and those who wait can share the next turn', async () => {
  let fail = () => {};
  const failing = inTurn('draft', 'a', () => new Promise((_, reject) => (fail = () => reject(new Error('full')))));
  const work = vi.fn(async () => 'done');
  const shared = [inNextTurn('draft', 'a', work), inNextTurn('draft', 'a', async () => 'done twice')];
  // Work about "b" isn't held up by "a". Awaiting it also gives the failing work time to start,
  // which is when `fail` gets its real function.
  await inTurn('draft', 'b', async () => {});
  expect(work).not.toHaveBeenCalled();
  fail();
  await expect(failing).rejects.toThrow('full');
  expect(await Promise.all(shared)).toEqual(['done', 'done']);
});

test('a turn that waits for itself through another one is told of, also while the clock stands still', async () => {
  const tell = vi.fn();
  // The watch took the real `setInterval` when it was loaded, so the fake clock set below doesn't
  // stop its checks.
  watchTurns(100, tell);
  vi.useFakeTimers();
  const storeInDraft = () => inTurn('draft', 'a', async () => 'stored');
  const storePost = () => inTurn('posts', 'a', storeInDraft);
  // This work holds "draft a" and waits for "posts a", whose work asks for "draft a" again. That
  // request can't start before this one ends.
  const sending = inTurn('draft', 'a', storePost);
  await expect(sending).rejects.toThrow('The turn "draft a" doesn\'t come');
  vi.useRealTimers();
  const [stuck] = tell.mock.lastCall ?? [];
  expect([stuck.stack, stuck.cause.message]).toEqual([
    expect.stringContaining('storeInDraft'),
    'This work has the turn "draft a"',
  ]);
  // The rejection has passed through both outer turns and ended them, so "draft a" is free again.
  expect(await inTurn('draft', 'a', async () => 'goes on')).toBe('goes on');
});
