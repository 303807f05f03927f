/*
 * Checks `getPostRights` against a table. The base facts grant each right, and a row overrides a
 * few of them and names the rights that are lost. Those names come from the keys of the result
 * without their "can", in the order of the returned object, so reordering or adding rights there
 * affects the expected strings.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { getPostRights, type Opening, type PostFacts } from './post_rights';

/**
 * The post is 299 seconds old. With a limit of 300 it can be edited until 1,001,000, which is
 * later than now; with 299 the end is exactly 1,000,000, and reaching it already rules editing
 * out.
 */
const NOW = 1_000_000;
const post = { createAt: NOW - 299_000, type: '', props: {} } as const;
const may = { post: true, react: true, edit: true, delete: true };
/**
 * With 39 emoji there is room for one more, which the row with 40 takes away.
 */
const facts: PostFacts = {
  post,
  may,
  isOwn: false,
  isArchived: false,
  isReadOnly: false,
  emojiCount: 39,
  editLimit: -1,
};

afterEach(() => vi.useRealTimers());

test.each<[string, Partial<PostFacts & Opening>, string]>([
  ['nothing', {}, ''],
  ['an archived channel', { isArchived: true }, 'AddReaction Reply MarkAsUnread Pin Edit Delete'],
  ['a read-only channel', { isReadOnly: true }, 'AddReaction Reply Pin Edit Delete'],
  ['a system message', { post: { ...post, type: 'system_join_channel' } }, 'AddReaction Reply MarkAsUnread Pin Edit'],
  ['having no right to post', { may: { ...may, post: false } }, 'Reply Edit Delete'],
  [
    'having only that right',
    { may: { post: true, react: false, edit: false, delete: false } },
    'AddReaction Edit Delete',
  ],
  ['the thread screen', { sourceScreen: 'Thread' }, 'Reply'],
  ['a list that says nothing of reactions', { showAddReaction: undefined }, 'AddReaction'],
  ['the fortieth emoji', { emojiCount: 40 }, 'AddReaction'],
  ['an own post', { isOwn: true }, 'MarkAsUnread'],
  ['an own webhook', { isOwn: true, post: { ...post, props: { from_webhook: 'true' } } }, ''],
  ['a limit that is a second away', { editLimit: 300 }, ''],
  ['a limit that is reached', { editLimit: 299 }, 'Edit'],
  ['the old setting on an old server', { allowEditPost: 'time_limit', serverVersion: '5.37.0' }, 'Edit'],
  ['the old setting on a new server', { allowEditPost: 'time_limit', serverVersion: '6.0.0' }, ''],
])('what is ruled out by %s', (_, given, ruledOut) => {
  vi.setSystemTime(NOW);
  // The overrides come last in both arguments, so an explicit undefined for `showAddReaction`
  // replaces the true and lets the function's default of false apply.
  const rights = getPostRights(
    { ...facts, ...given },
    {
      serverUrl: '',
      sourceScreen: 'Channel',
      showAddReaction: true,
      ...given,
    },
  );
  expect(
    Object.entries(rights)
      .flatMap(([name, holds]) => (holds ? [] : name.slice('can'.length)))
      .join(' '),
  ).toBe(ruledOut);
});
