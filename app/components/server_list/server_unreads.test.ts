/*
 * Tests the unread totals across servers against test databases, and the heights of the server
 * sheet. Three databases are registered with the manager before each test, and records are stored
 * through their operators. The watcher under test reports to a spy, whose last call is compared
 * after `settle`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DatabaseManagerSingleton as manager } from '@/database/manager/database_manager';
import type { ServersModel } from '@/database/models/server';
import { newChannel, newPost, openTestOperator, save, settle } from '@/database/testing/test_database';
import { apiChannel, apiMember } from '@/database/testing/test_records';
import { AUDIBLE, watchServers } from './server_unreads';
import { snapPointsFor } from './snap_points';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
/**
 * Fills in just the two fields that the watcher reads; the cast covers the rest. The default of 1
 * makes the server count as signed in.
 */
const server = (url: string, lastActiveAt = 1) => ({ url, lastActiveAt }) as ServersModel;

/** Stores channels that have one new message each. */
async function store({ operator }: Server, ...unread: { mentions: number; isMuted?: boolean }[]) {
  // The ids start at `c0` on each server. They don't clash, because each server has a database of
  // its own.
  const channels = unread.map((_, index) => apiChannel(`c${index}`, { total_msg_count: 1 }));
  const myChannels = unread.map(({ mentions, isMuted }, index) =>
    apiMember(`c${index}`, { mention_count: mentions, notify_props: { mark_unread: isMuted ? 'mention' : 'all' } }),
  );
  const common = { prepareRecordsOnly: false };
  await operator.handleChannel({ channels, ...common });
  await operator.handleMyChannelSettings({ settings: myChannels, ...common });
  await operator.handleMyChannel({ channels, myChannels, isCRTEnabled: false, ...common });
  await settle();
}

beforeEach(async () => {
  for (const url of ['current', 'a', 'b']) manager.serverDatabases[url] = await openTestOperator();
});
// The databases are closed while the manager still lists them; emptying the list first would leave
// nothing to loop over.
afterEach(async () => {
  for (const { database } of Object.values(manager.serverDatabases)) await database.close();
  manager.serverDatabases = {};
});

test('what is unread on the other signed-in servers adds up, muted channels aside', async () => {
  const { current, a, b } = manager.serverDatabases as Record<string, Server>;
  if (!current || !a || !b) throw new Error('A server is missing');
  const hear = vi.fn();
  const others = watchServers(hear, AUDIBLE, { except: 'current' });
  // The last server has no entry in `serverDatabases`. The watcher has to cope with that, and the
  // server adds nothing to the totals.
  others.update([server('current'), server('a'), server('b'), server('without database')]);
  await store(current, { mentions: 7 });
  // The 5 mentions are in a muted channel and the 7 on `current` are excepted, so 3 remain.
  await store(a, { mentions: 3 }, { mentions: 5, isMuted: true });
  expect(hear).toHaveBeenLastCalledWith({ mentions: 3, isUnread: true });
  await store(b, { mentions: 120 });
  expect(hear).toHaveBeenLastCalledWith({ mentions: 123, isUnread: true });

  // A `lastActiveAt` of 0 means signed out, so the 3 from `a` go away: 123 - 3 = 120.
  others.update([server('current'), server('a', 0), server('b')]);
  expect(hear).toHaveBeenLastCalledWith({ mentions: 120, isUnread: true });
  others.update([server('current')]);
  expect(hear).toHaveBeenLastCalledWith({ mentions: 0, isUnread: false });

  // Server `a` is watched again first, so the silence afterwards shows that `end` stopped a
  // running subscription. The spy is cleared because `update` itself reports a total.
  others.update([server('a')]);
  others.end();
  hear.mockClear();
  await store(a, { mentions: 4 });
  expect(hear).not.toHaveBeenCalled();
});

test('an unsent message on another server counts as something unread', async () => {
  const { database, operator } = manager.serverDatabases.a as Server;
  await operator.handleSystem({ systems: [{ id: 'currentUserId', value: 'me' }], prepareRecordsOnly: false });
  const hear = vi.fn();
  const others = watchServers(hear, AUDIBLE);
  others.update([server('a')]);
  await save(database, newChannel(database, 'c1', { teamId: 't1' }));
  await settle();
  // The channel by itself isn't unread, so the change checked below comes from the failed post.
  expect(hear).toHaveBeenLastCalledWith({ mentions: 0, isUnread: false });
  await save(database, newPost(database, 'me:1', { channelId: 'c1', pendingPostId: 'me:1', props: { failed: true } }));
  await settle();
  expect(hear).toHaveBeenLastCalledWith({ mentions: 0, isUnread: true });
  others.end();
});

// At a window height of 800 the limit is 60%, which is 480. Three servers with one signed in need
// 450 and fit below it. Six signed-in servers reach the limit, so the sheet rests at 480 and gets
// a further stop at 80%.
test.each([
  [3, 1, [1, 450]],
  [6, 6, [1, 480, '80%']],
])('the sheet for %i servers, %i of them signed in, rests at %j', (count, signedIn, snapPoints) => {
  const servers = Array.from({ length: count }, (_, index) => ({ lastActiveAt: Number(index < signedIn) }));
  expect(snapPointsFor(servers, 800)).toEqual(snapPoints);
});
