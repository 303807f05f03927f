/*
 * These tests run the thread queries against a database that is opened anew for each test. The
 * first group saves threads, posts and channels directly and checks which threads each query lets
 * through. The second group passes received posts to `prepareThreadsFromReceivedPosts`, writes the
 * records with `batchRecords` and reads the Thread table back. Subscriptions are checked after
 * `settle`, by the list of values that they emitted.
 */
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { ThreadModel } from '@/database/models/thread';
import type { ThreadInTeamModel } from '@/database/models/thread_in_team';
import { prepareThreadsFromReceivedPosts } from '@/database/operator/thread_preparation';
import { ids, newChannel, newPost, newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import type { ApiPost } from '@/types/post';
import {
  getThreadById,
  observeTeamIdByThreadId,
  observeUnreadsAndMentionsInTeam,
  queryThreadParticipants,
  queryThreads,
  queryThreadsInTeam,
  type ThreadUnreads,
} from './thread';

// Vitest hoists this call above the imports, so the modules under test load the mocked log.
vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

/**
 * Followed and with one reply by default, so a thread passes those two filters of `queryThreads`
 * unless a test overrides them.
 */
const newThread = (id: string, values: Partial<ThreadModel> = {}) =>
  newRecord<ThreadModel>(database, 'Thread', { id, isFollowing: true, replyCount: 1, ...values });

describe('of the stored threads', () => {
  // Each thread shares its id with a post, since the queries reach the channel through that post.
  // `in-nowhere` has no post and so no channel. `unreadMentions` are powers of ten (1, 10, 100,
  // 1000, 10000), so the digits of a sum tell which threads were counted. Only `in-c1`, `read` and
  // `left` get a ThreadsInTeam row.
  beforeEach(() =>
    save(
      database,
      newChannel(database, 'c1', { teamId: 'team1' }),
      newChannel(database, 'c2', { teamId: 'team2' }),
      newChannel(database, 'dm', { type: 'D' }),
      newChannel(database, 'archived', { teamId: 'team1', deleteAt: 5 }),
      ...['c1', 'c2', 'dm', 'archived'].map((channelId) => newPost(database, `in-${channelId}`, { channelId })),
      ...['c1', 'c2', 'dm', 'archived', 'nowhere'].map((channel, i) =>
        newThread(`in-${channel}`, { unreadReplies: 1, unreadMentions: 10 ** i, lastReplyAt: i }),
      ),
      ...['read', 'left'].map((id) => newPost(database, id, { channelId: 'c1' })),
      newThread('read', { lastReplyAt: 7 }),
      newThread('left', { isFollowing: false, unreadReplies: 1 }),
      ...['in-c1', 'read', 'left'].map((threadId) =>
        newRecord<ThreadInTeamModel>(database, 'ThreadsInTeam', { id: threadId, threadId, teamId: 'team1' }),
      ),
    ),
  );

  // `left` is missing from all rows because it isn't followed, `in-archived` because its channel
  // has a `deleteAt`, and `in-nowhere` because it has no post. Without a team and without direct
  // messages, the query asks for any team id but "", which drops `in-dm` and keeps both teams.
  test.each<[string | undefined, boolean, boolean, string]>([
    ['team1', false, true, 'in-c1 in-dm read'],
    ['team1', true, true, 'in-c1 in-dm'],
    ['team1', true, false, 'in-c1'],
    [undefined, true, false, 'in-c1 in-c2'],
    [undefined, true, true, 'in-c1 in-c2 in-dm'],
  ])('team %j, only unread %j, with direct messages %j: %s', async (teamId, unread, direct, expected) => {
    // `queryThreads` sets no order, so the ids are sorted before they are compared.
    expect(
      (await queryThreads(database, { teamId, onlyUnread: unread, includeDmGm: direct }).fetchIds())
        .toSorted()
        .join(' '),
    ).toBe(expected);
  });

  // A direct message gives "" and a thread without its post gives undefined, so callers can tell
  // the two apart.
  test.each([
    ['in-c2', 'team2'],
    ['in-dm', ''],
    ['in-nowhere', undefined],
  ])('%s belongs to the team %j', async (id, teamId) =>
    expect(await firstValueFrom(observeTeamIdByThreadId(database, id))).toBe(teamId),
  );

  test('a team’s list has those that the server listed for it, and those of direct messages', async () => {
    const list = queryThreadsInTeam(database, 'team1', {
      onlyUnread: false,
      hasReplies: true,
      isFollowing: true,
      sort: true,
      earliest: 0,
    });
    // `lastReplyAt` is 7, 2 and 0 here, and the latest comes first. `in-dm` needs no ThreadsInTeam
    // row, as its channel has no team. An `earliest` of 0 adds no condition, so `in-c1` with its 0
    // stays.
    expect(ids(await list.fetch())).toBe('read in-dm in-c1');
    // From 5 on, only `read` with its 7 is left; `in-dm` has 2.
    expect(
      await queryThreadsInTeam(database, 'team1', {
        onlyUnread: false,
        hasReplies: true,
        isFollowing: true,
        sort: true,
        earliest: 5,
      }).fetchIds(),
    ).toEqual(['read']);
    // `left` appears here because `isFollowing` isn't set: without that option, unfollowed threads
    // are listed too.
    expect((await queryThreadsInTeam(database, 'team1', { onlyUnread: true }).fetchIds()).toSorted()).toEqual([
      'in-c1',
      'in-dm',
      'left',
    ]);
  });

  test('the unread ones count while replies are collapsed', async () => {
    const seen: ThreadUnreads[] = [];
    // Subscribed before any config is stored, so the first value is the one for threads that
    // aren't collapsed.
    observeUnreadsAndMentionsInTeam(database, { teamId: 'team1' }).subscribe((value) => seen.push(value));
    await settle();
    for (const value of ['always_on', 'disabled']) {
      const configs = Object.entries({ CollapsedThreads: value, Version: '9.11.0' }).map(([id, value]) => ({
        id,
        value,
      }));
      await operator.handleConfigs({ configs, prepareRecordsOnly: false });
      await settle();
    }
    const off = { unreads: false, mentions: 0 };
    // 101 is 1 from `in-c1` plus 100 from `in-dm`, which counts because `includeDmGm` is true by
    // default. The 10 of the other team, the 1000 of the archived channel and the 10000 of the
    // thread without a post stay out.
    expect(seen).toEqual([off, { unreads: true, mentions: 101 }, off]);
  });
});

describe('received posts', () => {
  // With an empty `root_id`, a post is the first of its own thread unless a test makes it a reply.
  const post = (id: string, values: Partial<ApiPost> = {}) =>
    ({ id, create_at: 100, update_at: 100, delete_at: 0, root_id: '', type: '', reply_count: 0, ...values }) as ApiPost;
  // Returns all rows of the Thread table as stored, after the prepared records are written, so a
  // result also contains threads from earlier calls.
  const receive = async (posts: ApiPost[], { updateLastFetchedAt = false }: { updateLastFetchedAt?: boolean } = {}) => {
    await operator.batchRecords(
      await prepareThreadsFromReceivedPosts(operator, posts, { updateLastFetchedAt }),
      'test',
    );
    return database.select('select id, last_reply_at, last_fetched_at from Thread order by id');
  };

  // `call` keeps its own `last_reply_at` of 300, while `p1`, which has none, gets 100 from its own
  // times. A `custom_` type doesn't stop a thread from being stored; a `system_` type does.
  test('begin threads, unless they are system messages or deleted', async () => {
    const call = post('call', { type: 'custom_calls', last_reply_at: 300, participants: [] });
    const others = [post('joined', { type: 'system_join_channel' }), post('deleted', { delete_at: 5 })];
    expect(await receive([post('p1', { participants: [{ id: 'u1' }] }), call, ...others])).toEqual([
      { id: 'call', last_reply_at: 300, last_fetched_at: 100 },
      { id: 'p1', last_reply_at: 100, last_fetched_at: 100 },
    ]);
    expect(await database.select('select thread_id, user_id from ThreadParticipant')).toEqual([
      { thread_id: 'p1', user_id: 'u1' },
    ]);
    // The participants query returns users, so it finds nobody until their rows exist. `u2` is
    // stored as well to show that only participants are returned.
    await save(database, ...['u1', 'u2'].map((id) => newRecord(database, 'User', { id })));
    expect(await queryThreadParticipants(database, 'p1').fetchIds()).toEqual(['u1']);
  });

  test('raise the fetch time of the threads that they answer', async () => {
    const reply = post('r1', { root_id: 'p1', update_at: 400 });
    const fetchedAt = async () => (await getThreadById(database, 'p1'))?.lastFetchedAt;
    // The thread is new in this batch, so it takes the 100 of its own post, although the reply has
    // 400.
    await receive([post('p1'), reply], { updateLastFetchedAt: true });
    expect(await fetchedAt()).toBe(100);
    // Without `updateLastFetchedAt`, a reply to a stored thread leaves its time alone.
    await receive([reply]);
    expect(await fetchedAt()).toBe(100);
    // The greatest `update_at` among the replies counts, not the last one in the list: 400 from
    // `r1` wins over 200 from `r2`.
    await receive([post('p1'), reply, { ...reply, id: 'r2', update_at: 200 }], { updateLastFetchedAt: true });
    expect(await fetchedAt()).toBe(400);
  });
});
