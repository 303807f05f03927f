import { Navigation } from '@platform/navigation/navigation';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { loadBefore } from '@/actions/remote/channel_pages';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { handleReconnect } from '@/actions/remote/entry/reconnect';
import { fetchPosts, fetchPostsAround, fetchPostThread } from '@/actions/remote/post';
import { openTestConnection } from '@/actions/testing/test_connection';
import { line, mendLine } from '@/actions/testing/test_line';
import { openChannelList } from '@/components/testing/open_channel';
import { Screens } from '@/constants';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import type { ApiPostList } from '@/types/post';
import { observeChannelHistory } from './channel_history';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_line')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/websocket/relay_socket', async () => (await import('@/actions/testing/test_platform')).sockets);
vi.mock('@/utils/log');

const { server, signIn, read, getStore, settle } = openTestConnection();

/** More than fit on a page, each with a reply. */
const THREADS = 65;

let bob: Awaited<ReturnType<typeof server.signIn>>;
let channelId: string;
let oldestThreadId: string;

beforeEach(async () => {
  const [ann, me] = await Promise.all([server.signIn('ann'), server.signIn('bob')]);
  bob = me;
  channelId = (await ann.channel('boats')).id;
  for (let at = 0; at < THREADS; at++) {
    const root = await ann.post(channelId, `Thread ${at}`);
    await ann.post(channelId, `Reply ${at}`, { root_id: root.id });
    if (!at) oldestThreadId = root.id;
  }
});
afterEach(() => {
  mendLine();
  NavigationStoreSingleton.reset();
});

type Choice = 'on' | 'off';

const configure = (CollapsedThreads: string) => server.control('config', { CollapsedThreads });

const choose = (value: Choice) =>
  bob.ask('PUT', '/users/me/preferences', [
    { user_id: bob.id, category: 'display_settings', name: 'collapsed_reply_threads', value },
  ]);

const SWITCHES = {
  'one person': { prepare: (was: Choice) => configure(`default_${was}`), make: choose },
  everybody: {
    prepare: (was: Choice) => configure(was === 'on' ? 'always_on' : 'disabled'),
    make: (to: Choice) => configure(to === 'on' ? 'always_on' : 'disabled'),
  },
};

const readHistory = () => firstValueFrom(observeChannelHistory(getStore().database, channelId));

/** What somebody may ask for in the channel, beside its list. */
const QUESTIONS = {
  'nothing else': async () => {},
  'the newest page': () => fetchPosts(server.url, channelId),
  async 'an older page'() {
    const [oldest] = (await readHistory()).content.posts;
    return loadBefore(server.url, channelId, { postId: oldest?.id ?? '', perPage: 60 });
  },
  'a link’s page': (was: Choice) =>
    fetchPostsAround(server.url, channelId, { postId: oldestThreadId, isCRTEnabled: was === 'on' }),
  'a thread': () => fetchPostThread(server.url, oldestThreadId),
};

test.each<[Choice, keyof typeof SWITCHES, 'offline' | 'online', keyof typeof QUESTIONS, 'during' | 'after']>([
  ['off', 'one person', 'offline', 'nothing else', 'during'],
  ['off', 'everybody', 'offline', 'nothing else', 'during'],
  ['on', 'one person', 'offline', 'nothing else', 'during'],
  ['off', 'everybody', 'offline', 'the newest page', 'after'],
  ['off', 'one person', 'online', 'the newest page', 'during'],
  ['on', 'everybody', 'online', 'the newest page', 'during'],
  ['off', 'everybody', 'online', 'an older page', 'after'],
  ['on', 'one person', 'offline', 'an older page', 'during'],
  ['off', 'one person', 'online', 'a link’s page', 'during'],
  ['on', 'everybody', 'offline', 'a link’s page', 'after'],
  ['off', 'everybody', 'online', 'a thread', 'after'],
  ['on', 'one person', 'online', 'a thread', 'during'],
])('collapsed threads go %s for %s while the device is %s; %s is answered %s the load', async (...switching) => {
  const [to, whom, connection, question, answered] = switching;
  const was = to === 'on' ? 'off' : 'on';
  await SWITCHES[whom].prepare(was);
  await signIn();
  await switchToChannelById(server.url, channelId);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  const list = openChannelList(server.url, channelId);
  await settle();

  const { asked, answer } = await askSlowly(() => QUESTIONS[question](was));
  const stored = storeSlowly(() => answered === 'during' && answer());
  if (connection === 'offline') WebsocketManagerSingleton.closeAll();
  await SWITCHES[whom].make(to);
  if (connection === 'offline') expect(await handleReconnect(server.url)).toBeUndefined();
  await stored;
  await settle();
  answer();
  await asked;
  await settle();

  (await readHistory()).postWindow.growBeyond(4 * THREADS);
  await settle();
  const shown = (await readHistory()).content.posts.map(({ message }) => message);
  const query = `per_page=200&collapsedThreads=${to === 'on'}`;
  const { order, posts } = await bob.ask<ApiPostList>('GET', `/channels/${channelId}/posts?${query}`);
  const newest = order.slice(0, shown.length).map((id) => posts[id]?.message);
  expect(shown.length).toBeGreaterThan(THREADS / 3);
  expect(shown).toEqual(newest.reverse());
  if (question === 'a link’s page' || question === 'a thread') {
    expect(await read(`select message from Post where id = '${oldestThreadId}'`)).toEqual(['Thread 0']);
  }
  list.unsubscribe();
  await settle();
});

/** Asks the server, whose answers don't arrive before `answer` is called. */
async function askSlowly(ask: () => Promise<unknown>) {
  let answer = () => {};
  line.hold = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const asked = ask();
  await settle();
  line.hold = undefined;
  return { asked, answer };
}

/** What the next load brings is stored only once nobody asks the server for anything. Calls `onStart` before that. */
function storeSlowly(onStart: () => unknown) {
  const { operator } = getStore();
  const store = operator.batchRecordsInSlices.bind(operator);
  return new Promise<void>((resolve) => {
    vi.spyOn(operator, 'batchRecordsInSlices').mockImplementationOnce(async (...records) => {
      onStart();
      await settle();
      await store(...records);
      resolve();
    });
  });
}
