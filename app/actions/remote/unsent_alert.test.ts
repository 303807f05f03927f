import { Navigation } from '@platform/navigation/navigation';
import { Alert, AppState, DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { removeCurrentUserFromChannel } from '@/actions/local/channel';
import { removePost } from '@/actions/local/post';
import { openTestChannels } from '@/actions/testing/test_channels';
import { Events, Screens } from '@/constants';
import { setLastFullSync } from '@/database/operator/system_values';
import { getPostById } from '@/database/queries/post';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { resetToHome } from '@/navigation/roots';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiPost } from '@/types/post';
import { switchToChannelById } from './channel_switch';
import { dataRetentionCleanup } from './data_retention';
import { fetchPostsForChannel } from './post';
import { createPost, discardPost, retryFailedPost, returnToDraft, settleUnsent } from './send_post';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');
vi.mock('@/constants/post', async (load) => ({ ...(await load<object>()), POST_TIME_TO_FAIL: 700 }));

const { server, collapseThreads, fault, getAnn, getBoats, getStore, read } = openTestChannels();

/** The texts of the alerts. Each is answered by its button of this name. */
let alerts: string[];
let answer: string;
const said = vi.fn();

beforeEach(async () => {
  alerts = [];
  answer = 'Okay';
  said.mockClear();
  vi.spyOn(Alert, 'alert').mockImplementation((title, message, buttons = []) => {
    alerts.push(`${title}: ${message?.replace(/\s+/g, ' ')}`);
    buttons.find(({ text }) => text === answer)?.onPress?.();
  });
  DeviceEventEmitter.addListener(Events.MESSAGE_FAILED, said);
  await resetToHome();
});
afterEach(() => {
  DeviceEventEmitter.removeAllListeners(Events.MESSAGE_FAILED);
  NavigationStoreSingleton.reset();
});

const busy = (times = 1) => fault('POST', 'posts$', { status: 503, body: { message: 'Too busy' }, times });
const say = (message: string, more: object = {}) =>
  createPost(server.url, { channel_id: getBoats().id, message, ...more });
const unconfirmed = () =>
  read("select message, coalesce(props ->> 'failed', 0) from Post where id = pending_post_id order by message");
async function arrived() {
  const { posts } = await getAnn().ask<{ posts: Record<string, ApiPost> }>('GET', `/channels/${getBoats().id}/posts`);
  return Object.values(posts).map(({ message }) => message);
}
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

async function findPost(message: string) {
  const [id = ''] = await read(`select id from Post where message = '${message}'`);
  const post = await getPostById(getStore().database, id);
  if (!post) throw new Error(`There is no "${message}"`);
  return post;
}

test('whoever has left a conversation hears of all that fails there at once, and a tap leads back', async () => {
  const events = await getAnn().channel('events');
  await busy(3);
  answer = 'Open channel';
  await Promise.all([say('one'), say('two'), pause(50).then(() => say('three', { channel_id: events.id }))]);
  await expect
    .poll(() => alerts)
    .toEqual([expect.stringMatching(/^3 messages not sent: .*(Boats|Events).* Too busy$/)]);
  await expect.poll(NavigationStoreSingleton.getVisibleScreen).toBe(Screens.CHANNEL);
});

test('an alert that isn’t answered yet is replaced by one that speaks for all', async () => {
  await busy(3);
  answer = 'later';
  await say('one');
  await expect.poll(() => alerts).toEqual(['Message not sent: Boats Too busy']);
  answer = 'Okay';
  await say('two');
  await expect.poll(() => alerts.slice(1)).toEqual(['2 messages not sent: Boats Too busy']);
  await say('three');
  await expect.poll(() => alerts.slice(2)).toEqual(['Message not sent: Boats Too busy']);
});

test('a message whose writer is removed from the channel meanwhile is a draft again, and an alert leads there', async () => {
  const { id } = getBoats();
  await setLastFullSync(getStore().operator, 1);
  answer = 'Drafts';
  await busy();
  await say('failed earlier');
  await expect.poll(() => alerts).toEqual(['Message not sent: Boats Too busy']);
  await fault('POST', 'posts$', { status: 403, body: { message: 'No right' }, delay: 500 });
  const sent = say('under way');
  await removeCurrentUserFromChannel(server.url, id);
  await sent;
  await settleUnsent(server.url);
  await expect.poll(() => alerts[1]).toMatch(/^2 messages not sent: .*(failed earlier|under way)/);
  expect([await unconfirmed(), await read('select message from Draft')]).toEqual([[], ['failed earlier\nunder way']]);
  await expect.poll(NavigationStoreSingleton.getVisibleScreen).toBe(Screens.GLOBAL_DRAFTS);
});

test('a message stays in a channel that isn’t loaded yet, as after the device’s data was loaded again', async () => {
  await busy();
  await say('early');
  const { database } = getStore();
  await database.write(() => database.execute([{ sql: 'delete from MyChannel' }], ['MyChannel']), 'test');
  await settleUnsent(server.url);
  expect(await unconfirmed()).toEqual(['early 1']);
});

test('an unsent reply becomes a draft once the message that it answers was deleted unheard; it stays if that only isn’t loaded', async () => {
  await collapseThreads(true);
  await setLastFullSync(getStore().operator, 1);
  const roots = [await getAnn().post(getBoats().id, 'gone'), await getAnn().post(getBoats().id, 'there')];
  await busy(2);
  for (const { id, message } of roots) await say(`to what is ${message}`, { root_id: id });
  await getAnn().ask('DELETE', `/posts/${roots[0]?.id}`);
  for (const { id } of roots) await removePost(server.url, { id, type: '' });
  await settleUnsent(server.url);
  expect(await read('select message from Draft')).toEqual(['to what is gone']);
  expect(await unconfirmed()).toEqual(['to what is there 1']);
  await expect.poll(() => alerts).toEqual([expect.stringMatching(/^2 messages not sent/)]);
});

async function applyPolicy({ create_at }: ApiPost) {
  const { operator } = getStore();
  const policy = { message_deletion_enabled: true, message_retention_cutoff: create_at + 1 };
  const systems = [{ id: 'dataRetentionPolicies', value: JSON.stringify(policy) }];
  await operator.handleSystem({ systems, prepareRecordsOnly: false });
  const configs = [{ id: 'DataRetentionEnableMessageDeletion', value: 'true' }];
  await operator.handleConfigs({ configs, prepareRecordsOnly: false });
  await dataRetentionCleanup(server.url);
}

test.each([
  ['the company’s policy deletes the message that it answers', applyPolicy],
  ['a load tells that the message that it answers is gone', () => fetchPostsForChannel(server.url, getBoats().id)],
])('an unsent reply becomes a draft when %s', async (_, remove) => {
  await collapseThreads(true);
  await setLastFullSync(getStore().operator, 1);
  await settleUnsent(server.url); // as after each start
  const root = await getAnn().post(getBoats().id, 'old');
  await fetchPostsForChannel(server.url, getBoats().id);
  await busy(2);
  for (const message of ['to what is old', 'and more']) await say(message, { root_id: root.id });
  await expect.poll(() => alerts).toHaveLength(1);
  await getAnn().ask('DELETE', `/posts/${root.id}`);
  await remove(root);
  await expect.poll(() => read('select message from Draft')).toEqual(['to what is old\nand more']);
  await expect.poll(() => alerts).toHaveLength(2);
});

test('nobody hears of an unsent reply that they delete while the server is asked about its thread', async () => {
  await collapseThreads(true);
  await fault('GET', 'posts/gone$', { status: 404, body: {}, delay: 500 });
  await busy(2);
  const sent = say('taken back', { root_id: 'gone' });
  await expect.poll(unconfirmed).toEqual(['taken back 1']);
  await discardPost(server.url, await findPost('taken back'));
  await sent;
  await say('other');
  await expect.poll(() => alerts).toEqual(['Message not sent: Boats Too busy']);
});

const COVERS: Record<string, () => unknown> = {
  'nothing lies over': () => {},
  'a sheet covers': () => Navigation.showModal({ name: 'Sheet' }),
  'a lock covers': () => Navigation.setLocked('test', true),
  'another app covers': () => {
    const state = vi.spyOn(AppState, 'currentState', 'get').mockReturnValue('background');
    onTestFinished(() => state.mockRestore());
  },
  'the threads have followed': () => Navigation.push({ name: Screens.GLOBAL_THREADS }),
};

test.each([
  ['nothing lies over', false, true],
  ['nothing lies over', true, false],
  ['a sheet covers', false, false],
  ['a lock covers', false, false],
  ['another app covers', false, false],
  ['the threads have followed', false, false],
])(
  'in a channel that %s, a message (a reply: %s) that fails again is marked in sight: %s',
  async (cover, isReply, isSeen) => {
    await collapseThreads(true);
    const root = await getAnn().post(getBoats().id, 'Who sails?');
    await busy(2);
    await say('I do', { root_id: isReply ? root.id : '' });
    await expect.poll(() => alerts).toHaveLength(1);
    await switchToChannelById(server.url, getBoats().id);
    await COVERS[cover]?.();
    await retryFailedPost(server.url, await findPost('I do'));
    await expect.poll(() => [alerts.length, said.mock.calls.length]).toEqual(isSeen ? [1, 1] : [2, 0]);
  },
);

test('a reply that fails is in sight in its thread alone', async () => {
  await collapseThreads(true);
  await Navigation.push({ name: Screens.THREAD });
  const [one, two] = [await getAnn().post(getBoats().id, 'one'), await getAnn().post(getBoats().id, 'two')];
  EphemeralStoreSingleton.setCurrentThreadId(one.id);
  await busy(2);
  await say('Here', { root_id: one.id });
  await expect.poll(() => said.mock.calls).toHaveLength(1);
  await say('There', { root_id: two.id });
  await expect.poll(() => alerts).toEqual([expect.stringContaining(': Thread in: Boats ')]);
});

test('no alert tells of a message that has got through or was deleted by then', async () => {
  await busy(2);
  await Promise.all([say('late'), say('deleted')]);
  void retryFailedPost(server.url, await findPost('late'));
  await removePost(server.url, await findPost('deleted'));
  await pause(2500);
  expect([alerts, await unconfirmed()]).toEqual([[], []]);
});

test('a message whose answer takes long counts as failed until it comes', async () => {
  await fault('POST', 'posts$', { delay: 1500 });
  const sent = say('slow');
  await expect.poll(unconfirmed).toEqual(['slow 0']);
  await expect.poll(unconfirmed).toEqual(['slow 1']);
  await sent;
  expect([await unconfirmed(), alerts]).toEqual([[], []]);
});

test.each([
  ['deleted', discardPost],
  ['taken back for a change', returnToDraft],
])('a message that was %s while it was still on its way doesn’t stay with the others', async (_, takeBack) => {
  await fault('POST', 'posts$', { delay: 1500 });
  const sent = say('rash');
  await expect.poll(unconfirmed).toEqual(['rash 1']);
  await takeBack(server.url, await findPost('rash'));
  await sent;
  expect(await arrived()).not.toContain('rash');
});

test('a message that gets through while its writer is being asked what to do with it can still be deleted', async () => {
  await busy();
  await say('late');
  const asked = await findPost('late');
  await retryFailedPost(server.url, asked);
  expect(await arrived()).toContain('late');
  await discardPost(server.url, asked);
  expect(await arrived()).not.toContain('late');
});

/** Stores messages as a page leaves them that ends while they are on their way. */
async function leaveBehind(messages: Record<string, number>) {
  const { operator } = getStore();
  const [userId] = await read("select value from System where id = 'currentUserId'");
  const posts = Object.entries(messages).map(([message, time], index) => {
    const id = `${JSON.parse(userId ?? '')}:${index + 1}`;
    const times = { create_at: time, update_at: time, edit_at: 0, delete_at: 0 };
    return { id, pending_post_id: id, channel_id: getBoats().id, user_id: JSON.parse(userId ?? ''), message, ...times };
  });
  await operator.handlePosts({ actionType: '', posts: posts as ApiPost[], prepareRecordsOnly: false });
  return posts;
}

test('what the last page left on its way counts as failed after a start, unless the server has it', async () => {
  const now = Date.now();
  const [arrived] = await leaveBehind({
    arrived: now,
    'cut off': now,
    'cut off before the clock was put back': now + 3_600_000,
  });
  const under = say('under way');
  await NetworkManagerSingleton.getClient(server.url).createPost({ ...arrived, id: '' });
  const done = Promise.all([settleUnsent(server.url), settleUnsent(server.url)]);
  await pause(200); // another window may still be sending it
  expect(await unconfirmed()).toEqual(expect.arrayContaining(['arrived 0', 'cut off 0']));
  await Promise.all([done, under]);
  expect(await unconfirmed()).toEqual(['cut off 1', 'cut off before the clock was put back 1']);
  await expect.poll(() => alerts).toEqual(['2 messages not sent: Boats']);
});

test('a new connection finds messages that the server has though their answer was lost', async () => {
  const client = NetworkManagerSingleton.getClient(server.url);
  const { createPost: send } = client;
  vi.spyOn(client, 'createPost').mockImplementationOnce(async (post) => {
    await send(post);
    throw new Error('lost');
  });
  vi.spyOn(client, 'getPosts').mockRejectedValueOnce(new Error('offline'));
  await say('arrived');
  await busy();
  await say('refused');
  expect(await unconfirmed()).toEqual(['arrived 1', 'refused 1']);
  await settleUnsent(server.url);
  expect(await unconfirmed()).toEqual(['refused 1']);
});
