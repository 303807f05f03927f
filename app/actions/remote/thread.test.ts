import { Navigation } from '@platform/navigation/navigation';
import { Alert } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { updateThread } from '@/actions/local/thread';
import { about, noteOwnChange } from '@/actions/order';
import { openTestPosts } from '@/actions/testing/test_posts';
import { handleThreadReadChangedEvent } from '@/actions/websocket/thread';
import { sendWishes } from '@/actions/wish/wish';
import { ClientError } from '@/client/rest/client_error';
import { Screens } from '@/constants';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { goToScreen } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { showThreadFollowingSnackbar } from '@/navigation/snack_bar';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { threadKey, threadsBehind } from '@/state/fetching_thread';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost } from '@/types/post';
import type { ApiThread } from '@/types/thread';
import type { ApiUser } from '@/types/user';
import { deletePost } from './change_post';
import { fetchMyChannel } from './load_channels';
import {
  fetchThread,
  fetchThreads,
  loadEarlierThreads,
  syncTeamThreads,
  syncThreadsOfNewChannel,
  updateTeamThreadsSync,
} from './load_threads';
import { updateThreadFollowing } from './thread_following';
import { markThreadAsRead, markThreadAsUnread, updateTeamThreadsAsRead } from './thread_reading';
import { fetchAndSwitchToThread } from './thread_switch';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/navigation/snack_bar');
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBoats, read, fault, requests, collapseThreads } = openTestPosts();
const client = () => NetworkManagerSingleton.getClient(server.url);

let teamId: string;
let root: ApiPost;
beforeEach(async () => {
  teamId = getBoats().team_id;
  await collapseThreads(true);
  root = await begin('Who has the key?');
});
afterEach(() => {
  NavigationStoreSingleton.reset();
  vi.restoreAllMocks();
});

/** Bob begins a thread on another device, and ann answers. */
async function begin(message: string) {
  const bob = await server.signIn('bob');
  const post = await bob.post(getBoats().id, message);
  await reply(post);
  return post;
}
const reply = ({ id }: ApiPost) => getAnn().post(getBoats().id, 'I do', { root_id: id });
const stored = async ({ id }: ApiPost) =>
  (await getStore().database.select('select * from Thread where id = ?', [id]))[0];
const stretch = async () => (await getStore().database.select('select earliest, latest from TeamThreadsSync'))[0];
const isListed = async ({ id }: ApiPost) =>
  (await read(`select id from ThreadsInTeam where thread_id = '${id}' and team_id = '${teamId}'`)).length === 1;

test('whoever began a thread is fetched, though they never replied in it', async () => {
  const eve = await server.signIn('eve');
  const { id } = await eve.post(getBoats().id, 'Who can help?');
  await (await server.signIn('bob')).post(getBoats().id, 'I can', { root_id: id });
  const known = () => read(`select id from User where id = '${eve.id}'`);
  expect(await known()).toEqual([]);
  await syncTeamThreads(server.url, teamId);
  await expect.poll(known).toHaveLength(1);
});

test('the first sync brings the newest threads, the next one what has changed', async () => {
  expect((await syncTeamThreads(server.url, teamId)).error).toBeUndefined();
  expect(await stored(root)).toMatchObject({ is_following: 1, unread_replies: 1, reply_count: 1 });
  expect(await isListed(root)).toBe(true);
  const first = await stretch();
  expect(first).toEqual({ earliest: expect.any(Number), latest: (await stored(root))?.last_reply_at });

  const { create_at: latest } = await reply(root);
  await requests();
  await syncTeamThreads(server.url, teamId);
  expect(await requests()).toContainEqual(
    expect.stringMatching(new RegExp(`deleted=true.*since=${Number(first?.latest) + 1}`)),
  );
  expect(await stored(root)).toMatchObject({ unread_replies: 2, reply_count: 2 });
  expect(await stretch()).toEqual({ earliest: first?.earliest, latest });
});

test('after a long absence no thread is missing, also if a part of the list came only at the second try', async () => {
  await syncTeamThreads(server.url, teamId);
  const before = await stretch();
  const missed: string[] = [];
  for (let count = 0; count < 70; count++) missed.push((await begin(`Ship ${count}`)).id);
  await (await server.signIn('bob')).fetch('PUT', `/users/me/teams/${teamId}/threads/read`);
  await fault('GET', 'before=\\w', { status: 500, times: 9 });
  await syncTeamThreads(server.url, teamId);
  expect(await stretch()).toEqual(before);
  expect(await read('select id from Thread')).toEqual(expect.arrayContaining(missed.slice(10))); // the page that came
  await server.control('calm');
  await syncTeamThreads(server.url, teamId);
  expect(await read('select id from Thread')).toEqual(expect.arrayContaining(missed));
});

test.each([
  ['the first sync', false, 'unread=true', 0],
  ['the first sync', false, 'unread=false', 0],
  ['a later sync', true, 'unread=true', 2],
  ['a later sync', true, 'unread=false', 2],
])('%s (%s) without an answer to %s', async (_name, isLater, path, expected) => {
  if (isLater) await syncTeamThreads(server.url, teamId);
  await reply(root);
  await fault('GET', path, { status: 500, times: 9 });
  await syncTeamThreads(server.url, teamId);
  expect((await stored(root))?.unread_replies ?? 0).toBe(expected);
});

test.each([
  ['has joined a channel', () => syncThreadsOfNewChannel(server.url, teamId)],
  [
    'has read all of them on another device',
    () => handleThreadReadChangedEvent(server.url, { event: '', broadcast: { team_id: teamId }, seq: 1, data: {} }),
  ],
  ['opens their list', () => syncTeamThreads(server.url, teamId, { isPatient: false })],
])('a busy server is asked again for the threads alone when one %s', async (_, load) => {
  const busy = new ClientError(server.url, { message: 'Later', url: '/', status_code: 429, retry_after: 1 });
  vi.spyOn(client(), 'getThreads').mockRejectedValueOnce(busy);
  const resync = vi.spyOn(WebsocketManagerSingleton, 'resync');
  await load();
  await expect.poll(() => stored(root)).toMatchObject({ unread_replies: 1 });
  expect(resync).not.toHaveBeenCalled();
});

test('threads are read page after page until one isn’t full', async () => {
  const all = Array.from({ length: 120 }, (_, at): ApiThread => ({ id: `t${at}`, reply_count: 1 }));
  const ask = vi.spyOn(client(), 'getThreads').mockImplementation(async (_user, _team, options) => {
    const { before, after, perPage: size } = options ?? {};
    const from = before ? all.findIndex(({ id }) => id === before) + 1 : 0;
    const to = after ? all.findIndex(({ id }) => id === after) : all.length;
    const threads = after ? all.slice(Math.max(0, to - (size ?? 0)), to) : all.slice(from, from + (size ?? 0));
    return { total: 0, total_unread_threads: 0, total_unread_mentions: 0, threads };
  });
  const { threads: down } = await fetchThreads(server.url, teamId, { direction: 'down' });
  expect(down?.map(({ id }) => id)).toEqual(all.map(({ id }) => id));
  expect(down?.[0]?.is_following).toBe(true);
  expect(ask).toHaveBeenCalledTimes(3);

  const { threads: up } = await fetchThreads(server.url, teamId, { after: 't70', perPage: 50 });
  expect(up?.map(({ id }) => id)).toEqual([...all.slice(20, 70), ...all.slice(0, 20)].map(({ id }) => id));
  expect((await fetchThreads(server.url, teamId, { direction: 'down', pages: 1 })).threads).toHaveLength(60);
});

test('earlier threads extend what the device has', async () => {
  const newer = await begin('And the boat?');
  await updateTeamThreadsSync(server.url, { id: teamId, earliest: newer.create_at, latest: newer.create_at });
  const { threads = [] } = await loadEarlierThreads(server.url, teamId, newer.id);
  expect(threads[0]?.id).toBe(root.id);
  expect(await stretch()).toEqual({ earliest: threads.at(-1)?.last_reply_at, latest: newer.create_at });
});

test('reading, leaving and following a thread holds on the server and here', async () => {
  await syncTeamThreads(server.url, teamId);
  const agree = async () => {
    const { is_following, unread_replies } = await client().getThread('me', teamId, { threadId: root.id });
    expect(await stored(root)).toMatchObject({ is_following: Number(is_following), unread_replies });
    return [is_following, unread_replies];
  };
  // The device's clock is slow.
  vi.spyOn(Date, 'now').mockReturnValue(root.create_at - 60_000);
  await markThreadAsRead(server.url, root.id);
  await expect.poll(agree).toEqual([true, 0]);
  vi.mocked(Date.now).mockRestore();

  await fault('POST', 'set_unread', { delay: 300 });
  const marking = markThreadAsUnread(server.url, teamId, { threadId: root.id, postId: root.id });
  await expect.poll(requests).toContainEqual(expect.stringContaining('set_unread'));
  await markThreadAsRead(server.url, root.id, { updateLastViewed: false }); // a new reply, while it is open
  await marking;
  const since = root.create_at - 1;
  expect(await stored(root)).toMatchObject({ last_viewed_at: since, viewed_at: since, unread_replies: 1 });
  await sendWishes(server.url, { afterLoad: true });
  expect(await client().getThread('me', teamId, { threadId: root.id })).not.toMatchObject({ unread_replies: 0 });
  await updateTeamThreadsAsRead(server.url, teamId);
  expect(await agree()).toEqual([true, 0]);

  await updateThreadFollowing(server.url, root.id, { following: false, showSnackBar: true });
  await expect.poll(agree).toEqual([false, 0]);
  vi.mocked(showThreadFollowingSnackbar).mock.lastCall?.[0]();
  await expect.poll(async () => (await stored(root))?.is_following).toBe(1);
  expect(showThreadFollowingSnackbar).toHaveBeenCalledTimes(1);
});

test.each([
  ['the newest threads', () => syncTeamThreads(server.url, teamId, { refresh: true })],
  ['earlier threads', async () => loadEarlierThreads(server.url, teamId, (await begin('And the boat?')).id)],
])('what one does to threads while %s load stays so, though no event tells of it', async (_, load) => {
  const [mistake, news, kept] = [await begin('Never mind'), await begin('High water'), await begin('For later')];
  await client().markThreadAsRead('me', teamId, { threadId: kept.id, timestamp: Date.now() + 1000 });
  await syncTeamThreads(server.url, teamId);
  await fault('GET', 'threads\\?', { delay: 500, times: 2 });
  await requests();
  const loading = load();
  await expect.poll(requests).toContainEqual(expect.stringContaining('/threads?'));
  await updateThreadFollowing(server.url, root.id, { following: false });
  await deletePost(server.url, mistake);
  await markThreadAsRead(server.url, news.id);
  await markThreadAsUnread(server.url, teamId, { threadId: kept.id, postId: kept.id });
  await loading;
  expect((await stored(root))?.is_following).toBe(0);
  expect(await isListed(mistake)).toBe(false);
  expect((await stored(news))?.unread_replies).toBe(0);
  expect((await stored(kept))?.unread_replies).toBe(1);
});

/** How many unread threads the server has besides those that it lists. */
let unlisted: number;
beforeEach(() => {
  unlisted = 0;
});

test.each<[string, number, () => unknown]>([
  ['is read here', 0, () => {}],
  ['stays unread while the list hasn’t come whole', 1, () => fault('GET', 'unread=true', { status: 500, times: 9 })],
  [
    'stays unread if the answer has no list',
    1,
    () => fault('GET', 'unread=true', { body: { status: 'OK' }, times: 9 }),
  ],
  ['stays unread if the answer is empty', 1, () => fault('GET', 'unread=true', { status: 200, times: 9 })],
  [
    'stays unread if it has changed meanwhile',
    1,
    async () => {
      await fault('GET', 'unread=true', { delay: 300 });
      setTimeout(() => noteOwnChange(server.url, about.thread(root.id)), 100);
    },
  ],
  [
    'stays unread if a later question has brought a new reply',
    1,
    async () => {
      await fault('GET', 'unread=true', { delay: 500 });
      setTimeout(() => reply(root).then(() => fetchThread(server.url, teamId, { threadId: root.id })), 100);
    },
  ],
  ['stays unread if the list lacks more than that', 1, () => unlisted++],
  [
    'stays unread while the server doesn’t know that one follows it again',
    1,
    async () => {
      await updateThreadFollowing(server.url, root.id, { following: false });
      await expect
        .poll(async () => (await client().getThread('me', teamId, { threadId: root.id })).is_following)
        .toBe(false);
      await fault('PUT', 'following', { status: 503, times: 9 });
      await updateThreadFollowing(server.url, root.id, { following: true });
    },
  ],
])('a thread that the list of unread ones lacks, though the changes don’t tell why, %s', async (_, unread, prepare) => {
  await syncTeamThreads(server.url, teamId);
  await (await server.signIn('bob')).fetch('PUT', `/users/me/teams/${teamId}/threads/read`);
  const ask = client().getThreads;
  vi.spyOn(client(), 'getThreads').mockImplementation(async (user, team, options) => {
    const answer = await ask(user, team, options);
    const total = unlisted && { total_unread_threads: answer.total_unread_threads + unlisted };
    return { ...answer, ...total, ...(options?.since && { threads: [] }) }; // as if others filled the page
  });
  await prepare();
  await syncTeamThreads(server.url, teamId);
  expect(await stored(root)).toMatchObject({ is_following: 1, unread_replies: unread });
});

test('a thread of a direct message stays unread until a list has included such threads', async () => {
  const { id: bobId } = await getAnn().ask<ApiUser>('GET', '/users/username/bob');
  const direct = await getAnn().ask<ApiChannel>('POST', '/channels/direct', [getAnn().id, bobId]);
  await fetchMyChannel(server.url, direct.id);
  const talk = await getAnn().post(direct.id, 'Psst');
  await (await server.signIn('bob')).post(direct.id, 'Yes?', { root_id: talk.id });
  await getAnn().post(direct.id, 'Low water!', { root_id: talk.id });
  await syncTeamThreads(server.url, teamId);
  await (await server.signIn('bob')).fetch('PUT', `/users/me/teams/${teamId}/threads/read`);
  await syncTeamThreads(server.url, teamId, { excludeDirect: true });
  expect(await stored(talk)).toMatchObject({ unread_replies: 1 });
  await syncTeamThreads(server.url, teamId);
  expect(await stored(talk)).toMatchObject({ unread_replies: 0 });
});

test('replies to the open thread count as read after it couldn’t be marked as unread', async () => {
  await syncTeamThreads(server.url, teamId);
  await fault('POST', 'set_unread', { status: 500 });
  expect((await markThreadAsUnread(server.url, teamId, { threadId: root.id, postId: root.id })).error).toBeDefined();
  await markThreadAsRead(server.url, root.id, { updateLastViewed: false });
  expect((await stored(root))?.unread_replies).toBe(0);
});

test('marking all threads as read while their list loads holds, though no event tells of it', async () => {
  await syncTeamThreads(server.url, teamId);
  await fault('GET', 'threads\\?', { delay: 500, times: 2 });
  await requests();
  const loading = syncTeamThreads(server.url, teamId, { refresh: true });
  await expect.poll(requests).toContainEqual(expect.stringContaining('/threads?'));
  await updateTeamThreadsAsRead(server.url, teamId);
  await loading;
  expect((await stored(root))?.unread_replies).toBe(0);
});

test('all threads are marked as read also by someone who reads one of them meanwhile', async () => {
  const news = await begin('High water');
  await syncTeamThreads(server.url, teamId);
  await fault('PUT', 'threads/read$', { delay: 500 });
  await requests();
  const marking = updateTeamThreadsAsRead(server.url, teamId);
  await expect.poll(requests).toContainEqual(expect.stringContaining('threads/read'));
  await markThreadAsRead(server.url, news.id);
  await marking;
  expect((await stored(root))?.unread_replies).toBe(0);
});

test('a slow answer about one thread doesn’t undo that all have been marked as read since', async () => {
  await syncTeamThreads(server.url, teamId);
  const unread = { ...(await client().getThread('me', teamId, { threadId: root.id })), unread_replies: 1 };
  let answer = () => {};
  vi.spyOn(client(), 'markThreadAsRead').mockReturnValueOnce(new Promise((end) => (answer = () => end(unread))));
  await markThreadAsRead(server.url, root.id);
  await updateTeamThreadsAsRead(server.url, teamId);
  answer();
  await new Promise((resolve) => setTimeout(resolve, 100)); // time for what mustn't happen
  expect((await stored(root))?.unread_replies).toBe(0);
});

test('a thread opens though the device has never seen it', async () => {
  expect(await fetchAndSwitchToThread(server.url, root.id)).toEqual({});
  expect(goToScreen).toHaveBeenCalledWith(Screens.THREAD, '', {
    passProps: { rootId: root.id },
    options: expect.anything(),
  });
});

test('replies that didn’t show at the last look are still new at the next one, also if they have come since', async () => {
  await syncTeamThreads(server.url, teamId);
  const lastLook = async () => Number((await stored(root))?.last_viewed_at);
  const look = (wasBehind: boolean) => {
    threadsBehind.set(threadKey(server.url, root.id), wasBehind);
    return fetchAndSwitchToThread(server.url, root.id);
  };
  await look(true);
  await expect.poll(lastLook).toBeGreaterThan(Number((await stored(root))?.last_reply_at));
  const first = await lastLook();
  await look(false);
  expect(await lastLook()).toBe(first);
  await updateThread(server.url, root.id, { changes: { unread_replies: 0 } });
  await look(true);
  expect(await lastLook()).toBe(first);
  await look(false);
  await expect.poll(lastLook).toBeGreaterThan(first);
});

test.each([
  ['is gone', undefined, /^Message not viewable/],
  ['can’t be fetched', { drop: true, times: 9 }, /^Cannot connect to the server/],
])('who taps a thread that %s is told', async (_, trouble, told) => {
  const alert = vi.spyOn(Alert, 'alert').mockReturnValue();
  vi.mocked(goToScreen).mockClear();
  const isGone = !trouble;
  if (isGone) await (await server.signIn('bob')).ask('DELETE', `/posts/${root.id}`);
  else await fault('GET', `${root.id}/thread`, trouble);
  await fetchAndSwitchToThread(server.url, root.id, { isQuiet: true });
  expect(alert).not.toHaveBeenCalled();
  await fetchAndSwitchToThread(server.url, root.id);
  expect(alert.mock.calls.map((texts) => texts.join(''))).toEqual([expect.stringMatching(told)]);
  expect(goToScreen).not.toHaveBeenCalled();
});

test('who opens a stored thread that was deleted without the device hearing of it is told, unless they have left', async () => {
  const alert = vi.spyOn(Alert, 'alert').mockReturnValue();
  await fetchAndSwitchToThread(server.url, root.id);
  await (await server.signIn('bob')).ask('DELETE', `/posts/${root.id}`);
  await fault('GET', `${root.id}/thread`, { delay: 300 });
  await fetchAndSwitchToThread(server.url, root.id);
  EphemeralStoreSingleton.setCurrentThreadId('');
  await Navigation.setRoot({ name: Screens.CHANNEL });
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(alert).not.toHaveBeenCalled();
  await fetchAndSwitchToThread(server.url, root.id);
  await expect.poll(() => alert.mock.calls).toEqual([['Message not viewable', expect.any(String)]]);
});

test.each([
  ['a tapped thread', false],
  ['that of a notification', true],
])(
  '%s, if it had to be fetched, doesn’t open for someone who has gone elsewhere meanwhile',
  async (_, isFromNotification) => {
    vi.mocked(goToScreen).mockClear();
    await fault('GET', `${root.id}/thread`, { delay: 300 });
    const opening = fetchAndSwitchToThread(server.url, root.id, { isFromNotification });
    await expect.poll(requests).toContainEqual(expect.stringContaining(`${root.id}/thread`));
    await Navigation.setRoot({ name: Screens.CHANNEL });
    await opening;
    expect(goToScreen).not.toHaveBeenCalled();
  },
);
