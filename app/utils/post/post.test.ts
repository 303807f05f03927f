import { afterEach, expect, test, vi } from 'vitest';
import { areConsecutivePosts, isPostFailed, isPostPendingOrFailed, postUserDisplayName } from './post';

afterEach(() => vi.useRealTimers());

const first = { userId: 'ann', createAt: 0, type: '', props: {} };

test.each([
  ['five minutes later', { createAt: 300_000 }, true],
  ['later than that', { createAt: 300_001 }, false],
  ['by someone else', { userId: 'bob' }, false],
  ['by a webhook', { props: { from_webhook: true } }, false],
  ['by the system', { type: 'system_join_channel' }, false],
])('whether a post %s continues the one before: %j %s', (_, values, expected) => {
  expect(areConsecutivePosts({ ...first, ...values }, first)).toBe(expected);
});

test('a pending post has failed after more than ten seconds', () => {
  const post = { id: 'p', pendingPostId: 'p', updateAt: 0, props: {} };
  vi.useFakeTimers({ now: 10_000 });
  expect([isPostPendingOrFailed(post), isPostFailed(post)]).toEqual([true, false]);
  vi.advanceTimersByTime(1);
  expect([isPostFailed(post), isPostPendingOrFailed({ ...post, id: 'confirmed' })]).toEqual([true, false]);
});

test.each([
  [{ from_webhook: 'true', override_username: 'Tide' }, true, 'Tide'],
  [{ from_webhook: 'true', override_username: 'Tide' }, false, 'Someone'],
  [{ from_webhook: true, override_username: 'Tide' }, true, 'Someone'],
  [{ from_webhook: 'true', override_username: { name: 'Tide' } }, true, 'Someone'],
])('with %j and overrides %s a post is by %s', (props, enabled, name) => {
  expect(postUserDisplayName({ props }, { teammateNameDisplay: 'username', enablePostUsernameOverride: enabled })).toBe(
    name,
  );
});
