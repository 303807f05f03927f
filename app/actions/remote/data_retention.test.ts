/*
 * Fills a fresh store with posts of chosen ages, runs the cleanup and compares the ids of the
 * posts that are left. The first two tests have no policy stored and cover the default limit with
 * its exceptions. The next ones write policies straight into the store to check which one wins,
 * and the last fetches them page by page from a fake client.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { prepareChannelTimes, storeMyChannelsForTeam } from '@/actions/local/channel';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import type { Client } from '@/client/rest/client';
import { toMilliseconds } from '@/constants/duration';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { apiChannel, apiMember } from '@/database/testing/test_records';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiPost } from '@/types/post';
import { dataRetentionCleanup, fetchDataRetentionPolicy } from './data_retention';

vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

let store: Awaited<ReturnType<typeof openTestStore>>;
/**
 * Makes the operator's handlers write at once. Otherwise the records would still have to go
 * through `batchRecords`, as those of `prepareChannelTimes` do below.
 */
const now = { prepareRecordsOnly: false };

beforeEach(async () => {
  store = await openTestStore();
  // `c1` and `c2` share team `t1`, while `c3` is alone in `t2`. A policy for `t1` thus leaves `c3`
  // to the global one.
  const channels = ['c1', 'c2', 'c3'].map((id) => apiChannel(id, { team_id: id === 'c3' ? 't2' : 't1' }));
  await store.operator.handleChannel({ channels, ...now });
});
// The ephemeral store is shared by the tests, and the posts and thread noted there as on screen
// would shield posts from the next test's cleanup.
afterEach(() => {
  vi.restoreAllMocks();
  EphemeralStoreSingleton.reset();
  DatabaseManagerSingleton.serverDatabases = {};
});

const daysAgo = (days: number) => Date.now() - toMilliseconds({ days });

/** Replaces the channel's posts. `ages` has each post's age in days. */
async function fill(channel_id: string, ages: Record<string, number>, values: Record<string, Partial<ApiPost>> = {}) {
  const posts = Object.entries(ages).map(([id, age]) => {
    const create_at = daysAgo(age);
    const times = { create_at, update_at: create_at, edit_at: 0, delete_at: 0 };
    // These defaults come before `values[id]` in the spread, so a post can override them: `reply`
    // gets `root_id` "root" instead of "".
    const about = { user_id: 'ann', root_id: '', original_id: '', message: id, type: '', pending_post_id: '' };
    return { id, channel_id, ...times, ...about, ...values[id] };
  });
  const order = posts.map(({ id }) => id);
  await store.operator.handlePosts({ actionType: 'RECEIVED_IN_CHANNEL', order, posts, ...now });
}

const remaining = async () => (await store.read('select id from Post order by id')).join(' ');

test('without a policy messages stay for two weeks, and longer where they are listed or wait for an answer', async () => {
  await store.collapseThreads();
  await storeMyChannelsForTeam(serverUrl, [apiChannel('c1'), apiChannel('c2')], {
    memberships: [apiMember('c1'), apiMember('c2')],
  });
  const fetched = await prepareChannelTimes(store.database, 'c2', { lastFetchedAt: daysAgo(20) });
  await store.operator.batchRecords(fetched, 'fetched');
  // `old` and `earlier` are the ones to go. `earlier` shows that a reply isn't kept just because
  // its root is, while `root` outlives its 30 days thanks to the one-day-old `reply`.
  const ages = { old: 30, draft: 30, followed: 30, root: 30, saved: 30, earlier: 20, recent: 13, reply: 1, unsent: 20 };
  const values = { earlier: { root_id: 'root' }, reply: { root_id: 'root' }, unsent: { pending_post_id: 'unsent' } };
  await fill('c1', ages, values);
  await fill('c2', { quiet: 20 });
  const thread = { id: 'followed', reply_count: 1, last_reply_at: daysAgo(20), last_viewed_at: 0, is_following: true };
  await store.operator.handleThreads({ threads: [{ ...thread, participants: [] }], teamId: 't1', ...now });
  await store.operator.handleDraft({ drafts: [{ channel_id: 'c1', root_id: 'draft', message: 'Soon' }], ...now });
  // Both entries hold the same value, and only `c1` has a draft, so only its entry may survive.
  const systems = ['c1', 'without draft'].map((id) => ({ id: `left channel ${id}`, value: 'Pier' }));
  await store.operator.handleSystem({ systems, ...now });
  const saved = { user_id: 'me', category: 'flagged_post', name: 'saved', value: 'true' };
  await store.operator.handlePreferences({ preferences: [saved], ...now });

  expect(await dataRetentionCleanup(serverUrl)).toEqual({});
  expect(await remaining()).toBe('draft followed recent reply root saved unsent');
  expect(await store.read("select id from System where value like '%Pier%'")).toEqual(['left channel c1']);
  // The limit is the start of the day two weeks ago, not the exact hour: at 15:00 it lies 14 days
  // and 15 hours back. The stored range of `c1` then begins at that limit rather than at its
  // oldest remaining post, and `c2`, left without posts, has no range.
  const midnight = new Date(daysAgo(14)).setHours(0, 0, 0, 0);
  expect(await store.read('select channel_id, earliest from PostsInChannel')).toEqual([`c1 ${midnight}`]);
  expect(await store.read("select last_fetched_at from MyChannel where id = 'c2'")).toEqual(['0']);

  // `late` is as old as `quiet` was, yet stays: without a policy, a cleanup right after another
  // doesn't apply the limit again.
  await fill('c2', { late: 20 });
  await dataRetentionCleanup(serverUrl);
  expect(await remaining()).toContain('late');
});

// `found` survives as a single post, but `c3` loses its range in `PostsInChannel`. `c1` and `c2`
// keep theirs, though their posts are just as old.
test('without a policy the open channel stays as it is, and so do that of the open thread and search results', async () => {
  await fill('c1', { open: 30 });
  await fill('c2', { thread: 30 });
  await fill('c3', { found: 30, other: 30 });
  await setCurrentChannelId(store.operator, 'c1');
  EphemeralStoreSingleton.showPosts([{ id: 'found' }]);
  EphemeralStoreSingleton.setCurrentThreadId('thread');
  await dataRetentionCleanup(serverUrl);
  expect(await remaining()).toBe('found open thread');
  expect(await store.read('select channel_id from PostsInChannel order by 1')).toEqual(['c1', 'c2']);
});

/**
 * The global policy has a point in time as its limit, whereas those of teams and channels have a
 * number of days.
 */
const HALF = { message_deletion_enabled: true, message_retention_cutoff: daysAgo(50) };

// In the first row, `c1` keeps 5 days (`a4`), `c2` its team's 30 (`b29`) and `c3` the global 50
// (`c49`). In the second, -1 lifts the limit for `c1` and 0 the one for `c2`. In the third, `c51`
// stays too, as global deletion is off.
test.each([
  ['the channel’s goes before the team’s, and that before all others', 30, 5, HALF, 'a4 b29 c49'],
  ['no number means no limit', 0, -1, HALF, 'a4 a6 a31 b29 b31 c49'],
  ['nothing holds for channels without one', 30, 5, { ...HALF, message_deletion_enabled: false }, 'a4 b29 c49 c51'],
])('of several policies %s', async (_name, teamDays, channelDays, globalPolicy, expected) => {
  const systems = [
    { id: 'dataRetentionPolicies', value: JSON.stringify(globalPolicy) },
    {
      id: 'granularDataRetentionPolicies',
      value: JSON.stringify({
        team: [{ team_id: 't1', post_duration: teamDays }],
        channel: [{ channel_id: 'c1', post_duration: channelDays }],
      }),
    },
  ];
  await store.operator.handleSystem({ systems, ...now });
  const configs = [{ id: 'DataRetentionEnableMessageDeletion', value: 'true' }];
  await store.operator.handleConfigs({ configs, ...now });
  await fill('c1', { a4: 4, a6: 6, a31: 31 });
  await fill('c2', { b29: 29, b31: 31 });
  await fill('c3', { c49: 49, c51: 51 });
  await dataRetentionCleanup(serverUrl);
  // The query sorts ids as text, which puts `a31` before `a4`, while the table lists them by age.
  // Sorting both sides makes the order irrelevant.
  expect((await remaining()).split(' ').sort()).toEqual(expected.split(' ').sort());
});

test('policies are stored whole or not at all, and an empty page is the last one', async () => {
  const page = (policies: object[], total_count: number) => Promise.resolve({ policies, total_count });
  const client = {
    getGlobalDataRetentionPolicy: async () => HALF,
    // Pages 0 and 1 bring one policy each and page 2 is empty, although the total claims 5. The
    // fetch must stop there with two policies instead of asking on for the other three.
    getTeamDataRetentionPolicies: (_id: string, { page: at }: { page: number }) =>
      page(at < 2 ? [{ team_id: `t${at}`, post_duration: 9 }] : [], 5),
    getChannelDataRetentionPolicies: vi.fn(async (): Promise<object> => ({ policies: null, total_count: 0 })),
  };
  vi.spyOn(NetworkManagerSingleton, 'getClient').mockReturnValue(client as unknown as Client);
  const stored = () => store.read("select value from System where id = 'granularDataRetentionPolicies'");
  await fetchDataRetentionPolicy(serverUrl);
  const before = await stored();
  expect(JSON.parse(before[0] ?? '').team).toHaveLength(2);

  // The total of 2 calls for a second page, which fails. The policy for `c1` has arrived by then,
  // so storing page by page would show up as a difference from `before`, where no channel has one.
  const first = { policies: [{ channel_id: 'c1', post_duration: 9 }], total_count: 2 };
  client.getChannelDataRetentionPolicies.mockResolvedValueOnce(first).mockRejectedValueOnce(new Error('lost'));
  expect((await fetchDataRetentionPolicy(serverUrl)).error).toBeInstanceOf(Error);
  expect(await stored()).toEqual(before);
});
