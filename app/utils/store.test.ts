/*
 * Checks the rules for stored channel names, the unread section, duplicate records and search
 * patterns, with plain objects in place of database models.
 */
import { expect, test } from 'vitest';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { ApiChannelType } from '@/types/channel';
import {
  extractChannelDisplayName,
  filterAndSortMyChannels,
  inEitherForm,
  makeChannelsMap,
  removeDuplicatesModels,
  sanitizeLikeString,
} from './store';

// A direct message's name is trimmed first, so one of spaces falls back to the stored name. A
// group keeps its stored name unless the new one is `fake`. An open channel takes even an empty
// name.
test.each<[ApiChannelType, string, boolean, string | undefined, string]>([
  ['D', ' bob ', false, 'alice', 'bob'],
  ['D', '  ', false, 'alice', 'alice'],
  ['D', '', false, undefined, ''],
  ['G', 'ann, bob', false, 'Ann, Bob', 'Ann, Bob'],
  ['G', 'ann, bob', true, 'Ann, Bob', 'ann, bob'],
  ['G', 'ann, bob', false, undefined, 'ann, bob'],
  ['O', '', false, 'Old', ''],
])('type %s named %j, worked out here: %j, over the stored name %j is %j', (type, display_name, fake, stored, name) => {
  const record = stored === undefined ? undefined : { displayName: stored };
  expect(extractChannelDisplayName({ type, display_name, fake }, record)).toBe(name);
});

test('the unread section shows mentions, then unread channels, then mentions in muted ones', () => {
  const myChannels = [
    { id: 'mutedMentions', mentionsCount: 2, isUnread: true },
    { id: 'unread', mentionsCount: 0, isUnread: true },
    { id: 'mentions', mentionsCount: 3, isUnread: false },
    { id: 'muted', mentionsCount: 0, isUnread: true },
    { id: 'unknown', mentionsCount: 1, isUnread: true },
  ] as MyChannelModel[];
  // Leaves out "unknown", which must then be missing from the section in spite of its mention.
  const known = myChannels.slice(0, 4).map(({ id }) => ({ id }) as ChannelModel);
  const muted = { mark_unread: 'mention' } as const;
  const settings = { mutedMentions: muted, muted, unread: { mark_unread: 'all' } as const };
  const section = filterAndSortMyChannels([myChannels, makeChannelsMap(known), settings]);
  expect(section.map(({ id }) => id)).toEqual(['mentions', 'unread', 'mutedMentions']);
});

test('of several records that stand for one row, the first stays', () => {
  // The third shares its id with the others but not its table, so it is another row and stays.
  const models = [
    { table: 'Post', id: 'p1', place: 1 },
    { table: 'Post', id: 'p1', place: 2 },
    { table: 'Thread', id: 'p1', place: 3 },
  ];
  expect(removeDuplicatesModels(models).map(({ place }) => place)).toEqual([1, 3]);
});

// Each sign becomes one underscore. The emoji does too, though it takes two UTF-16 units, because
// the expression works on code points.
test.each([
  ['Über ж7٣', 'Über_ж7٣'],
  [`%_. '"\\-`, '________'],
  ['a😀b', 'a_b'],
])('the term %s is searched for as %s', (term, pattern) => expect(sanitizeLikeString(term)).toBe(pattern));

test('a letter is searched for as its capital too, unless that has two letters', () => {
  expect(inEitherForm('ø')).toContain('Ø');
  // The capital of "ŉ" is an apostrophe and "N". Within the brackets of a pattern, that "N" would
  // match alone.
  expect(inEitherForm('ŉ')).not.toContain('N');
});
