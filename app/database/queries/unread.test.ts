/*
 * These tests cover the unread subscriptions and the mention total of one server, which the code
 * under test finds by its URL in the database manager. Each test starts from the same stored
 * channels, teams and threads, then changes rows or configs and looks at what the callbacks
 * received. Threads count for nothing until `collapseThreads` has stored its configs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DatabaseManagerSingleton as manager } from '@/database/manager/database_manager';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { MyChannelSettingsModel } from '@/database/models/my_channel_settings';
import type { MyTeamModel } from '@/database/models/my_team';
import type { ThreadModel } from '@/database/models/thread';
import type { ThreadInTeamModel } from '@/database/models/thread_in_team';
import { newChannel, newPost, newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import {
  getTotalMentionsForServer,
  type ServerUnreadAndMentions,
  subscribeMentionsByServer,
  subscribeServerUnreadAndMentions,
  subscribeUnreadAndMentionsByServer,
} from './unread';

vi.mock('@/utils/log');

const url = 'https://a.example';

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];

/**
 * Stores two channels of a team and a direct message, and a followed thread in one of the channels and in the direct
 * message. Mentions: 1 + 2 + 4 in channels, 8 + 16 in threads.
 */
beforeEach(async () => {
  const server = await openTestOperator();
  ({ database, operator } = server);
  // The functions under test take a URL and look the database up here; without this entry they
  // would return undefined or 0.
  manager.serverDatabases = { [url]: server };
  const member = (id: string, mentionsCount: number) =>
    newRecord<MyChannelModel>(database, 'MyChannel', { id, mentionsCount });
  // The id must be that of a stored post, because the thread queries find the channel through it.
  const thread = (id: string, unreadMentions: number) =>
    newRecord<ThreadModel>(database, 'Thread', {
      id,
      isFollowing: true,
      replyCount: 1,
      unreadReplies: 1,
      unreadMentions,
    });
  // The mention counts are powers of two, so each sum shows exactly which rows went into it. The
  // second team has no channels: it is there to show that the thread of the direct message is
  // counted once and not once per team.
  await save(
    database,
    newRecord<MyTeamModel>(database, 'MyTeam', { id: 't1' }),
    newRecord<MyTeamModel>(database, 'MyTeam', { id: 't2' }),
    newChannel(database, 'c1', { teamId: 't1', type: 'O' }),
    newChannel(database, 'c2', { teamId: 't1', type: 'O' }),
    newChannel(database, 'd1', { type: 'D' }),
    member('c1', 1),
    member('c2', 2),
    member('d1', 4),
    newPost(database, 'p1', { channelId: 'c1' }),
    newPost(database, 'p2', { channelId: 'd1' }),
    thread('p1', 8),
    thread('p2', 16),
    newRecord<ThreadInTeamModel>(database, 'ThreadsInTeam', { id: 'p1-t1', threadId: 'p1', teamId: 't1' }),
  );
});
afterEach(() => manager.reset());

const collapseThreads = () =>
  operator.handleConfigs({
    configs: [
      { id: 'CollapsedThreads', value: 'always_on' },
      { id: 'Version', value: '9.11.0' },
    ],
    prepareRecordsOnly: false,
  });

/**
 * Saves the change and lets the subscriptions react, so a caller can check right after it what was
 * emitted.
 */
async function change(id: string, values: Partial<MyChannelModel>) {
  const myChannel = await database.get<MyChannelModel>('MyChannel').find(id);
  await save(
    database,
    myChannel.prepareUpdate((row) => Object.assign(row, values)),
  );
  await settle();
}

test('a badge hears of what it counts, and of nothing else', async () => {
  const states: unknown[] = [];
  // Reduces a state to the parts under test. The channels are sorted because their query sets no
  // order.
  const note = ({ myChannels, settings, threadUnreads, threadMentionCount }: ServerUnreadAndMentions) =>
    states.push([
      myChannels
        .map(({ id, mentionsCount }) => `${id}:${mentionsCount}`)
        .sort()
        .join(' '),
      settings.c1?.mark_unread,
      threadUnreads,
      threadMentionCount,
    ]);
  const subscription = subscribeServerUnreadAndMentions(url, note);
  await settle();
  // `splice(0)` empties the list as it reads it, so each check sees only what was emitted since
  // the one before.
  expect(states.splice(0)).toEqual([['c1:1 c2:2 d1:4', undefined, false, 0]]);

  // The channel query watches only `is_unread` and `mentions_count`, so a new `lastViewedAt` must
  // not emit.
  await change('c1', { lastViewedAt: 5 });
  expect(states).toEqual([]);
  await change('c1', { mentionsCount: 3 });
  expect(states.splice(0)).toEqual([['c1:3 c2:2 d1:4', undefined, false, 0]]);
  const muted = { notifyProps: { mark_unread: 'mention' } } as Partial<MyChannelSettingsModel>;
  await save(database, newRecord<MyChannelSettingsModel>(database, 'MyChannelSettings', { id: 'c1', ...muted }));
  await settle();
  expect(states.splice(0)).toEqual([['c1:3 c2:2 d1:4', 'mention', false, 0]]);
  // Only the Channel row changes here, not the MyChannel row. The badge must still hear of it, as
  // the query requires a channel with `delete_at` 0.
  const archived = await database.get('Channel').find('c2');
  await save(
    database,
    archived.prepareUpdate((row) => Object.assign(row, { deleteAt: 1 })),
  );
  await settle();
  expect(states.splice(0)).toEqual([['c1:3 d1:4', 'mention', false, 0]]);
  await collapseThreads();
  await settle();
  // Just the last state is compared, so steps in between are allowed while the configs take
  // effect. 24 is 8 + 16, from the threads in `c1` and in the direct message.
  expect(states.at(-1)).toEqual(['c1:3 d1:4', 'mention', true, 24]);
  subscription?.unsubscribe();
});

test('mentions alone are told without the unread channels', async () => {
  await collapseThreads();
  const told = vi.fn();
  const subscription = subscribeMentionsByServer(url, (serverUrl, { myChannels, threadMentionCount }) =>
    told(serverUrl, myChannels.length, threadMentionCount),
  );
  await settle();
  // This subscription watches `mentions_count` alone, so the callback has still been called only
  // once, with all three channels.
  await change('c1', { isUnread: true });
  expect(told.mock.calls).toEqual([[url, 3, 24]]);
  subscription?.unsubscribe();
});

test('the total has the mentions in threads too while replies are collapsed and there is a team', async () => {
  // 1 + 2 + 4 from the channels; threads add nothing yet.
  expect(await getTotalMentionsForServer(url)).toBe(7);
  await collapseThreads();
  // 7 from the channels plus 24 from the threads. Only the first team's query includes direct
  // messages, so their 16 is added once; counting it for both teams would give 47.
  expect(await getTotalMentionsForServer(url)).toBe(31);
  const teams = await database.get('MyTeam').query().fetch();
  // Thread mentions are summed team by team, so without teams there is nothing to sum and the
  // total falls back to 7.
  await save(database, ...teams.map((team) => team.prepareDestroyPermanently()));
  expect(await getTotalMentionsForServer(url)).toBe(7);
});

test('a server without a database has none', async () => {
  const callback = vi.fn();
  const subscribe = [subscribeServerUnreadAndMentions, subscribeUnreadAndMentionsByServer, subscribeMentionsByServer];
  // All three return undefined instead of a subscription, which is why callers unsubscribe with
  // `?.`.
  expect(subscribe.map((open) => open('https://unknown.example', callback))).toEqual([undefined, undefined, undefined]);
  expect(callback).not.toHaveBeenCalled();
  expect(await getTotalMentionsForServer('https://unknown.example')).toBe(0);
});
