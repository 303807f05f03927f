import { DeviceEventEmitter } from 'react-native';
import { expect, test, vi } from 'vitest';
import { noteFirstPost } from '@/actions/local/post';
import { openTestPosts } from '@/actions/testing/test_posts';
import { Events } from '@/constants';
import { getRecentPostsInChannel, getRecentPostsInThread } from '@/database/queries/post';
import { apiChannel, apiMember } from '@/database/testing/test_records';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { fetchingThreads, threadKey } from '@/state/fetching_thread';
import type { ApiChannel } from '@/types/channel';
import { fetchMyChannel } from './load_channels';
import * as actions from './post';
import { fetchMissingAuthors } from './post_author';
import { fetchPinnedPosts, fetchSavedPosts } from './post_list';
import { fetchMyPreferences } from './preference';
import { createPost } from './send_post';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getAnn, getBoats, getStore, read, requests, fault } = openTestPosts();

const count = async (table: string) => Number((await read(`select count(*) from ${table}`))[0]);
const profiles = async () => (await requests()).filter((request) => request.includes('/users/ids'));

test('a channel loads its newest page, then what changed, and says so while it does', async () => {
  const loading: boolean[] = [];
  const listener = DeviceEventEmitter.addListener(Events.LOADING_CHANNEL_POSTS, ({ value }) => loading.push(value));
  const channelId = getBoats().id;
  const first = await actions.fetchPostsForChannel(server.url, channelId);
  const stored = await count('Post');
  expect([first.actionType, stored, loading]).toEqual(['RECEIVED_IN_CHANNEL', first.posts?.length, [true, false]]);
  expect(await count('User')).toBeGreaterThan(3);
  await requests();

  await getAnn().post(channelId, 'new');
  const next = await actions.fetchPostsForChannel(server.url, channelId);
  expect([next.actionType, next.posts?.map(({ message }) => message)]).toEqual(['RECEIVED_SINCE', ['new']]);
  expect([await count('Post'), await count('PostsInChannel'), await profiles()]).toEqual([stored + 1, 1, []]);

  await fault('GET', 'posts', { status: 500 });
  expect((await actions.fetchPostsForChannel(server.url, channelId)).error).toBeInstanceOf(Error);
  listener.remove();
  expect(loading).toEqual([true, false, true, false, true, false]);
});

test.each([
  ['the channel is opened again', () => actions.fetchPostsForChannel(server.url, getBoats().id)],
  ['the server is connected again', () => fetchMissingAuthors(server.url)],
])('authors who could not be had with their posts are asked for when %s', async (_when, happen) => {
  await fault('POST', '/users/ids', { status: 500 });
  await actions.fetchPostsForChannel(server.url, getBoats().id);
  const unknown = () => count("Post where user_id <> '' and user_id not in (select id from User)");
  expect(await unknown()).toBeGreaterThan(0);
  await happen();
  await expect.poll(unknown).toBe(0);
});

test.each([
  ['is on its way', { status: undefined }],
  ['could not be sent', { status: 500 }],
])('a message that %s when the first page comes follows on that page', async (_what, trouble) => {
  const { id } = getBoats();
  await getAnn().post(id, 'before');
  await fault('GET', '/posts\\?', { delay: 300 });
  const page = actions.fetchPostsForChannel(server.url, id);
  await expect.poll(requests).not.toEqual([]);
  await getAnn().post(id, 'meanwhile');
  await fault('POST', '/posts$', trouble);
  await createPost(server.url, { channel_id: id, message: 'mine' });
  await page;
  const shown = async () => (await getRecentPostsInChannel(getStore().database, id)).map(({ message }) => message);
  expect((await shown()).filter((message) => message !== 'meanwhile').slice(0, 2)).toEqual(['mine', 'before']);
  if (trouble.status) await actions.fetchPostsForChannel(server.url, id);
  // Until the server has it, a message bears the device's time, which may differ from the server's by milliseconds.
  await expect.poll(async () => (await shown()).slice(0, 3).sort()).toEqual(['before', 'meanwhile', 'mine']);
});

test('what others wrote before one’s own message comes, though a later request is answered after the first page', async () => {
  const { id } = getBoats();
  await fault('POST', '/users/ids', { delay: 500, times: 1 });
  await requests();
  const page = actions.fetchPostsForChannel(server.url, id);
  await expect.poll(requests).toContainEqual(expect.stringContaining('/users/ids'));
  const missed = await getAnn().post(id, 'meanwhile');
  await createPost(server.url, { channel_id: id, message: 'mine' });
  await getAnn().post(id, 'later');
  await fault('GET', '/posts\\?', { delay: 800, times: 1 });
  await fault('GET', '/posts\\?', { status: 400, times: 1 }); // the request for the rest fails
  await actions.fetchPostsForChannel(server.url, id);
  await page;
  await expect.poll(() => count(`Post where id = '${missed.id}'`)).toBe(1);
});

test('what others wrote while the line was down comes, though the first page came with a second try', async () => {
  const { id } = getBoats();
  await fault('GET', '/posts\\?', { status: 500 });
  await actions.fetchPostsForChannel(server.url, id);
  const { posts = [], order = [], previousPostId = '' } = await actions.fetchPosts(server.url, id);
  await noteFirstPost(server.url, id, { posts, order, previousPostId });
  const missed = await getAnn().post(id, 'meanwhile');
  await createPost(server.url, { channel_id: id, message: 'mine' });
  await actions.fetchPostsForChannel(server.url, id);
  expect(await count(`Post where id = '${missed.id}'`)).toBe(1);
});

test('older pages join the channel; posts around a link and in lists of their own don’t', async () => {
  const { id } = getBoats();
  const { posts = [] } = await actions.fetchPosts(server.url, id, { perPage: 100, fetchOnly: true });
  const sorted = posts.sort((a, b) => b.create_at - a.create_at);
  await actions.fetchPosts(server.url, id, { perPage: 3 });
  await actions.fetchPostsBefore(server.url, id, { postId: sorted[2]?.id ?? '', perPage: 2 });
  const range = `${sorted[4]?.create_at} ${sorted[0]?.create_at}`;
  expect(await read('select earliest, latest from PostsInChannel')).toEqual([range]);

  const { posts: around = [] } = await actions.fetchPostsAround(server.url, id, {
    postId: sorted[7]?.id ?? '',
    perPage: 1,
  });
  expect(around.map((post) => post.id)).toEqual([6, 7, 8].map((i) => sorted[i]?.id));
  const { posts: pinned = [] } = await fetchPinnedPosts(server.url, id);
  expect(pinned).toHaveLength(1);
  const { ann, other } = { ann: getAnn(), other: await getAnn().channel('photos') };
  const saved = await ann.post(other.id, 'saved');
  const bob = await server.signIn('bob');
  const preference = { user_id: bob.id, category: 'flagged_post', name: saved.id, value: 'true' };
  await bob.fetch('PUT', '/users/me/preferences', { body: [preference] });
  const messages = async (channelId?: string) =>
    (await fetchSavedPosts(server.url, 0, { channelId })).posts?.map(({ message }) => message);
  expect([await messages(), await messages(getBoats().id)]).toEqual([['saved'], []]);
  expect(await read('select earliest, latest from PostsInChannel')).toEqual([range]);
  expect(await read(`select name from Channel where id = '${other.id}'`)).toEqual(['photos']);
});

test('what a list no longer has is looked up: deleted posts go, others follow. A full page says nothing of older ones', async () => {
  const { ann, bob } = { ann: getAnn(), bob: await server.signIn('bob') };
  const { id } = await ann.channel('photos');
  const write = async (message: string) => {
    const post = await ann.post(id, message);
    await ann.ask('POST', `/posts/${post.id}/pin`);
    return post;
  };
  const [oldest, gone, unpinned] = [await write('oldest'), await write('gone'), await write('unpinned')];
  const save = (posts: { id: string }[]) => {
    const preferences = posts.map((post) => ({ category: 'flagged_post', name: post.id, value: 'true' }));
    return bob.ask(
      'PUT',
      '/users/me/preferences',
      preferences.map((one) => ({ ...one, user_id: bob.id })),
    );
  };
  await save([oldest, gone, unpinned]);
  await fetchMyPreferences(server.url);
  await fetchSavedPosts(server.url);
  const stored = () =>
    read(`select message, is_pinned from Post where channel_id = '${id}' order by create_at limit 3`);
  expect(await stored()).toEqual(['oldest 1', 'gone 1', 'unpinned 1']);

  await ann.ask('DELETE', `/posts/${gone.id}`);
  await ann.ask('POST', `/posts/${unpinned.id}/unpin`);
  await fetchPinnedPosts(server.url, id);
  expect(await stored()).toEqual(['oldest 1', 'unpinned 0']);

  await ann.ask('DELETE', `/posts/${oldest.id}`);
  const newer = [];
  for (let at = 0; at < 60; at++) newer.push(await ann.post(id, 'newer'));
  await save(newer);
  await fetchSavedPosts(server.url);
  expect(await stored()).toEqual(['oldest 1', 'unpinned 0', 'newer 0']);
  await fetchSavedPosts(server.url, 1);
  expect(await stored()).toEqual(['unpinned 0', 'newer 0', 'newer 0']);

  await fetchMyPreferences(server.url);
  await requests();
  await fault('GET', 'flagged', { status: 200, body: { order: [], posts: {} } });
  await fetchSavedPosts(server.url);
  expect((await requests()).filter((request) => request.startsWith('GET /posts/'))).toHaveLength(20);
});

test('one old post says nothing of those after it', async () => {
  const { id } = getBoats();
  const { posts = [] } = await actions.fetchPosts(server.url, id, { perPage: 100, fetchOnly: true });
  await actions.fetchPostById(server.url, posts.sort((a, b) => a.create_at - b.create_at)[0]?.id ?? '');
  await actions.fetchPostsForChannel(server.url, id);
  expect(await count('Post')).toBe(posts.length);
});

test('an opened thread is as on the server from where its list begins, whatever the device missed or heard', async () => {
  const ann = getAnn();
  const { id } = getBoats();
  const root = await ann.post(id, 'root');
  const replies: Awaited<ReturnType<typeof ann.post>>[] = [];
  const answer = async (times: number) => {
    for (let i = 0; i < times; i++) replies.push(await ann.post(id, `${replies.length + 1}`, { root_id: root.id }));
  };
  const heard = (posts: typeof replies) =>
    getStore().operator.handlePosts({ actionType: 'RECEIVED_IN_THREAD', posts, prepareRecordsOnly: false });
  const shown = async () => {
    const posts = await getRecentPostsInThread(getStore().database, root.id);
    return posts.slice(0, -1).map(({ message }) => message);
  };
  const numbers = (from: number, to: number) => Array.from({ length: from - to + 1 }, (_, i) => `${from - i}`);

  await answer(10);
  await actions.fetchPostThread(server.url, root.id);
  await answer(170);
  await heard(replies.slice(-65));
  await ann.ask('DELETE', `/posts/${replies[7]?.id}`);
  await ann.ask('PUT', `/posts/${replies[3]?.id}/patch`, { message: 'edited' });

  const isFetching = () => fetchingThreads.get(threadKey(server.url, root.id));
  await requests();
  await actions.fetchNewestReplies(server.url, root.id);
  expect([(await requests()).length, isFetching()]).toEqual([1, false]);

  await fault('GET', 'fromPost', { status: 500 });
  expect((await actions.fetchPostThread(server.url, root.id)).error).toBeInstanceOf(Error);
  expect([await shown(), isFetching()]).toEqual([[...numbers(180, 116), ...numbers(10, 1)], false]);

  await actions.fetchPostThread(server.url, root.id);
  const all = [...numbers(180, 9), '7', '6', '5', 'edited', '3', '2', '1'];
  expect(await shown()).toEqual(all);

  // What is new shows though older pages fail, as long as it follows on stored replies.
  await answer(1);
  await fault('GET', 'fromPost', { status: 500 });
  await actions.fetchPostThread(server.url, root.id);
  expect(await shown()).toEqual(['181', ...all]);
  await fault('GET', 'thread', { status: 200, body: { order: [], posts: {} } });
  await actions.fetchPostThread(server.url, root.id);
  expect(await shown()).toEqual(['181', ...all]);

  // A server may leave some out of a page, which then isn't the last one.
  const short = await ann.ask('GET', `/posts/${root.id}/thread?perPage=3`);
  await fault('GET', 'thread', { status: 200, body: short });
  await actions.fetchPostThread(server.url, root.id);
  expect(await shown()).toEqual(['181', ...all]);

  // While the thread is open, the page that failed is asked for again, and tells of what was deleted.
  EphemeralStoreSingleton.setCurrentThreadId(root.id);
  await ann.ask('DELETE', `/posts/${replies[0]?.id}`);
  await fault('GET', 'fromPost', { status: 500 });
  await actions.fetchPostThread(server.url, root.id);
  await expect.poll(shown).toEqual(['181', ...all.slice(0, -1)]);
});

test('while threads are not collapsed, a reaction to an old reply opens no gap in its thread', async () => {
  const ann = getAnn();
  const { id } = getBoats();
  const root = await ann.post(id, 'root');
  const first = await ann.post(id, 'first', { root_id: root.id });
  for (let i = 0; i < 70; i++) await ann.post(id, 'reply', { root_id: root.id });
  await actions.fetchPostsForChannel(server.url, id);
  const shown = async () => (await getRecentPostsInThread(getStore().database, root.id)).length;
  expect(await shown()).toBe(61);
  await ann.ask('POST', '/reactions', { post_id: first.id, user_id: ann.id, emoji_name: 'ship' });
  await ann.post(id, 'newest', { root_id: root.id });
  await actions.fetchPostsForChannel(server.url, id);
  expect([await shown(), await count(`Post where id = '${first.id}'`)]).toEqual([62, 1]);
});

test('unread channels are loaded ahead, ten at a time, in the order of their use', async () => {
  const unread = (
    id: string,
    team_id: string,
    { lastViewedAt, values = {} }: { lastViewedAt: number; values?: Partial<ApiChannel> },
  ) => ({
    channel: apiChannel(id, { team_id, total_msg_count: 2, total_msg_count_root: 1, ...values }),
    member: apiMember(id, { last_viewed_at: lastViewedAt, msg_count: 1, msg_count_root: 1 }),
  });
  const all = [
    ...['n', 'o', 'p', 'q', 'r'].map((id) => unread(id, 'elsewhere', { lastViewedAt: 9 })),
    ...['m', 'l', 'k', 'j', 'i'].map((id, viewedAt) => unread(id, 'second', { lastViewedAt: viewedAt })),
    ...['h', 'g', 'f', 'e'].map((id, viewedAt) => unread(id, 'first', { lastViewedAt: viewedAt })),
    ...['d', 'c', 'b', 'a'].map((id, viewedAt) => unread(id, '', { lastViewedAt: viewedAt })),
    unread('open', 'first', { lastViewedAt: 9 }),
    unread('archived', 'first', { lastViewedAt: 9, values: { delete_at: 1 } }),
    unread('read', 'first', { lastViewedAt: 9, values: { total_msg_count: 1 } }),
  ];
  const load = (isCRTEnabled: boolean) =>
    actions.fetchPostsForUnreadChannels(server.url, [{ id: 'first' }, { id: 'second' }], {
      channels: all.map(({ channel }) => channel),
      memberships: all.map(({ member }) => member),
      excludedChannelId: 'open',
      isCRTEnabled,
    });
  expect((await load(false)).every(({ error }) => error)).toBe(true);
  const asked = (await requests()).map((request) => request.split('/')[2]);
  const groups = [asked.slice(0, 10), asked.slice(10)].map((group) => group.sort().join(''));
  expect(groups).toEqual(['abcdefghij', 'klmnopqr']);
  expect(await load(true)).toEqual([]);

  // After another reconnect, the later call takes over what the earlier one has left.
  await Promise.all([load(false), load(false)]);
  const askedAgain = (await requests()).map((request) => request.split('/')[2]);
  expect(
    askedAgain
      .filter((id) => 'klmnopqr'.includes(id ?? ''))
      .sort()
      .join(''),
  ).toBe('klmnopqr');
});

test('an unread channel isn’t loaded ahead again before it has new posts', async () => {
  const { id } = getBoats();
  const load = async () => {
    const { channels = [], memberships = [] } = await fetchMyChannel(server.url, id);
    const loaded = await actions.fetchPostsForUnreadChannels(server.url, [], { channels, memberships });
    return loaded.flatMap(({ posts = [] }) => posts.map(({ message }) => message));
  };
  await getAnn().post(id, 'one');
  expect(await load()).toContain('one');
  expect(await load()).toEqual([]);
  await getAnn().post(id, 'two');
  expect(await load()).toEqual(['two']);
});
