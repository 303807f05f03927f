/*
 * Checks which channels a category shows and in what order. Each test builds its channels, mostly
 * with `entry`, and passes them with plain settings and preferences to functions of `./category`.
 * Many results are compared as one string of ids, so that a single assertion covers both the
 * choice and the order.
 */
import { expect, test } from 'vitest';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import {
  type CategoryChannelEntry,
  filterAndSortMyChannels,
  filterArchivedChannels,
  filterAutoclosedDMs,
  filterManuallyClosedDms,
  getUnreadIds,
  makeChannelsMap,
  sortChannels,
} from './category';

/**
 * Joins the fields of both records with the sort order, so a test can name any of them in one flat
 * object.
 */
type Values = Partial<CategoryChannelEntry['channel'] & CategoryChannelEntry['myChannel'] & { sortOrder: number }>;

/** A direct message between "me" and the user named as the channel, unless `values` say otherwise. */
function entry(id: string, values: Values = {}): CategoryChannelEntry {
  // `others` is spread into both records, so a field such as `isUnread` also lands on `channel`,
  // and `deleteAt` on `myChannel`.
  const { sortOrder = 0, ...others } = values;
  // The name joins the ids of both users. For the current user "me", the other user's id is thus
  // the same as the channel's, and `deactivatedUsers` can be keyed by it.
  const channel = { id, name: `me__${id}`, type: 'D' as const, displayName: id, createAt: 0, deleteAt: 0, ...others };
  // `lastViewedAt` is 1 because 0 means never viewed, and a direct message that was never viewed
  // closes itself.
  const myChannel = { id, isUnread: false, mentionsCount: 0, lastViewedAt: 1, lastPostAt: 0, ...others };
  return { channel, myChannel, sortOrder };
}

const ids = (entries: CategoryChannelEntry[]) => entries.map(({ channel }) => channel.id).join(' ');
/**
 * This setting is what makes a channel count as muted.
 */
const muted = { mark_unread: 'mention' } as const;

test('a muted channel is unread by its mentions, or as the last unread one', () => {
  const entries = [
    entry('quiet', { isUnread: true }),
    entry('mentioned', { mentionsCount: 1 }),
    entry('loud', { isUnread: true }),
    entry('last'),
    entry('read'),
  ];
  // "quiet" is left out because it is muted and has no mentions. "last" has nothing unread, but
  // its id is passed as that of the last unread channel.
  expect([...getUnreadIds(entries, { quiet: muted, mentioned: muted }, 'last')]).toEqual(['mentioned', 'loud', 'last']);
});

test('an archived channel shows only while it is open', () => {
  // Both "a" and "b" are archived, and "b" is the open channel. "c" isn't archived, so it stays in
  // any case.
  expect(ids(filterArchivedChannels([entry('a', { deleteAt: 5 }), entry('b', { deleteAt: 5 }), entry('c')], 'b'))).toBe(
    'b c',
  );
});

test('closed messages stay away until they are unread', () => {
  const entries = [
    entry('closed'),
    entry('closedUnread', { isUnread: true }),
    entry('open'),
    entry('closedGroup', { type: 'G' }),
    entry('channel', { type: 'O' }),
  ];
  // Each name gets a value in both categories, to show that the channel's type picks the one that
  // counts. "closed" goes although its group value is "true", and "channel" stays although its
  // direct value is "false", since it is neither kind of message.
  const preferences = ['closed', 'closedUnread', 'closedGroup', 'channel'].flatMap((name) => [
    { category: 'direct_channel_show', name, value: 'false' },
    { category: 'group_channel_show', name, value: name === 'closedGroup' ? 'false' : 'true' },
  ]);
  expect(ids(filterManuallyClosedDms(entries, {}, { preferences, currentUserId: 'me' }))).toBe(
    'closedUnread open channel',
  );
});

test('only direct messages close themselves', () => {
  const entries = [entry('never', { lastViewedAt: 0 })];
  const filter = (type: string) =>
    filterAutoclosedDMs(type, 20, {
      currentUserId: 'me',
      currentChannelId: '',
      entries,
      preferences: [],
      notifyProps: {},
    });
  // Other categories get the very same array back, not a copy.
  expect(filter('favorites')).toBe(entries);
  expect(filter('direct_messages')).toEqual([]);
});

test('all unread messages show beside the open one, whatever the limit', () => {
  const entries = [entry('open'), entry('a', { isUnread: true }), entry('b', { isUnread: true }), entry('read')];
  const options = { currentUserId: 'me', currentChannelId: 'open', entries, preferences: [], notifyProps: {} };
  // The open message and the two unread ones make three, which is more than the limit of 2. Only
  // "read" gives way.
  expect(ids(filterAutoclosedDMs('direct_messages', 2, options))).toBe('open a b');
});

test('direct messages come in the order of their last view, without those of users who left since', () => {
  // The user of "left" was deactivated at 20, after the last view at 10, so that message goes.
  // "leftBefore" was viewed at 30, after its user had left, and stays.
  const entries = [
    entry('old', { lastViewedAt: 10 }),
    entry('left', { lastViewedAt: 10 }),
    entry('leftBefore', { lastViewedAt: 30 }),
    entry('never', { lastViewedAt: 0 }),
    entry('unreadNever', { lastViewedAt: 0, isUnread: true }),
    entry('viewedElsewhere', { lastViewedAt: 0 }),
    entry('current', { lastViewedAt: 0 }),
  ];
  // The later of the two stored times counts, so "viewedElsewhere" is placed by 40. A value that
  // is no number is ignored, and "old" keeps its own 10.
  const preferences = [
    { category: 'channel_approximate_view_time', name: 'viewedElsewhere', value: '15' },
    { category: 'channel_open_time', name: 'viewedElsewhere', value: '40' },
    { category: 'channel_open_time', name: 'old', value: 'no number' },
  ];
  const left = { left: { deleteAt: 20 }, leftBefore: { deleteAt: 20 } };
  const filter = (limit: number) =>
    ids(
      filterAutoclosedDMs('direct_messages', limit, {
        currentUserId: 'me',
        currentChannelId: 'current',
        entries,
        preferences,
        notifyProps: {},
        deactivatedUsers: left,
      }),
    );
  // The open message comes first and the unread one next, though neither was ever viewed. The
  // others follow by 40, 30 and 10, and "never" is dropped.
  expect(filter(20)).toBe('current unreadNever viewedElsewhere leftBefore old');
  // The open and the unread message already use up the limit of 2, so no read one is added.
  expect(filter(2)).toBe('current unreadNever');
});

test('the limit leaves room for every unread message', () => {
  // With 25 unread messages and a limit of 20, all 25 show, and the 5 read ones get no place.
  const entries = Array.from({ length: 30 }, (_, i) => entry(`u${i}`, { isUnread: i < 25 }));
  expect(
    filterAutoclosedDMs('direct_messages', 20, {
      currentUserId: 'me',
      currentChannelId: '',
      entries,
      preferences: [],
      notifyProps: {},
    }),
  ).toHaveLength(25);
});

// "recent" places "Älpha" by its creation at 20, as it has no posts. "alpha" ignores case and
// compares numbers by value, so "room-2" precedes "Room-10". "Alpha" comes last there because it
// is muted.
test.each([
  ['recent', 'Zulu Room-10 Älpha room-2 Alpha'],
  ['manual', 'Älpha Room-10 Zulu room-2 Alpha'],
  ['alpha', 'Älpha room-2 Room-10 Zulu Alpha'],
])('channels sort by %s', (sorting, order) => {
  const entries = [
    entry('Room-10', { sortOrder: 1, lastPostAt: 30 }),
    entry('room-2', { sortOrder: 3, lastPostAt: 10 }),
    entry('Älpha', { sortOrder: 0, createAt: 20 }),
    entry('Zulu', { sortOrder: 2, lastPostAt: 40 }),
    entry('Alpha', { sortOrder: 4, lastPostAt: 5 }),
  ];
  const channels = sortChannels(sorting, entries, { notifyProps: { Alpha: muted }, locale: 'en' });
  expect(channels.map(({ displayName }) => displayName).join(' ')).toBe(order);
  // The passed array itself is sorted, so a caller that still needs the earlier order has to copy
  // it first.
  expect(ids(entries)).toBe(order);
});

test('the unread section shows mentions, then unread channels, then mentions in muted ones', () => {
  const myChannels = [
    { id: 'mutedMentions', mentionsCount: 2, isUnread: true },
    { id: 'unread', mentionsCount: 0, isUnread: true },
    { id: 'mentions', mentionsCount: 3, isUnread: false },
    { id: 'muted', mentionsCount: 0, isUnread: true },
    { id: 'unknown', mentionsCount: 1, isUnread: true },
  ] as MyChannelModel[];
  // Leaves out "unknown", which has no channel record and so must not show, despite its mention.
  const known = myChannels.slice(0, 4).map(({ id }) => ({ id }) as ChannelModel);
  const muted = { mark_unread: 'mention' } as const;
  const settings = { mutedMentions: muted, muted, unread: { mark_unread: 'all' } as const };
  const section = filterAndSortMyChannels([myChannels, makeChannelsMap(known), settings]);
  // "mentions" leads although its `isUnread` is false. "muted" is missing, because unread posts
  // without a mention don't bring a muted channel into this section.
  expect(section.map(({ id }) => id)).toEqual(['mentions', 'unread', 'mutedMentions']);
});
