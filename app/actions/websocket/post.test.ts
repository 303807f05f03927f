import { Navigation } from '@platform/navigation/navigation';
import type { PlainClient } from '@server/testing/plain_client';
import { AppState } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { markChannelAsViewed, noteChannelLeft, resetMessageCount } from '@/actions/local/channel';
import { markPostAsUnread } from '@/actions/remote/change_post';
import { fetchPostById, fetchPostsForChannel, fetchPostThread } from '@/actions/remote/post';
import { createPost, settleUnsent } from '@/actions/remote/send_post';
import { openTestPosts } from '@/actions/testing/test_posts';
import { Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { getRecentPostsInChannel } from '@/database/queries/post';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { displayPermalink } from '@/navigation/permalink';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost } from '@/types/post';
import { handleWebSocketEvent } from './events';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBoats, read, fault, requests, collapseThreads } = openTestPosts();

/** Another device of the same user. It receives the events that the app would. */
let otherDevice: PlainClient;
let known = 0;
beforeEach(async () => {
  otherDevice = await server.signIn('bob');
  await otherDevice.connect();
  known = 0;
});

/** Passes all events about posts since the last call to the app. */
async function hear() {
  const { seq } = otherDevice.events.at(-1) ?? { seq: 0 };
  await server.control('event', { event: 'mark', broadcast: { user_id: otherDevice.id } });
  await expect.poll(() => otherDevice.events.findLast(({ event }) => event === 'mark')?.seq).toBeGreaterThan(seq);
  const news = otherDevice.events.slice(known);
  known = otherDevice.events.length;
  await Promise.all(news.map((message) => handleWebSocketEvent(server.url, message)));
}

const unread = () => read('select is_unread, message_count, mentions_count, manually_unread from MyChannel');
const messages = () => read("select message from Post where message <> '' order by create_at");

test('messages that come at once all count, with their mentions, and their people are there', async () => {
  await getAnn().post(getBoats().id, 'one');
  await getAnn().post(getBoats().id, '@bob two, ask @cleo');
  const dan = await server.signIn('dan');
  await dan.post(getBoats().id, '@bob three');
  await hear();
  expect(await unread()).toEqual(['1 3 2 0']);
  expect(await messages()).toEqual(['one', '@bob two, ask @cleo', '@bob three']);
  expect(await read('select count(*) from PostsInChannel')).toEqual(['1']);
  await expect.poll(() => read('select username from User order by username')).toEqual(['ann', 'bob', 'cleo', 'dan']);
});

test('messages that wait take few writes; a reply finds its thread, and one that can’t be stored costs no other', async () => {
  await collapseThreads(true);
  const writes = vi.spyOn(getStore().database, 'batch');
  const root = await getAnn().post(getBoats().id, 'wave 0');
  for (let number = 1; number < 20; number++) await getAnn().post(getBoats().id, `wave ${number}`);
  await getAnn().post(getBoats().id, 'reply', { root_id: root.id });
  await hear();
  expect(await messages()).toHaveLength(21);
  expect(await unread()).toEqual(['1 20 0 0']);
  expect(await read('select reply_count from Thread where reply_count > 0')).toEqual(['1']);
  expect(writes.mock.calls.length).toBeLessThan(10);

  const broken = { ...root, id: 'broken', pending_post_id: 5 };
  await getAnn().post(getBoats().id, 'before');
  await server.control('event', {
    event: 'posted',
    data: { post: JSON.stringify(broken) },
    broadcast: { channel_id: getBoats().id },
  });
  await getAnn().post(getBoats().id, 'after');
  await hear();
  expect((await messages()).slice(21)).toEqual(['before', 'after']);
  expect(await unread()).toEqual(['1 22 0 0']);
});

test('a reply that comes or goes while an older answer loads is counted with its author, also in a thread that one doesn’t follow', async () => {
  await collapseThreads(true);
  const root = await getAnn().post(getBoats().id, 'Who has the key?');
  await hear();
  const countAfter = async (change: () => Promise<unknown>) => {
    await fault('GET', `posts/${root.id}$`, { delay: 500 });
    await requests();
    const answer = fetchPostById(server.url, root.id);
    await expect.poll(requests).toContainEqual(expect.stringContaining(`posts/${root.id}`));
    await change();
    await answer;
    const authors = 'select count(*) from ThreadParticipant where thread_id = Thread.id';
    return read(`select reply_count, (${authors}) from Thread where id = '${root.id}'`);
  };
  const reply = async () => {
    const post = await getAnn().post(getBoats().id, 'I do', { root_id: root.id });
    await hear();
    return post;
  };
  const replyAndRegret = async () => {
    await getAnn().ask('DELETE', `/posts/${(await reply()).id}`);
    await hear();
  };
  const replyUnheard = () => createPost(server.url, { channel_id: getBoats().id, message: 'Fine', root_id: root.id });
  expect(await countAfter(reply)).toEqual(['1 1']);
  await fault('GET', `threads/${root.id}`, { status: 404, times: 9 }); // some servers only know threads that one follows
  expect(await countAfter(replyAndRegret)).toEqual(['1 1']);
  expect(await countAfter(replyUnheard)).toEqual(['2 2']);
  const client = NetworkManagerSingleton.getClient(server.url);
  const odd = { ...root, participants: {} } as unknown as ApiPost;
  vi.spyOn(client, 'getPost').mockImplementationOnce(async () => {
    await reply();
    return odd;
  });
  expect(await fetchPostById(server.url, root.id)).toEqual({ post: odd });
});

test('a reply is counted whose event comes after an answer that has it already', async () => {
  await collapseThreads(true);
  const { id: root_id } = await getAnn().post(getBoats().id, 'Who has the key?');
  await hear();
  const client = NetworkManagerSingleton.getClient(server.url);
  const { getPostThread } = client;
  vi.spyOn(client, 'getPostThread').mockImplementationOnce(async (...asked) => {
    await getAnn().post(getBoats().id, 'I do', { root_id });
    await hear();
    await getAnn().post(getBoats().id, 'No, Dan has it', { root_id });
    return getPostThread(...asked);
  });
  await fetchPostThread(server.url, root_id);
  await hear();
  expect(await read(`select reply_count from Thread where id = '${root_id}'`)).toEqual(['2']);
});

test('a new message in the channel on screen leaves the line above the others, and their count', async () => {
  const place = () => read('select viewed_at, message_count, is_unread from MyChannel');
  await getAnn().post(getBoats().id, 'unread');
  await hear();
  await setCurrentChannelId(getStore().operator, getBoats().id);
  await markChannelAsViewed(server.url, getBoats().id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  const [opened = ''] = await place();
  await getAnn().post(getBoats().id, 'live');
  await hear();
  expect(await place()).toEqual([opened.replace(/0$/, '1')]);

  Navigation.reset();
  await getAnn().post(getBoats().id, 'away');
  await hear();
  expect(await place()).not.toEqual([opened.replace(/0$/, '1')]);
});

test('in a channel that was marked as unread, what the user watches arriving counts too', async () => {
  const { id, create_at } = await getAnn().post(getBoats().id, 'one');
  await setCurrentChannelId(getStore().operator, getBoats().id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  await hear();
  await markPostAsUnread(server.url, id);
  await hear();
  for (const message of ['two', '@bob three']) await getAnn().post(getBoats().id, message);
  await hear();
  expect(await unread()).toEqual(['1 3 1 1']);
  expect(await read('select viewed_at from MyChannel')).toEqual([String(create_at - 1)]);
});

test('what comes while a channel opens leaves the line above all that was unread', async () => {
  const { create_at } = await getAnn().post(getBoats().id, 'unread');
  await hear();
  await getAnn().post(getBoats().id, 'written before the tap');
  EphemeralStoreSingleton.addSwitchingToChannel(getBoats().id);
  await markChannelAsViewed(server.url, getBoats().id);
  await getAnn().post(getBoats().id, 'written after it');
  await hear();
  expect(await read(`select viewed_at < ${create_at}, message_count from MyChannel`)).toEqual(['1 3']);

  // Tapped again while it is open, the channel still counts as being opened when the user leaves it for another tab.
  await setCurrentChannelId(getStore().operator, getBoats().id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  await markChannelAsViewed(server.url, getBoats().id, { keepViewTimes: true });
  await noteChannelLeft(server.url, getBoats().id);
  vi.spyOn(AppState, 'currentState', 'get').mockReturnValue('background');
  onTestFinished(() => void vi.restoreAllMocks());
  const missed = await getAnn().post(getBoats().id, 'missed');
  await hear();
  const isAboveMissed = `viewed_at between ${create_at + 1} and ${missed.create_at - 1}`;
  expect(await read(`select ${isAboveMissed}, message_count from MyChannel`)).toEqual(['1 1']);
});

test('messages that a full device can’t store stay unread in the open channel, from the first one on', async () => {
  await setCurrentChannelId(getStore().operator, getBoats().id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  const posts = [await getAnn().post(getBoats().id, 'one'), await getAnn().post(getBoats().id, 'two')];
  await otherDevice.ask('POST', '/channels/members/me/view', { channel_id: getBoats().id }); // as this device has told
  vi.spyOn(getStore().operator, 'batchRecords').mockRejectedValue(new Error('full'));
  vi.spyOn(DatabaseManagerSingleton, 'getTrouble').mockReturnValue({ reason: 'refused', error: undefined });
  onTestFinished(() => void vi.restoreAllMocks());
  await hear();
  await hear();
  const viewedAt = async () => {
    const path = `/channels/${getBoats().id}/members/me`;
    return (await otherDevice.ask<{ last_viewed_at: number }>('GET', path)).last_viewed_at;
  };
  await expect.poll(viewedAt).toBe((posts[0]?.create_at ?? 0) - 1);
});

test('no line stands above messages that one watches arriving, but above the first that one hasn’t seen', async () => {
  const line = async () => Number((await read('select viewed_at from MyChannel'))[0]);
  const post = async (message: string) => {
    const { create_at } = await getAnn().post(getBoats().id, message);
    await hear();
    return create_at;
  };
  await setCurrentChannelId(getStore().operator, getBoats().id);
  await markChannelAsViewed(server.url, getBoats().id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  const watched = [await post('live'), await post('live too')];
  expect(await line()).toBeGreaterThanOrEqual(Math.max(...watched));

  await noteChannelLeft(server.url, getBoats().id);
  Navigation.reset();
  const missed = await post('missed');
  await markChannelAsViewed(server.url, getBoats().id);
  const above = await line();
  expect(above).toBeGreaterThanOrEqual(Math.max(...watched));
  expect(above).toBeLessThan(missed);

  await Navigation.setRoot({ name: Screens.CHANNEL });
  await resetMessageCount(server.url, getBoats().id); // as when the line has come into sight
  await post('live again');
  expect(await line()).toBe(above);
});

test.each([
  ['a thread lies over it', true, () => Navigation.push({ name: Screens.THREAD })],
  ['a linked message lies over it', true, () => displayPermalink('harbour', 'p1')],
  ['a lock lies over it', true, () => Navigation.setLocked('lock', true)],
  ['the app is in the background', true, () => vi.spyOn(AppState, 'currentState', 'get').mockReturnValue('background')],
  [
    'a message’s menu lies over it',
    false,
    () => Navigation.showModal({ name: 'Menu', options: { modalPresentationStyle: 'overCurrentContext' } }),
  ],
])('when %s, is a message in the open channel unseen? %s', async (_, isUnseen, cover) => {
  onTestFinished(() => {
    Navigation.reset();
    vi.restoreAllMocks();
  });
  await setCurrentChannelId(getStore().operator, getBoats().id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  await getAnn().post(getBoats().id, 'seen');
  await hear();
  await cover();
  const { create_at } = await getAnn().post(getBoats().id, 'behind it');
  await hear();
  expect(await read(`select viewed_at < ${create_at} from MyChannel`)).toEqual([isUnseen ? '1' : '0']);
});

test('no line stands above somebody who joins while one looks on', async () => {
  await setCurrentChannelId(getStore().operator, getBoats().id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  await getAnn().post(getBoats().id, 'seen');
  await hear();
  const cleo = await server.signIn('cleo');
  await cleo.ask('DELETE', `/channels/${getBoats().id}/members/${cleo.id}`);
  await hear();
  const [times = ''] = await read('select max(create_at) from Post');
  expect(await read('select viewed_at from MyChannel')).toEqual([times]);
});

test('what was written before the user looked at the channel on screen counts as new, however late it comes', async () => {
  const place = async () => (await read('select viewed_at, message_count from MyChannel'))[0]?.split(' ');
  await setCurrentChannelId(getStore().operator, getBoats().id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  await getAnn().post(getBoats().id, 'seen');
  await hear();
  await noteChannelLeft(server.url, getBoats().id);
  const { create_at } = await getAnn().post(getBoats().id, 'missed');
  await getAnn().post(getBoats().id, 'missed too');
  await new Promise((resolve) => setTimeout(resolve, 5));
  EphemeralStoreSingleton.noteLookAtChannel();
  await hear();
  const [line, count] = (await place()) ?? [];
  expect(Number(line)).toBeLessThan(create_at);
  expect([Number(line) > 0, count]).toEqual([true, '2']);
});

test('the line stands above a message that came while the channel was looked at offline', async () => {
  const { create_at } = await getAnn().post(getBoats().id, 'missed');
  await getAnn().post(getBoats().id, 'missed too');
  await new Promise((resolve) => setTimeout(resolve, 5));
  await markChannelAsViewed(server.url, getBoats().id);
  await hear();
  await markChannelAsViewed(server.url, getBoats().id);
  expect(await read('select viewed_at from MyChannel')).toEqual([String(create_at - 1)]);
});

test('a message that was fetched by itself before its event came joins the channel’s list', async () => {
  await getAnn().post(getBoats().id, 'one');
  await hear();
  await fetchPostById(server.url, (await getAnn().post(getBoats().id, 'two')).id);
  await hear();
  const listed = await getRecentPostsInChannel(getStore().database, getBoats().id);
  expect(listed.map(({ message }) => message)).toEqual(['two', 'one']);
  expect(await unread()).toEqual(['1 2 0 0']);
});

test.each([
  ['an edit', 'PUT', '/patch', { message: 'better' }, ['better'], ['1 1 0 0']],
  ['a deletion', 'DELETE', '', undefined, [], ['1 1 0 0']],
])('%s right after its message isn’t lost', async (_what, method, path, body, expected, counts) => {
  await fault('POST', 'users/ids', { delay: 200 });
  const { id } = await getAnn().post(getBoats().id, 'good');
  await getAnn().ask(method, `/posts/${id}${path}`, body);
  await hear();
  expect(await messages()).toEqual(expected);
  expect(await unread()).toEqual(counts);
});

test('changes that wait are stored together, and the last word on each holds', async () => {
  await collapseThreads(true);
  const bob = otherDevice;
  const root = await bob.post(getBoats().id, 'root');
  const posts = await Promise.all(Array.from({ length: 10 }, () => getAnn().post(getBoats().id, 'good')));
  await hear();
  const writes = vi.spyOn(getStore().database, 'batch');
  const react = (id: string, emoji_name: string) =>
    getAnn().ask('POST', '/reactions', { user_id: getAnn().id, post_id: id, emoji_name });
  for (const { id } of [...posts, root]) {
    await getAnn().post(getBoats().id, 'reply', { root_id: root.id });
    await react(id, 'smile');
    await react(id, 'wave');
    await getAnn().ask('DELETE', `/users/me/posts/${id}/reactions/wave`);
    if (id === root.id) continue;
    await getAnn().ask('PUT', `/posts/${id}/patch`, { message: 'better' });
    await getAnn().ask('PUT', `/posts/${id}/patch`, { message: 'best' });
  }
  await getAnn().ask('DELETE', `/posts/${posts[0]?.id}`);
  await hear();
  expect(writes.mock.calls.length).toBeLessThan(10);
  expect(await read("select message, count(*) from Post where root_id = '' group by message order by 1")).toEqual([
    ' 1',
    'best 9',
    'root 1',
  ]);
  expect(await read('select emoji_name, count(distinct post_id), count(*) from Reaction group by 1')).toEqual([
    'smile 11 11',
  ]);
  expect(await read('select reply_count, unread_replies from Thread where is_following')).toEqual(['11 11']);
});

test('a message whose deletion was missed doesn’t come back with its own event, however late that is', async () => {
  await fetchPostsForChannel(server.url, getBoats().id);
  const { id } = await getAnn().post(getBoats().id, 'gone');
  await expect.poll(() => otherDevice.heard).toContain('posted');
  const posted = otherDevice.events.filter(({ event }) => event === 'posted');
  await getAnn().ask('DELETE', `/posts/${id}`);
  await fetchPostsForChannel(server.url, getBoats().id);
  await Promise.all(posted.map((message) => handleWebSocketEvent(server.url, message)));
  expect(await messages()).not.toContain('gone');
});

test('an unsent reply becomes a draft when the message that it answers is deleted', async () => {
  await collapseThreads(true);
  await settleUnsent(server.url); // as after each start
  const { id } = await getAnn().post(getBoats().id, 'Who has the ladder?');
  await hear();
  await fault('POST', 'posts$', { status: 403 });
  await createPost(server.url, { channel_id: getBoats().id, root_id: id, message: 'Hal' });
  await getAnn().fetch('DELETE', `/posts/${id}`);
  await hear();
  await expect.poll(() => read('select root_id, message from Draft')).toEqual([`${id} Hal`]);
});

test('a message, its edit and its deletion', async () => {
  const { id } = await getAnn().post(getBoats().id, 'one');
  await hear();
  await getAnn().ask('POST', `/posts/${id}/pin`);
  await getAnn().ask('PUT', `/posts/${id}/patch`, { message: 'two' });
  await hear();
  expect(await read('select message, is_pinned from Post')).toEqual(['two 1']);
  expect(await read('select earliest = latest from PostsInChannel')).toEqual(['1']);
  await getAnn().ask('DELETE', `/posts/${id}`);
  await hear();
  expect(await read('select delete_at > 0, message from Post')).toEqual(['1 ']);
});

test('a message that is pinned elsewhere is there, though it is too old to be stored', async () => {
  const { id } = await getAnn().post(getBoats().id, 'old');
  await expect.poll(() => otherDevice.heard).toContain('posted');
  known = otherDevice.events.length;
  await getAnn().ask('POST', `/posts/${id}/pin`);
  await hear();
  await expect.poll(() => read('select message, is_pinned from Post')).toEqual(['old 1']);
});

test('who writes on another device has read the channel, unless it is unread by hand', async () => {
  const { id } = await getAnn().post(getBoats().id, '@bob one');
  await hear();
  await otherDevice.post(getBoats().id, 'two');
  await hear();
  expect(await unread()).toEqual(['0 1 0 0']);
  await getAnn().post(getBoats().id, 'three');
  await hear();
  expect(await unread()).toEqual(['1 1 0 0']);

  await otherDevice.ask('POST', `/users/me/posts/${id}/set_unread`, { collapsed_threads_supported: true });
  await hear();
  await expect.poll(unread).toEqual(['1 3 1 1']);
  await otherDevice.post(getBoats().id, 'four');
  await hear();
  expect(await unread()).toEqual(['1 3 1 1']);
});

test('a message that only seemed to fail is taken for sent, and one for this person alone doesn’t count', async () => {
  const client = NetworkManagerSingleton.getClient(server.url);
  const { createPost: send } = client;
  vi.spyOn(client, 'createPost').mockImplementationOnce(async (post) => {
    await send(post);
    throw new Error('lost');
  });
  vi.spyOn(client, 'getPosts').mockRejectedValueOnce(new Error('offline'));
  await createPost(server.url, { channel_id: getBoats().id, message: 'Where is @wes?' });
  expect(await read('select id = pending_post_id from Post')).toEqual(['1']);
  await hear();
  expect(await read('select id = pending_post_id, type from Post order by type')).toEqual(['0 ', '0 system_ephemeral']);
  expect(await unread()).toEqual(['0 0 0 0']);
});

test('a message that names another one as its pending post shows beside it', async () => {
  const { id } = await otherDevice.post(getBoats().id, 'mine');
  await hear();
  await getAnn().post(getBoats().id, 'hers', { pending_post_id: id });
  await hear();
  expect(await messages()).toEqual(['mine', 'hers']);
});

test('who replies in a collapsed thread on another device hasn’t read the channel', async () => {
  await collapseThreads(true);
  const root = await getAnn().post(getBoats().id, '@bob root');
  await hear();
  await otherDevice.post(getBoats().id, 'reply', { root_id: root.id });
  await hear();
  expect(await unread()).toEqual(['1 1 1 0']);
});

test('the first message of somebody new brings the channel, and counts once', async () => {
  const pia = await server.signIn('pia');
  const { id } = await pia.ask<ApiChannel>('POST', '/channels/direct', [pia.id, otherDevice.id]);
  await fault('GET', `channels/${id}$`, { status: 500, times: 2 });
  await pia.post(id, 'lost');
  await hear();
  expect(await messages()).toEqual([]);
  await pia.post(id, 'Hello Bob');
  await hear();
  expect(await messages()).toEqual(['Hello Bob']);
  expect(await read(`select message_count, mentions_count from MyChannel where id = '${id}'`)).toEqual(['2 2']);
});

test('while threads are collapsed, a reply counts in its thread alone', async () => {
  await collapseThreads(true);
  const root = await getAnn().post(getBoats().id, 'root');
  const first = await getAnn().post(getBoats().id, 'first', { root_id: root.id });
  known = otherDevice.events.length;
  await getAnn().post(getBoats().id, 'second', { root_id: root.id });
  const [before] = await read('select last_post_at from MyChannel');
  await hear();
  await expect.poll(messages).toEqual(['root', 'second']);
  await expect.poll(() => read('select reply_count from Thread')).toEqual(['2']);
  expect(await unread()).toEqual(['0 0 0 0']);
  expect(await read('select last_post_at from MyChannel')).toEqual([before]);

  await getAnn().ask('DELETE', `/posts/${first.id}`);
  await hear();
  expect(await read('select reply_count from Thread')).toEqual(['1']);
});

test('an acknowledgement shows, and goes', async () => {
  const { id } = await getAnn().post(getBoats().id, 'one', {
    metadata: { priority: { priority: '', requested_ack: true } },
  });
  await hear();
  const acknowledgements = () =>
    read("select json_array_length(metadata, '$.acknowledgements') from Post").then(([count]) => Number(count));
  const cleo = await server.signIn('cleo');
  for (const one of [cleo, otherDevice]) await one.ask('POST', `/users/me/posts/${id}/ack`);
  await hear();
  expect(await acknowledgements()).toBe(2);
  await cleo.ask('DELETE', `/users/me/posts/${id}/ack`);
  await hear();
  expect(await acknowledgements()).toBe(1);
});
