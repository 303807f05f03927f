import { ConnectionError } from '@platform/http/connection_error';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toggleFavoriteChannel } from '@/actions/remote/category';
import { acknowledgePost, markPostAsUnread, unacknowledgePost } from '@/actions/remote/change_post';
import { updateChannelNotifyProps } from '@/actions/remote/channel';
import { markChannelAsRead, switchToChannelById } from '@/actions/remote/channel_switch';
import { fetchPostById } from '@/actions/remote/post';
import * as preferences from '@/actions/remote/preference';
import { addReaction, removeReaction } from '@/actions/remote/reaction';
import { setStatus } from '@/actions/remote/status';
import { updateThreadFollowing } from '@/actions/remote/thread_following';
import { markThreadAsRead } from '@/actions/remote/thread_reading';
import { openTestConnection } from '@/actions/testing/test_connection';
import { line, lost, mendLine, refusal } from '@/actions/testing/test_line';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { ApiCategories } from '@/types/category';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPost } from '@/types/post';
import type { ApiPreference } from '@/types/preference';
import type { ApiThread } from '@/types/thread';
import type { ApiUser, ApiUserStatus } from '@/types/user';
import { sendWishes, wish } from './wish';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_line')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/websocket/relay_socket', async () => (await import('@/actions/testing/test_platform')).sockets);
vi.mock('@/utils/log');

const { server, signIn, read, settle, answerAlert, fault, getStore } = openTestConnection();

type Me = Awaited<ReturnType<typeof server.signIn>>;

/** A setting that is either on or off. It is off at first. */
interface Choice {
  choose(isOn: boolean): Promise<unknown>;
  onDevice(): Promise<boolean>;
  onServer(): Promise<boolean>;
  /** The path of the requests that tell the server. */
  path: RegExp;
}

let me: Me;
/** In the channel "boats". */
let post: ApiPost;

const preference = (category: string, name: string, on: string): Choice => ({
  choose: (isOn) => preferences.savePreference(server.url, [{ user_id: me.id, category, name, value: isOn ? on : '' }]),
  onDevice: async () => (await read(`select value from Preference where name = '${name}'`))[0] === on,
  onServer: async () => (await findOnServer(category, name))?.value === on,
  path: /preferences/,
});

const findOnServer = async (category: string, name: string) =>
  (await me.ask<ApiPreference[]>('GET', '/users/me/preferences')).find(
    (one) => one.category === category && one.name === name,
  );

const boats = () => me.channel('boats');

const reaction: Choice = {
  choose: (isOn) => (isOn ? addReaction : removeReaction)(server.url, post.id, 'smile'),
  onDevice: async () => (await read(`select id from Reaction where post_id = '${post.id}'`)).length > 0,
  onServer: async () => Boolean((await me.ask<unknown[]>('GET', `/posts/${post.id}/reactions`))?.length),
  path: /reactions/,
};

const choices: Record<string, Choice> = {
  status: {
    choose: (isOn) => setStatus(server.url, { status: isOn ? 'dnd' : 'online' }),
    onDevice: async () => (await read(`select status from User where id = '${me.id}'`))[0] === 'dnd',
    onServer: async () => (await me.ask<ApiUserStatus>('GET', '/users/me/status')).status === 'dnd',
    path: /status$/,
  },
  'muted channel': {
    choose: async (isOn) =>
      updateChannelNotifyProps(server.url, (await boats()).id, { mark_unread: isOn ? 'mention' : 'all' }),
    onDevice: async () =>
      (await read(`select notify_props from MyChannelSettings where id = '${(await boats()).id}'`))
        .join()
        .includes('"mark_unread":"mention"'),
    onServer: async () =>
      (await me.ask<ApiChannelMembership>('GET', `/channels/${(await boats()).id}/members/me`)).notify_props
        .mark_unread === 'mention',
    path: /notify_props$/,
  },
  keywords: {
    choose: (isOn) => wish(server.url, { kind: 'notify_props', value: { mention_keys: isOn ? 'boat' : '' } }),
    onDevice: async () =>
      (await read(`select notify_props from User where id = '${me.id}'`)).join().includes('"mention_keys":"boat"'),
    onServer: async () => (await me.ask<ApiUser>('GET', '/users/me')).notify_props?.mention_keys === 'boat',
    path: /patch$/,
  },

  clock: preference('display_settings', 'use_military_time', 'true'),
  'saved post': {
    choose: (isOn) => (isOn ? preferences.savePostPreference : preferences.deleteSavedPost)(server.url, 'p1'),
    onDevice: async () => (await read(`select id from Preference where name = 'p1'`)).length > 0,
    onServer: async () => Boolean(await findOnServer('flagged_post', 'p1')),
    path: /preferences/,
  },

  reaction,

  favorite: {
    choose: async (isOn) =>
      isOn === (await choices.favorite?.onDevice()) ? {} : toggleFavoriteChannel(server.url, (await boats()).id),
    onDevice: async () => {
      const places = 'CategoryChannel p join Category c on c.id = p.category_id';
      return (
        (await read(`select c.type from ${places} where p.channel_id = '${(await boats()).id}'`))[0] === 'favorites'
      );
    },
    onServer: async () => {
      const { id, team_id } = await boats();
      const { categories } = await me.ask<ApiCategories>('GET', `/users/me/teams/${team_id}/channels/categories`);
      return categories.some(({ type, channel_ids }) => type === 'favorites' && channel_ids.includes(id));
    },
    path: /categories$/,
  },

  'followed thread': {
    choose: (isOn) => updateThreadFollowing(server.url, post.id, { following: isOn }),
    onDevice: async () => (await read(`select is_following from Thread where id = '${post.id}'`))[0] === '1',
    onServer: async () =>
      me
        .ask<ApiThread>('GET', `/users/me/teams/${(await boats()).team_id}/threads/${post.id}`)
        .then(({ is_following }) => Boolean(is_following)),
    path: /following$/,
  },

  acknowledgement: {
    choose: (isOn) => (isOn ? acknowledgePost : unacknowledgePost)(server.url, post.id),
    onDevice: async () => (await read(`select metadata from Post where id = '${post.id}'`)).join().includes(me.id),
    onServer: async () => (await me.ask<ApiPost>('GET', `/posts/${post.id}`)).metadata?.acknowledgements?.length === 1,
    path: /ack$/,
  },
};

beforeEach(async () => {
  await signIn({ loginId: 'ann' });
  await settle();
  await sendWishes(server.url); // unread direct messages open by themselves, which is a wish too
  me = await server.signIn('ann');
  post = await me.post((await boats()).id, 'Ready?');
  await settle();
});

afterEach(async () => {
  mendLine();
  await settle();
});

async function loseLine() {
  line.isDown = true;
  WebsocketManagerSingleton.closeAll();
  await pause(50); // until the app notices that it is offline
}

async function regainLine() {
  mendLine();
  await WebsocketManagerSingleton.openAll('WebSocket Reconnect');
}

/** Changes how the first request that sends the choice is answered. */
function once({ path }: Pick<Choice, 'path'>, trouble: (send: () => Promise<Response>) => Promise<Response>) {
  line.onChange = (requested, send) => {
    if (!path.test(requested)) return undefined;
    line.onChange = undefined;
    return trouble(send);
  };
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

const openWishes = () => read("select id from System where id like 'wish %'");

/** Waits until no wish is open, then compares device and server. */
async function expectBoth({ onDevice, onServer }: Choice, { isOn }: { isOn: boolean }) {
  await expect.poll(openWishes).toEqual([]);
  await settle();
  expect([await onDevice(), await onServer()]).toEqual([isOn, isOn]);
}

test.each(Object.entries(choices))('%s: it arrives, or the person is told', async (_, choice) => {
  const { choose, onDevice, onServer } = choice;

  // The first choice is slow, the second one isn't.
  once(choice, (send) => pause(300).then(send));
  await choose(true);
  await choose(false);
  await expectBoth(choice, { isOn: false });

  // The server refuses it.
  once(choice, async () => refusal());
  await choose(true);
  await expect.poll(() => answerAlert()).toMatch(/^[A-Z].*: No right/);
  await expectBoth(choice, { isOn: false });

  // The answer is lost.
  once(choice, (send) => send().then(() => Promise.reject(lost())));
  await choose(true);
  await expectBoth(choice, { isOn: true });

  // There is no connection, and the app is closed meanwhile.
  await loseLine();
  await choose(false);
  expect(await onDevice()).toBe(false);
  await DatabaseManagerSingleton.initServerDatabase(server.url); // a new start reads everything anew
  expect(await onServer()).toBe(true);
  await regainLine();
  await expectBoth(choice, { isOn: false });
});

test('what was chosen when the server had ended the session arrives after the next login', async () => {
  const left = [reaction, choices['followed thread'], choices.keywords].filter((choice) => choice !== undefined);
  await loseLine();
  for (const { choose } of left) await choose(true);
  await DatabaseManagerSingleton.deleteServerDatabase(server.url, { keepUnsent: true });
  mendLine();
  await signIn({ loginId: 'ann' });
  for (const choice of left) await expectBoth(choice, { isOn: true });
  expect(answerAlert()).toBeUndefined();
});

async function isUnreadOnServer(channelId: string) {
  const channel = await me.ask<ApiChannel>('GET', `/channels/${channelId}`);
  const member = await me.ask<ApiChannelMembership>('GET', `/channels/${channelId}/members/me`);
  return (member.msg_count_root ?? 0) < (channel.total_msg_count_root ?? 0);
}

test('what was read without a connection is read everywhere with the next one, except where more has come', async () => {
  const [{ id, team_id }, photos, cleo] = await Promise.all([boats(), me.channel('photos'), server.signIn('cleo')]);
  /** The unread channels, then the number of unread replies. */
  const onDevice = async () => [
    ...(await read(`select name from MyChannel join Channel using (id)
      where is_unread and id in ('${id}', '${photos.id}') order by name`)),
    ...(await read(`select unread_replies from Thread where id = '${post.id}'`)),
  ];
  const onServer = async () => {
    const thread = await me.ask<ApiThread>('GET', `/users/me/teams/${team_id}/threads/${post.id}`);
    const names = [(await isUnreadOnServer(id)) && 'boats', (await isUnreadOnServer(photos.id)) && 'photos'].filter(
      Boolean,
    );
    return [...names, String(thread.unread_replies)];
  };
  const both = async () => [await onDevice(), await onServer()];
  await cleo.post(photos.id, 'Seen');
  await cleo.post(id, 'Seen');
  await cleo.post(id, 'Seen', { root_id: post.id });
  await settle();

  await loseLine();
  for (const channelId of [id, photos.id]) await switchToChannelById(server.url, channelId);
  await markThreadAsRead(server.url, post.id);
  await pause(200);
  expect(await both()).toEqual([['0'], ['boats', 'photos', '1']]);

  await cleo.post(photos.id, 'Unseen');
  await cleo.post(id, 'Unseen', { root_id: post.id });
  await regainLine();
  await expect.poll(onServer).toEqual(['photos', '1']);
  await settle();
  expect(await both()).toEqual([
    ['photos', '1'],
    ['photos', '1'],
  ]);
});

test.each([
  ['marks it as unread', { isNew: false }],
  ['reads later replies', { isNew: true }],
])('a thread read offline stays as another device leaves it, which %s meanwhile', async (_, { isNew }) => {
  const [{ id, team_id }, cleo] = await Promise.all([boats(), server.signIn('cleo')]);
  const thread = `/users/me/teams/${team_id}/threads/${post.id}`;
  const unread: Choice = {
    choose: () => markThreadAsRead(server.url, post.id),
    onDevice: async () => (await read(`select unread_replies from Thread where id = '${post.id}'`))[0] === '1',
    onServer: async () => (await me.ask<ApiThread>('GET', thread)).unread_replies !== 0,
    path: /read\/\d+$/,
  };
  const reply = await cleo.post(id, 'Seen', { root_id: post.id });
  await expect.poll(unread.onDevice).toBe(true);
  if (!isNew) {
    await unread.choose(false);
    await expectBoth(unread, { isOn: false });
  }

  once(unread, async () => inTrouble(503)); // without a line, the request would be repeated for seconds
  await unread.choose(false);
  await pause(200);
  await loseLine();
  if (isNew) {
    const later = await cleo.post(id, 'Later', { root_id: post.id });
    await me.ask('PUT', `${thread}/read/${later.create_at}`);
  } else await me.ask('POST', `${thread}/set_unread/${reply.id}`);
  await server.control('sockets', { action: 'forget' }); // a resumed connection would repeat what was missed
  await regainLine();
  await expectBoth(unread, { isOn: !isNew });
});

test.each([
  ['is read everywhere, though the server was too busy at first', { status: 503, unread: 0 }],
  ['is forgotten if the server no longer shows it', { status: 404, unread: 1 }],
])('a thread that was read before the app was closed %s', async (_, { status, unread }) => {
  const [{ id, team_id }, cleo] = await Promise.all([boats(), server.signIn('cleo')]);
  const { create_at } = await cleo.post(id, 'Seen', { root_id: post.id });
  const neverSent = new Promise<void>(() => {});
  await wish(server.url, { kind: 'thread_reading', subject: post.id, value: { until: create_at }, after: neverSent });
  await settle();
  await fault('GET', `threads/${post.id}`, { status });
  await sendWishes(server.url, { afterLoad: true });
  await expect.poll(openWishes).toEqual([]);
  const thread = await me.ask<ApiThread>('GET', `/users/me/teams/${team_id}/threads/${post.id}`);
  expect(thread.unread_replies).toBe(unread);
});

test('a channel read offline, which somebody has left since, is as unread on the device as on the server', async () => {
  const [{ id }, cleo] = await Promise.all([boats(), server.signIn('cleo')]);
  await cleo.post(id, 'Seen');
  await settle();
  await loseLine();
  await switchToChannelById(server.url, id);
  await pause(200);
  await cleo.ask('DELETE', `/channels/${id}/members/${cleo.id}`); // a line tells of it, which doesn't count
  await regainLine();
  const onDevice = async () => (await read(`select is_unread from MyChannel where id = '${id}'`))[0] === '1';
  await expect.poll(onDevice).toBe(true);
  expect(await isUnreadOnServer(id)).toBe(true);
});

test('what is marked as unread stays so, though reading it needed another try', async () => {
  const { id } = await boats();
  const { id: newId } = await (await server.signIn('cleo')).post(id, 'New');
  await settle();
  once({ path: /view$/ }, () => Promise.reject(lost()));
  await markChannelAsRead(server.url, id);
  await markPostAsUnread(server.url, newId);
  const isUnread: Choice = {
    ...reaction,
    onDevice: async () => (await read(`select is_unread from MyChannel where id = '${id}'`))[0] === '1',
    onServer: async () => isUnreadOnServer(id),
  };
  await pause(1500); // everything is loaded anew
  await expectBoth(isUnread, { isOn: true });

  await markChannelAsRead(server.url, id); // what a new message does while the channel is on screen
  await expectBoth(isUnread, { isOn: true });
  await switchToChannelById(server.url, id);
  await expectBoth(isUnread, { isOn: false });
});

test('a notification setting chosen offline leaves alone what another device has chosen meanwhile', async () => {
  await loseLine();
  await choices.keywords?.choose(true);
  const { notify_props } = await me.ask<ApiUser>('GET', '/users/me');
  await me.ask('PUT', '/users/me/patch', { notify_props: { ...notify_props, push: 'none' } });
  await wish(server.url, { kind: 'email', value: { email: 'false' } });
  await regainLine();
  const onServer = async () => (await me.ask<ApiUser>('GET', '/users/me')).notify_props;
  await expect.poll(onServer).toMatchObject({ mention_keys: 'boat', push: 'none', email: 'false' });
});

test('all channels become favorites that were chosen without a connection', async () => {
  const names = ['boats', 'photos', 'off-topic', 'town-square'];
  const chosen = await Promise.all(names.map(async (name) => (await me.channel(name)).id));
  await loseLine();
  for (const id of chosen) await toggleFavoriteChannel(server.url, id);
  await regainLine();
  const onServer = async () => {
    const path = `/users/me/teams/${(await boats()).team_id}/channels/categories`;
    const { categories } = await me.ask<ApiCategories>('GET', path);
    return categories.find(({ type }) => type === 'favorites')?.channel_ids.toSorted();
  };
  await expect.poll(onServer).toEqual(chosen.toSorted());
  await settle();
  const places = 'CategoryChannel p join Category c on c.id = p.category_id';
  const onDevice = await read(`select p.channel_id from ${places} where c.type = 'favorites'`);
  expect([onDevice.toSorted(), await onServer()]).toEqual([chosen.toSorted(), chosen.toSorted()]);
});

test('a second choice beats a first one that needs another try', async () => {
  const choice = preference('display_settings', 'use_military_time', 'true');
  once(choice, () => Promise.reject(lost()));
  await choice.choose(true);
  await pause(100);
  await choice.choose(false);
  await expectBoth(choice, { isOn: false });
});

test('what another device chooses while the answer is on its way holds, though the device is still storing it', async () => {
  const choice = preference('display_settings', 'use_military_time', 'true');
  WebsocketManagerSingleton.closeAll();
  once(choice, async (send) => {
    const answer = await send();
    const preferences = [{ user_id: me.id, category: 'display_settings', name: 'use_military_time', value: '' }];
    await me.ask('PUT', '/users/me/preferences', preferences);
    await getStore().operator.handlePreferences({ preferences, prepareRecordsOnly: false });
    return answer;
  });
  await choice.choose(true);
  await expectBoth(choice, { isOn: false });
});

test('what another device undoes after the server has taken it stays undone, though a later choice is on its way', async () => {
  const [first, second] = ['p1', 'p2'].map((id) => preference('flagged_post', id, 'true'));
  if (!first || !second) throw new Error('no choices');
  let answer = () => {};
  const mayAnswer = new Promise<void>((resolve) => (answer = resolve));
  once(first, async (send) => {
    await second.choose(true);
    once(second, (sendSecond) => mayAnswer.then(sendSecond));
    return send();
  });
  await first.choose(true);
  await expect.poll(first.onServer).toBe(true);
  await pause(100);
  await me.ask('POST', '/users/me/preferences/delete', [
    { user_id: me.id, category: 'flagged_post', name: 'p1', value: '' },
  ]);
  await expect.poll(first.onDevice).toBe(false);
  answer();
  await expectBoth(second, { isOn: true });
  expect(await first.onDevice()).toBe(false);
});

test('a post that comes from the server meanwhile doesn’t undo a reaction', async () => {
  let goOn = () => {};
  const mayGoOn = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  once(reaction, (send) => mayGoOn.then(send));
  await reaction.choose(true);
  await fetchPostById(server.url, post.id);
  expect([await reaction.onDevice(), await reaction.onServer()]).toEqual([true, false]);
  goOn();
  await expectBoth(reaction, { isOn: true });
});

const inTrouble = (status: number, headers = {}) => new Response('<h1>Busy</h1>', { status, headers });

test('a server in trouble refuses nothing: what was chosen meanwhile arrives later', async () => {
  const troubled = new Map([429, 500, 502, 503, 504].map((status, at) => [Object.values(choices)[at + 3], status]));
  const begin = Date.now();
  line.onChange = (path) => {
    const [, status] = [...troubled].find(([choice]) => choice?.path.test(path)) ?? [];
    return status && Date.now() < begin + 2000 ? Promise.resolve(inTrouble(status)) : undefined;
  };
  for (const choice of troubled.keys()) await choice?.choose(true);
  await pause(2000);
  for (const choice of troubled.keys()) expect(await choice?.onDevice()).toBe(true);
  for (const choice of troubled.keys()) if (choice) await expectBoth(choice, { isOn: true });
  expect(answerAlert()).toBeUndefined();
});

test('many choices go out a few at a time, stop when the server asks for it, and hold up no new one', async () => {
  const emojis = ['+1', 'tada', 'heart', 'eyes', 'fire', 'wave', 'clap', 'rocket', 'pray', 'muscle', 'star', 'sunny'];
  await loseLine();
  for (const emoji of emojis) await addReaction(server.url, post.id, emoji);
  let [taken, refused, atOnce, most] = [0, 0, 0, 0];
  line.onChange = (path, send) => {
    if (!reaction.path.test(path)) return undefined;
    if (++taken > 6 && !refused) setTimeout(mendLine, 1500);
    if (taken > 6) return Promise.resolve(inTrouble(429, { 'retry-after': '2' })).finally(() => refused++);
    most = Math.max(most, ++atOnce);
    return send().finally(() => atOnce--);
  };
  line.isDown = false;
  await WebsocketManagerSingleton.openAll('WebSocket Reconnect');
  await expect.poll(() => refused).toBeGreaterThan(0);
  await choices.favorite?.choose(true);
  await expect.poll(() => choices.favorite?.onServer()).toBe(true);
  const onServer = async () => (await me.ask<unknown[]>('GET', `/posts/${post.id}/reactions`)).length;
  expect([await onServer(), most <= 3, refused <= 3]).toEqual([6, true, true]);
  await expect.poll(onServer).toBe(emojis.length);
});

test('choices that the server can’t take for now hold up no other one', async () => {
  const stuck = ['status', 'muted channel', 'favorite'].flatMap((name) => choices[name] ?? []);
  await loseLine();
  for (const { choose } of [...stuck, reaction]) await choose(true);
  line.onChange = (path) => (stuck.some((one) => one.path.test(path)) ? Promise.resolve(inTrouble(503)) : undefined);
  line.isDown = false;
  await WebsocketManagerSingleton.openAll('WebSocket Reconnect');
  await expect.poll(reaction.onServer).toBe(true);
});

test('a server error counts as a refusal only after a minute, as does a gateway’s; an overload never does', async () => {
  const { clock, favorite, status: away } = choices;
  if (!clock || !favorite || !away) throw new Error('Choices are missing');
  line.onChange = (path) => {
    if (away.path.test(path)) return Promise.reject(new ConnectionError('stranger', 'Not through here'));
    const status = clock.path.test(path) ? 500 : favorite.path.test(path) ? 503 : undefined;
    return status && Promise.resolve(refusal(status));
  };
  for (const { choose } of [clock, favorite, away]) await choose(true);
  for (let tries = 0; tries < 6; tries++) await sendWishes(server.url);
  const onDevice = () => Promise.all([clock, favorite, away].map((choice) => choice.onDevice()));
  expect([await onDevice(), answerAlert()]).toEqual([[true, true, true], undefined]);
  const { now } = Date;
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 60_000);
  await sendWishes(server.url);
  await expect.poll(() => answerAlert()).toMatch(/No right/);
  await expect.poll(onDevice).toEqual([false, true, false]);
  vi.restoreAllMocks();
});

test('what a gateway had no patience for is found done, and isn’t sent again', async () => {
  let sent = 0;
  line.onChange = (path, send) => {
    if (!reaction.path.test(path)) return undefined;
    sent++;
    return send().then(() => inTrouble(504));
  };
  await reaction.choose(true);
  await expectBoth(reaction, { isOn: true });
  expect(sent).toBe(1);
});

test('refusals at the same time are one alert, and none tells of a thing that is gone', async () => {
  const [photos, cleo] = await Promise.all([me.channel('photos'), server.signIn('cleo')]);
  line.onChange = (path) => (/categories$|reactions$/.test(path) ? Promise.resolve(refusal()) : undefined);
  await toggleFavoriteChannel(server.url, photos.id);
  for (const emoji of ['tada', 'wave']) await addReaction(server.url, post.id, emoji);
  await expect.poll(() => answerAlert()).toBe('Favorite – Photos, Reactions: No right [OK]');
  mendLine();

  await loseLine();
  for (const name of ['reaction', 'acknowledgement', 'followed thread']) await choices[name]?.choose(true);
  await updateChannelNotifyProps(server.url, photos.id, { mark_unread: 'mention' });
  await toggleFavoriteChannel(server.url, photos.id);
  await me.ask('DELETE', `/posts/${post.id}`);
  await cleo.ask('DELETE', `/channels/${photos.id}/members/${me.id}`);
  await regainLine();
  await expect.poll(openWishes).toEqual([]);
  await pause(1500); // as long as refusals are gathered
  expect(answerAlert()).toBeUndefined();
});

test('after a refusal the device shows what holds on the server, though a part got through', async () => {
  const onServer = async () => [
    (await me.ask<ApiUser>('GET', '/users/me')).notify_props?.email,
    (await findOnServer('notifications', 'email_interval'))?.value,
  ];
  const onDevice = () =>
    read(`select json_extract(notify_props, '$.email') from User where id = '${me.id}'
      union all select value from Preference where name = 'email_interval'`);
  const choose = (email: string, email_interval: string) =>
    wish(server.url, {
      kind: 'email',
      value: { email, email_interval },
      about: { id: 'x', defaultMessage: 'E-mails' },
    });
  await choose('true', '900');
  await expect.poll(onServer).toEqual(['true', '900']);
  await settle();

  line.onChange = (path) => (/preferences/.test(path) ? Promise.resolve(refusal()) : undefined);
  await choose('false', '30');
  await expect.poll(() => answerAlert()).toMatch(/^E-mails: No right/);
  expect([await onDevice(), await onServer()]).toEqual([
    ['false', '900'],
    ['false', '900'],
  ]);

  // The server can't be asked at once.
  await fault('GET', '/preferences$', { status: 502 });
  await choose('true', '30');
  await expect.poll(() => answerAlert()).toMatch(/^E-mails: No right/);
  expect([await onDevice(), await onServer()]).toEqual([
    ['true', '900'],
    ['true', '900'],
  ]);
});

test('a choice waits as long as a gateway wants a login first, and then arrives', async () => {
  const { clock } = choices;
  if (!clock) throw new Error('The choice is missing');
  vi.spyOn(NetworkManagerSingleton.getClient(server.url), 'getMe').mockRejectedValue(lost());
  line.onChange = () => Promise.reject(new ConnectionError('stranger', 'Log in first'));
  await clock.choose(true);
  for (let tries = 0; tries < 6; tries++) await sendWishes(server.url);
  const { now } = Date;
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 60_000);
  await sendWishes(server.url);
  expect([await clock.onDevice(), answerAlert()]).toEqual([true, undefined]);
  vi.restoreAllMocks();
  mendLine();
  await sendWishes(server.url);
  await expectBoth(clock, { isOn: true });
});
