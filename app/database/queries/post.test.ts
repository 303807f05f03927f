/*
 * Checks the queries for posts and stretches, the deletion of posts with their dependent rows, and
 * the settings and counts that concern priorities, notifications and mentions. The outer setup
 * opens a database before each test; the tests about posts add a shared set of posts and stretches
 * on top, and the others store just the settings, users or groups they need. Results are mostly
 * compared as a string of ids, so that their order is checked as well.
 */
import type { SqlValue } from '@sqlite.org/sqlite-wasm';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { GroupModel } from '@/database/models/group';
import type { PostModel } from '@/database/models/post';
import type { PostsInChannelModel } from '@/database/models/posts_in_channel';
import type { PostsInThreadModel } from '@/database/models/posts_in_thread';
import type { PreferenceModel } from '@/database/models/preference';
import type { UserModel } from '@/database/models/user';
import type { Query } from '@/database/objects/query';
import { prepareDeletePost, prepareDeletePosts } from '@/database/operator/post_deletion';
import { ids, newPost, newRecord, openTestOperator, save } from '@/database/testing/test_database';
import {
  countUsersFromMentions,
  getIsPostPriorityEnabled,
  getLastPostInThread,
  getPostById,
  getRecentPostsInChannel,
  getRecentPostsInThread,
  observeIsPostPriorityEnabled,
  observePersistentNotificationsEnabled,
  observePostSaved,
  queryPostReplies,
  queryPostsBetween,
  queryPostsById,
  queryPostsInThread,
} from './post';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

const configure = (values: Record<string, string>) => {
  const configs = Object.entries(values).map(([id, value]) => ({ id, value }));
  return operator.handleConfigs({ configs, prepareRecordsOnly: false });
};

describe('posts', () => {
  // Runs after the outer setup, which has to open the database first. Channel c1 has two stretches
  // with a gap between them, and root, at 10, lies in the older one. Its thread has the reply r20
  // and the deleted reply r40, while p30 stands alone. The stretch "orphan" belongs to a thread
  // whose first post isn't stored.
  beforeEach(() =>
    save(
      database,
      newPost(database, 'root', { createAt: 10, userId: 'u1' }),
      newPost(database, 'r20', { createAt: 20, userId: 'u2', rootId: 'root' }),
      newPost(database, 'p30', { createAt: 30, userId: 'u2' }),
      newPost(database, 'r40', { createAt: 40, userId: 'u1', rootId: 'root', deleteAt: 41 }),
      newPost(database, 'other', { createAt: 35, channelId: 'c2' }),
      newRecord<PostsInChannelModel>(database, 'PostsInChannel', {
        id: 'old',
        channelId: 'c1',
        earliest: 5,
        latest: 15,
      }),
      newRecord<PostsInChannelModel>(database, 'PostsInChannel', {
        id: 'new',
        channelId: 'c1',
        earliest: 20,
        latest: 40,
      }),
      newRecord<PostsInThreadModel>(database, 'PostsInThread', {
        id: 'stretch',
        rootId: 'root',
        earliest: 20,
        latest: 40,
      }),
      newRecord<PostsInThreadModel>(database, 'PostsInThread', {
        id: 'orphan',
        rootId: 'gone',
        earliest: 20,
        latest: 40,
      }),
    ),
  );

  // Each row holds a function because the table is built before the setup has run, when there is
  // no database to query yet. Both ends of the time span count: from 10 to 35 finds root at 10 and
  // other at 35.
  test.each<[string, (...args: [Server['database']]) => Query<PostModel>, string]>([
    [
      'of a time, of all channels',
      (db) => queryPostsBetween(db, 10, { latest: 35, sort: 'asc', userId: '', channelId: '' }),
      'root r20 p30 other',
    ],
    [
      'of a user',
      (db) => queryPostsBetween(db, 0, { latest: 99, sort: 'desc', userId: 'u2', channelId: 'c1' }),
      'p30 r20',
    ],
    [
      'that answer none',
      (db) => queryPostsBetween(db, 0, { latest: 99, sort: 'asc', userId: '', channelId: 'c1', rootId: '' }),
      'root p30',
    ],
    ['that answer one', (db) => queryPostReplies(db, 'root'), 'r20'],
    ['that answer one or did', (db) => queryPostReplies(db, 'root', { excludeDeleted: false }), 'r20 r40'],
    ['with their ids', (db) => queryPostsById(db, ['root', 'r40', 'unknown'], 'desc'), 'r40 root'],
  ])('%s', async (_name, query, expected) => {
    expect(ids(await query(database).fetch())).toBe(expected);
  });

  test('of a channel that answer none are found by the channel, not among those of all channels', async () => {
    // The spy lets calls through and records them, so the SQL that really ran can be explained
    // below.
    const call = vi.spyOn(database, 'call');
    await queryPostsBetween(database, 0, { latest: 99, sort: 'desc', channelId: 'c1', rootId: '' }).fetchValues('id');
    const [, sql, args] = call.mock.calls.at(-1) as unknown as [string, string, SqlValue[]];
    const plan = await database.select<{ detail: string }>(`explain query plan ${sql}`, args);
    // The plan must be a single step that uses Post_newest. A separate step for sorting would make
    // the list longer and fail the test.
    expect(plan.map(({ detail }) => detail)).toEqual([expect.stringContaining('Post_newest')]);
  });

  test('of the newest stretch are the recent ones', async () => {
    // The newest stretch runs from 20 to 40, so root at 10 stays out although it is stored, and
    // r40 shows only when deleted posts are asked for.
    expect(ids(await getRecentPostsInChannel(database, 'c1'))).toBe('p30 r20');
    expect(ids(await getRecentPostsInChannel(database, 'c1', { includeDeleted: true }))).toBe('r40 p30 r20');
    // The channel c2 has a post but no stretch, and without a stretch nothing counts as recent.
    expect(await getRecentPostsInChannel(database, 'c2')).toEqual([]);
    expect(ids(await getRecentPostsInThread(database, 'root'))).toBe('r20 root');
    expect((await getLastPostInThread(database, 'root'))?.id).toBe('r40');
    // A stretch is stored for "gone", but both functions give up when the first post of the thread
    // is missing.
    expect([await getRecentPostsInThread(database, 'gone'), await getLastPostInThread(database, 'gone')]).toEqual([
      [],
      undefined,
    ]);

    // An id equal to the pending id marks a post that the server doesn't have. The new stretch
    // reaches to 50 and so takes it in, yet getLastPostInThread must pass over it and still answer
    // r40.
    const unsent = { createAt: 50, rootId: 'root', pendingPostId: 'me:50' };
    const stretch = { rootId: 'root', earliest: 20, latest: 50 };
    await save(
      database,
      newPost(database, 'me:50', unsent),
      newRecord(database, 'PostsInThread', { id: 'later', ...stretch }),
    );
    expect((await getLastPostInThread(database, 'root'))?.id).toBe('r40');
  });

  test('that are missing leave the stretch of their thread to those who ask for it', async () => {
    expect(ids(await queryPostsInThread(database, 'root').fetch())).toBe('stretch');
    // By default the query also demands a first post that isn't deleted, and "gone" has no post at
    // all. With includeDeleted that condition is dropped, and the stretch is found.
    expect(ids(await queryPostsInThread(database, 'gone').fetch())).toBe('');
    expect(ids(await queryPostsInThread(database, 'gone', { sorted: true, includeDeleted: true }).fetch())).toBe(
      'orphan',
    );
  });

  test('take with them what hangs off them, but for what somebody is writing', async () => {
    await operator.handleThreads({
      threads: [{ id: 'root', reply_count: 1, participants: [{ id: 'u1' }] }],
      teamId: 't1',
      prepareRecordsOnly: false,
    });
    // This draft answers root, yet no Draft appears among the tables expected below: deleting a
    // post must not take away unsent text.
    await operator.handleDraft({ drafts: [{ channel_id: 'c1', root_id: 'root' }], prepareRecordsOnly: false });
    const [root, reply] = await Promise.all(['root', 'r20'].map((id) => getPostById(database, id)));
    const tablesOf = async (post?: PostModel) =>
      post && (await prepareDeletePosts(database, [post])).map(({ table }) => table);
    expect(await tablesOf(reply)).toEqual(['Post']);
    expect(await tablesOf(root)).toEqual(['Post', 'PostsInThread', 'ThreadParticipant', 'ThreadsInTeam', 'Thread']);
    const unsent = newPost(database, 'me:50', { pendingPostId: 'me:50' });
    await save(database, unsent);
    // For an unsent post, prepareDeletePosts returns nothing, while prepareDeletePost returns the
    // post itself. The two can't stand in for each other.
    expect([await tablesOf(unsent), await prepareDeletePost(unsent)]).toEqual([[], [unsent]]);
  });
});

test('a post is saved by a preference that says "true"', async () => {
  const preference = (name: string, value: string) =>
    newRecord<PreferenceModel>(database, 'Preference', { id: name, category: 'flagged_post', name, value });
  await save(database, preference('p1', 'true'), preference('p2', 'false'));
  // No preference is stored for p3, which counts as not saved, just like the value "false" of p2.
  const saved = ['p1', 'p2', 'p3'].map((id) => firstValueFrom(observePostSaved(database, id)));
  expect(await Promise.all(saved)).toEqual([true, false, false]);
});

// The setting for guests only adds to the general one: a guest needs both, and the one for guests
// alone allows nothing.
test.each([
  [false, { AllowPersistentNotifications: 'true' }, true],
  [true, { AllowPersistentNotifications: 'true' }, false],
  [true, { AllowPersistentNotifications: 'true', AllowPersistentNotificationsForGuests: 'true' }, true],
  [true, { AllowPersistentNotificationsForGuests: 'true' }, false],
])('a guest: %j, with %j: persistent notifications %j', async (isGuest, config, expected) => {
  await configure(config);
  await save(database, newRecord<UserModel>(database, 'User', { id: 'u1', isGuest }));
  // The guest flag is read from the current user, so the user's record and this id must both be
  // stored.
  await operator.handleSystem({ systems: [{ id: 'currentUserId', value: 'u1' }], prepareRecordsOnly: false });
  expect(await firstValueFrom(observePersistentNotificationsEnabled(database))).toBe(expected);
});

test('mentions reach users and the members of groups', async () => {
  await save(
    database,
    newRecord<UserModel>(database, 'User', { id: 'u1', username: 'ann' }),
    newRecord<GroupModel>(database, 'Group', { id: 'g1', name: 'devs', memberCount: 7 }),
  );
  const counts = [['ann', 'devs', 'nobody'], ['nobody'], []].map((names) => countUsersFromMentions(database, names));
  // One user plus the 7 from the group's memberCount makes 8. No membership rows are stored here,
  // so the count comes from the group's own field. Unknown names add 0, and so does an empty list.
  expect(await Promise.all(counts)).toEqual([8, 0, 0]);
});

test('priorities need the word "true"', async () => {
  // The comparison is exact, so capitals count as off, both for the live value and for the one
  // read once.
  await configure({ PostPriority: 'TRUE' });
  expect(await firstValueFrom(observeIsPostPriorityEnabled(database))).toBe(false);
  expect(await getIsPostPriorityEnabled(database)).toBe(false);
  await configure({ PostPriority: 'true' });
  expect(await firstValueFrom(observeIsPostPriorityEnabled(database))).toBe(true);
  expect(await getIsPostPriorityEnabled(database)).toBe(true);
});
