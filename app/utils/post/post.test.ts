/*
 * Checks when a post continues the one before it, and which name stands above a post.
 */
import { expect, test } from 'vitest';
import { areConsecutivePosts, postUserDisplayName } from './post';

const first = { userId: 'ann', createAt: 0, type: '', props: {} };

// The limit of five minutes is inclusive: 300,000 ms still continues, one more doesn't. Any truthy
// `from_webhook` breaks the run.
test.each([
  ['five minutes later', { createAt: 300_000 }, true],
  ['later than that', { createAt: 300_001 }, false],
  ['by someone else', { userId: 'bob' }, false],
  ['by a webhook', { props: { from_webhook: true } }, false],
  ['by the system', { type: 'system_join_channel' }, false],
])('whether a post %s continues the one before: %j %s', (_, values, expected) => {
  expect(areConsecutivePosts({ ...first, ...values }, first)).toBe(expected);
});

// Here only the text 'true' marks a webhook, unlike above, and the override must be a text.
// Without an author the name falls back to "Someone".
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
