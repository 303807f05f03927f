/*
 * Checks that the threads stored on Bob's device follow what the server knows, whichever device a
 * change was made on. Before each test Bob posts a message and Ann replies, so a followed thread
 * with one unread reply is stored. Most tests then change the thread through the server's API,
 * wait with `hear` for the event and compare the stored row with the server's answer. Others call
 * the handlers directly or delay an answer, to produce an order of events that rarely happens by
 * itself.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fetchPostThread } from '@/actions/remote/post';
import { updateThreadFollowing } from '@/actions/remote/thread_following';
import { openTestChannels } from '@/actions/testing/test_channels';
import { WebsocketEvents } from '@/constants/websocket_events';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiPost } from '@/types/post';
import type { ApiThread } from '@/types/thread';
import * as thread from './thread';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { THREAD_FOLLOW_CHANGED, THREAD_READ_CHANGED, THREAD_UPDATED } = WebsocketEvents;
const { server, getStore, getAnn, getBoats, getBob, collapseThreads, fault, hear, read, requests } = openTestChannels();

let root: ApiPost;
let path: string;
beforeEach(async () => {
  // Comes before the posts, so that the reply is already handled with collapsed threads on.
  await collapseThreads(true);
  root = await getBob().post(getBoats().id, 'Who has the key?');
  path = `/users/me/teams/${getBoats().team_id}/threads`;
  await reply();
  // The tests read the stored thread straight away, so its event has to be handled first.
  await hear(THREAD_UPDATED);
});

/**
 * Ann writes the replies because Bob's own wouldn't be unread for him.
 */
const reply = () => getAnn().post(getBoats().id, 'I do', { root_id: root.id });
/**
 * Undefined if the thread isn't stored, which is why the tests read it with `?? {}` or `?.`.
 */
const stored = async () => (await getStore().database.select('select * from Thread where id = ?', [root.id]))[0];
/** The stored thread equals the server's. */
async function expectTruth(unread: number) {
  const said = await getBob().ask<ApiThread>('GET', `${path}/${root.id}`);
  const { is_following, last_viewed_at, reply_count, unread_replies } = said;
  // SQLite has no booleans, so the server's true is compared as 1 and false as 0.
  expect(await stored()).toMatchObject({
    is_following: Number(is_following),
    last_viewed_at,
    reply_count,
    unread_replies,
  });
  // Comparing with the server alone would pass if both had an unexpected count, so the test also
  // says which number it expects.
  expect(unread_replies).toBe(unread);
}

test('a thread is read and unread as on another device', async () => {
  await expectTruth(1);
  // Two replies are unread now, and reading up to the present moment must clear both.
  await reply();
  await getBob().ask('PUT', `${path}/${root.id}/read/${Date.now()}`);
  await hear(THREAD_READ_CHANGED);
  await expectTruth(0);
  const { viewed_at, last_viewed_at } = (await stored()) ?? {};
  // Reading elsewhere moves both times to the same moment.
  expect(viewed_at).toBe(last_viewed_at);

  // Makes this the thread that is open here. While it is open, marking it as unread must leave
  // `viewed_at` alone, as checked below.
  EphemeralStoreSingleton.setCurrentThreadId(root.id);
  // Unread from the first post on, so both replies count again: 2.
  await getBob().ask('POST', `${path}/${root.id}/set_unread/${root.id}`);
  await hear(THREAD_READ_CHANGED);
  await expectTruth(2);
  expect((await stored())?.viewed_at).toBe(viewed_at);

  // The path names no thread, so this covers all threads of the team, including this one.
  await getBob().fetch('PUT', `${path}/read`);
  await hear(THREAD_READ_CHANGED);
  expect((await stored())?.unread_replies).toBe(0);
});

// Bob is out of the channel when he marks everything as read, so the server leaves this thread
// unread, and his device must end up agreeing.
test('“all read” doesn’t hold for a channel that the user came back to afterwards', async () => {
  const members = `/channels/${getBoats().id}/members`;
  await getBob().fetch('DELETE', `${members}/${getBob().id}`);
  await getBob().fetch('PUT', `${path}/read`);
  await getBob().ask('POST', members, { user_id: getBob().id });
  // The channel is still stored here, as if an answer had told of the return before the events arrive.
  const broadcast = { team_id: getBoats().team_id };
  // Called directly and without a thread id, which is how “all read” for a team arrives. Taken
  // literally, it would set the unread replies to 0.
  await thread.handleThreadReadChangedEvent(server.url, { event: '', broadcast, seq: 1, data: {} });
  // Polled, because the right count comes from a later request that the handler doesn't wait for.
  await vi.waitFor(() => expectTruth(1), { timeout: 10_000 });
});

test('a thread that is followed on another device stands in the team’s list', async () => {
  await getBob().fetch('DELETE', `${path}/${root.id}/following`);
  await hear(THREAD_FOLLOW_CHANGED);
  expect((await stored())?.is_following).toBe(0);
  // Emptied so that only the event about following can put the thread back in the list. A row left
  // from the setup would make the last check pass anyway.
  await getStore().database.write(
    () => getStore().database.execute([{ sql: 'delete from ThreadsInTeam', args: [] }], ['ThreadsInTeam']),
    'test',
  );
  await getBob().fetch('PUT', `${path}/${root.id}/following`);
  await hear(THREAD_FOLLOW_CHANGED);
  await expectTruth(1);
  expect(await read('select thread_id, team_id from ThreadsInTeam')).toEqual([`${root.id} ${getBoats().team_id}`]);
});

/**
 * Returns once the event has been handled here.
 */
const leaveElsewhere = async () => {
  await getBob().fetch('DELETE', `${path}/${root.id}/following`);
  await hear(THREAD_FOLLOW_CHANGED);
};
/**
 * Waits until the server knows, but not for the event, so the late page may arrive before it.
 */
const leaveHere = async () => {
  await updateThreadFollowing(server.url, root.id, { following: false });
  const isFollowing = async () => (await getBob().ask<ApiThread>('GET', `${path}/${root.id}`)).is_following;
  await expect.poll(isFollowing).toBe(false);
};

test.each([
  ['on another device', leaveElsewhere],
  ['here, before the event comes', leaveHere],
])('a page of posts that comes late doesn’t undo who has left a thread %s', async (_where, leave) => {
  // Holds the page back for half a second, so that leaving is over before the page arrives.
  await fault('GET', `${root.id}/thread`, { delay: 500 });
  const page = fetchPostThread(server.url, root.id);
  // The request must be on its way before Bob leaves; otherwise it would be an ordinary fetch
  // afterwards.
  await expect.poll(async () => JSON.stringify(await requests())).toContain(`${root.id}/thread`);
  await leave();
  // Only when the page has been stored can the check show that it didn't set the thread to
  // followed again.
  await page;
  expect((await stored())?.is_following).toBe(0);
});

test('what the server tells of an unknown thread changes nothing', async () => {
  // One message with the fields of both events, so that the two handlers can share it.
  const message = { event: '', broadcast: {}, seq: 1, data: { thread_id: 'unknown', state: true, reply_count: 1 } };
  const count = () => read('select count(*) from Thread');
  const before = await count();
  await thread.handleThreadFollowChangedEvent(server.url, message);
  await thread.handleThreadReadChangedEvent(server.url, message);
  // The lone brace isn't valid JSON: the event has to be passed over without throwing.
  await thread.storeFollowedThreads(server.url, getStore(), [{ ...message, data: { thread: '{' } }]);
  expect(await count()).toEqual(before);
});
