import { Navigation } from '@platform/navigation/navigation';
import { AppState, DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { markChannelAsViewed } from '@/actions/local/channel';
import { updateDraftMessage } from '@/actions/local/draft';
import { markPostAsUnread } from '@/actions/remote/change_post';
import { handleKickFromChannel, joinChannel, leaveChannel } from '@/actions/remote/channel_membership';
import { markChannelAsRead, switchToChannelById, switchToPenultimateChannel } from '@/actions/remote/channel_switch';
import { saveChoiceOfThreads } from '@/actions/remote/crt';
import { getLoadingTeamChannelsSubject } from '@/actions/remote/load_channels';
import { openMissingChannel } from '@/actions/remote/missing_channel';
import { fetchPostsForChannel, fetchPostThread } from '@/actions/remote/post';
import { refreshChannel } from '@/actions/remote/refresh_channel';
import { createPost } from '@/actions/remote/send_post';
import { openTestConnection } from '@/actions/testing/test_connection';
import { handleConfigChangedEvent } from '@/actions/websocket/system';
import { ClientError } from '@/client/rest/client_error';
import { Events, Screens } from '@/constants';
import { toMilliseconds } from '@/constants/duration';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import {
  resetLastFullSync,
  setCurrentChannelId,
  setCurrentTeamAndChannelId,
  setLastFullSync,
  setLastUserSync,
} from '@/database/operator/system_values';
import { addTeamToTeamHistory } from '@/database/operator/visited_places';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getRecentPostsInChannel } from '@/database/queries/post';
import {
  getCurrentChannelId,
  getCurrentTeamId,
  getLastFullSync,
  getLastUserSync,
  getTeamHistory,
} from '@/database/queries/system';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiRole } from '@/types/role';
import type { ApiTeam } from '@/types/team';
import { isTablet } from '@/utils/device';
import { entry } from './entry';
import { handleReconnect } from './reconnect';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/websocket/relay_socket', async () => (await import('@/actions/testing/test_platform')).sockets);
vi.mock('@/utils/log');
vi.mock('@/utils/device', { spy: true });

const { server, signIn, read, fault, getStore, settle, countRequests } = openTestConnection();

type Person = Awaited<ReturnType<typeof server.signIn>>;
let ann: Person;
let bob: Person;

beforeEach(async () => {
  await server.control('config', { CollapsedThreads: 'disabled' });
  await signIn();
  await settle();
  [ann, bob] = await Promise.all([server.signIn('ann'), server.signIn('bob')]);
});

afterEach(async () => {
  await settle();
  NavigationStoreSingleton.reset();
  vi.mocked(isTablet).mockReset();
});

/** As if the device were offline. */
const disconnect = () => WebsocketManagerSingleton.closeAll();

const sync = () => handleReconnect(server.url);

const setDisplay = (name: string, value: string) =>
  bob.ask('PUT', '/users/me/preferences', [{ user_id: bob.id, category: 'display_settings', name, value }]);

/** The unread counts of all channels, by the server. */
async function countOnServer(): Promise<string[]> {
  const [channels, memberships] = await Promise.all([
    bob.ask<ApiChannel[]>('GET', '/users/me/channels'),
    bob.ask<ApiChannelMembership[]>('GET', '/users/me/channel_members?per_page=200'),
  ]);
  const members = new Map(memberships.map((member) => [member.channel_id, member]));
  const counts = channels.map(({ id, name, total_msg_count = 0 }) => {
    const unread = total_msg_count - (members.get(id)?.msg_count ?? 0);
    return `${name} ${unread} ${members.get(id)?.mention_count}`;
  });
  return counts.sort();
}

const countOnDevice = async () =>
  (
    await read(`select c.name, case when is_unread then message_count else 0 end, mentions_count
                from MyChannel m join Channel c using (id) where c.delete_at = 0`)
  ).sort();

test('after a login the store holds what the server lists, and nothing seems to load any more', async () => {
  const teams = await bob.ask<ApiTeam[]>('GET', '/users/me/teams');
  expect(await countOnDevice()).toEqual(await countOnServer());
  expect(await read('select id from MyTeam')).toEqual(teams.map(({ id }) => id));
  expect(await read('select count(*) from Category')).not.toEqual(['0']);
  expect(getLoadingTeamChannelsSubject(server.url).value).toBe(0);
  const lastSync = await getLastFullSync(getStore().database);
  expect(lastSync).toBeGreaterThan(0);
  await expect.poll(() => getLastUserSync(getStore().database)).toBe(lastSync);
});

test('what happened meanwhile is there afterwards', async () => {
  disconnect();
  const [boats, events, board] = await Promise.all(['boats', 'events', 'board'].map((name) => ann.channel(name)));
  if (!boats || !events || !board) throw new Error('The harbour has changed');
  await ann.post(boats.id, 'One');
  await ann.post(boats.id, '@bob two');
  await ann.post(events.id, 'Three');
  await ann.ask('DELETE', `/channels/${board.id}/members/${bob.id}`);
  const about = { team_id: boats.team_id, name: 'new', display_name: 'New', type: 'O' };
  const { id } = await ann.ask<ApiChannel>('POST', '/channels', about);
  await ann.ask('POST', `/channels/${id}/members`, { user_id: bob.id });
  await server.control('config', { SiteName: 'Renamed' });

  expect(await sync()).toBeUndefined();
  expect(await countOnDevice()).toEqual(await countOnServer());
  expect(await read("select value from Config where id = 'SiteName'")).toEqual(['Renamed']);
  const isFetched = () => read("select message from Post where message = '@bob two'");
  await expect.poll(isFetched).toHaveLength(1);
});

test('a team that was archived meanwhile is gone with its channels, also the last one', async () => {
  const { team_id: harbour } = await ann.channel('boats');
  const { id: pier } = await ann.ask<ApiTeam>('POST', '/teams', { name: 'pier', display_name: 'Pier' });
  await ann.ask('POST', `/teams/${pier}/members`, { user_id: bob.id });
  await setCurrentTeamAndChannelId(getStore().operator, pier, '');
  const archiveMissed = async (teamId: string) => {
    await expect.poll(() => read(`select id from Channel where team_id = '${teamId}'`)).not.toEqual([]);
    await settle();
    disconnect();
    await ann.ask('DELETE', `/teams/${teamId}`);
    await sync();
    await settle();
    expect(await read(`select id from Channel where team_id = '${teamId}'`)).toEqual([]);
    return read('select id from MyTeam');
  };
  expect(await archiveMissed(pier)).toEqual([harbour]);
  expect(await getCurrentTeamId(getStore().database)).toBe(harbour);
  expect(await archiveMissed(harbour)).toEqual([]);

  await Navigation.setRoot({ name: Screens.HOME });
  await Navigation.showModal({ name: Screens.SERVER });
  const close = vi.spyOn(Navigation, 'dismissModal');
  await sync();
  expect(close).not.toHaveBeenCalled(); // what somebody without a team has open stays
});

test.each(['/users/me/teams$', '/users/me/channels', '/channel_members'])(
  'who has a channel open stays there when the server once answers %s with an empty list',
  async (path) => {
    const { id, team_id } = await ann.channel('boats');
    await setCurrentTeamAndChannelId(getStore().operator, team_id, id);
    await Navigation.setRoot({ name: Screens.CHANNEL });
    const left = vi.fn();
    const listening = DeviceEventEmitter.addListener(Events.LEAVE_TEAM, left);
    onTestFinished(() => listening.remove());
    await fault('GET', path, { status: 200, body: [] });
    await sync();
    expect(left).not.toHaveBeenCalled();
    expect(await getCurrentChannelId(getStore().database)).toBe(id);
  },
);

test('a role that has changed meanwhile allows what it does now', async () => {
  disconnect();
  const [role] = await ann.ask<ApiRole[]>('POST', '/roles/names', ['system_user']);
  await ann.ask('PUT', `/roles/${role?.id}/patch`, { permissions: ['create_team'] });
  await sync();
  await expect.poll(() => read("select permissions from Role where name = 'system_user'")).toEqual(['["create_team"]']);
});

test('the channel on screen gets its member count and bookmarks, though nobody switched to it', async () => {
  const { id, team_id } = await ann.channel('boats');
  await setCurrentTeamAndChannelId(getStore().operator, team_id, id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  await sync();
  await settle();
  expect(await read('select id from ChannelInfo where member_count > 0')).toEqual([id]);
  expect(await read('select display_name from ChannelBookmark order by 1')).toEqual(['Slipway plan', 'Tides']);
});

test('a load of which any part fails changes nothing, and the next one brings all', async () => {
  disconnect();
  const boats = await ann.channel('boats');
  await ann.post(boats.id, 'Missed');
  const before = await countOnDevice();
  const lastSync = await getLastFullSync(getStore().database);
  for (const path of ['/config/client', '/users/me/preferences', '/users/me/teams$', '/channel_members']) {
    await fault('GET', path, { status: 400 });
    expect(await sync()).toBeInstanceOf(Error);
  }
  expect(await countOnDevice()).toEqual(before);
  expect(await getLastFullSync(getStore().database)).toBe(lastSync);
  expect(getLoadingTeamChannelsSubject(server.url).value).toBe(0);
  expect(await sync()).toBeUndefined();
  expect(await countOnDevice()).toEqual(await countOnServer());
});

test('a busy server is asked again for nothing but what it has refused', async () => {
  const client = NetworkManagerSingleton.getClient(server.url);
  const busy = new ClientError(server.url, { message: 'Later', url: '/', status_code: 429, retry_after: 1 });
  const resync = vi.spyOn(WebsocketManagerSingleton, 'resync');
  const getChannel = vi.spyOn(client, 'getChannel').mockRejectedValueOnce(busy).mockRejectedValueOnce(busy);
  await refreshChannel(server.url, (await ann.channel('boats')).id);
  expect(getChannel).toHaveBeenCalledTimes(3);
  expect(resync).not.toHaveBeenCalled();
  resync.mockRestore();

  await settle();
  const getCategories = vi.spyOn(client, 'getCategories').mockRejectedValueOnce(busy);
  expect(await sync()).toBeUndefined();
  expect(getCategories.mock.calls.length).toBe(1 + (await read('select id from MyTeam')).length);
  expect(await countRequests('/config/client')).toBe(1);

  getCategories.mockRejectedValueOnce(busy);
  expect(await handleReconnect(server.url, 'Login')).toBe(busy); // its spinner doesn't wait
  await setLastFullSync(getStore().operator, 0);
  getCategories.mockRejectedValueOnce(busy);
  expect(await handleReconnect(server.url, 'Login')).toBeUndefined(); // a first login shows its first team by now
});

test('a busy server that doesn’t say how things stand in the open channel still hears what is read there', async () => {
  await settle();
  expect(await sync()).toBeUndefined();
  const { id } = await ann.channel('boats');
  const client = NetworkManagerSingleton.getClient(server.url);
  const busy = new ClientError(server.url, { message: 'Later', url: '/', status_code: 429, retry_after: 60_000 });
  vi.spyOn(client, 'getChannel').mockRejectedValueOnce(busy).mockRejectedValueOnce(busy);
  await fault('POST', 'view$', { delay: 500 });
  const onRead = vi.fn();
  void markChannelAsRead(server.url, id).then(onRead);
  await expect.poll(() => countRequests('/view')).toBe(1);
  await ann.post(id, 'Written meanwhile');
  await expect.poll(() => onRead.mock.calls).toHaveLength(1);
});

test('what a load had prepared before it failed is stored by the next one', async () => {
  disconnect();
  const boats = await ann.channel('boats');
  await ann.ask('PUT', `/channels/${boats.id}/patch`, { display_name: 'Ships' });
  await server.control('config', { SiteName: 'Renamed' });
  await setDisplay('use_military_time', 'false');
  await sync();
  await ann.ask('PUT', `/channels/${boats.id}/patch`, { display_name: 'Yachts' });
  await server.control('config', { SiteName: 'Marina' });
  await setDisplay('use_military_time', 'true');
  const { database, operator } = getStore();
  const held = await Promise.all(
    ['Channel', 'Config', 'Preference'].map((table) => database.get(table).query().fetch()),
  );
  vi.spyOn(operator, 'batchRecordsInSlices').mockRejectedValueOnce(new Error('failed before the write'));
  expect(await sync()).toBeInstanceOf(Error);

  expect(await sync()).toBeUndefined();
  expect(
    await read(`select display_name from Channel where name = 'boats'
                union all select value from Config where id = 'SiteName'
                union all select value from Preference where name = 'use_military_time'`),
  ).toEqual(['Yachts', 'Marina', 'true']);
  expect(held.flat().flatMap(({ changedColumns }) => changedColumns)).toEqual([]);
});

test('a channel that was marked as unread here and then read elsewhere is no longer unread by hand', async () => {
  const boats = await ann.channel('boats');
  const { id } = await ann.post(boats.id, 'Later');
  await fetchPostsForChannel(server.url, boats.id);
  await markPostAsUnread(server.url, id);
  await expect.poll(() => read('select id from MyChannel where manually_unread')).toEqual([boats.id]);
  await settle();
  disconnect();
  await bob.ask('POST', '/channels/members/me/view', { channel_id: boats.id });
  await sync();
  expect(await read('select id from MyChannel where manually_unread')).toEqual([]);
});

test('conversations take the form of names that was chosen meanwhile', async () => {
  const names = () => read("select display_name from Channel where type in ('D', 'G') order by id");
  await expect.poll(names).toContain('ann');
  const before = await names();
  disconnect();
  await setDisplay('name_format', 'full_name');
  await sync();
  await expect.poll(async () => (await names()).filter((name) => before.includes(name))).toEqual([]);
});

test('messages that come while an older answer is on its way are counted', async () => {
  const boats = await ann.channel('boats');
  await bob.ask('POST', '/channels/members/me/view', { channel_id: boats.id });
  await fault('GET', '/channel_members', { delay: 300 });
  const synced = sync();
  await new Promise((resolve) => setTimeout(resolve, 150));
  await ann.post(boats.id, '@bob now');
  await synced;
  await settle();
  expect(await countOnDevice()).toEqual(await countOnServer());
  expect(await countOnDevice()).toContain('boats 1 1');
});

test('who joins and leaves channels while an older list of them is on its way is where the server says', async () => {
  const [board, boats] = await Promise.all([ann.channel('board'), ann.channel('boats')]);
  await ann.ask('DELETE', `/channels/${board.id}/members/${bob.id}`);
  await settle();
  await fault('GET', '/users/me/channels', { delay: 300 });
  const synced = sync();
  await new Promise((resolve) => setTimeout(resolve, 150));
  await ann.ask('POST', `/channels/${board.id}/members`, { user_id: bob.id });
  await ann.ask('DELETE', `/channels/${boats.id}/members/${bob.id}`);
  await synced;
  await settle();
  expect(await countOnDevice()).toEqual(await countOnServer());
  expect(await read(`select id from Channel where id in ('${board.id}', '${boats.id}')`)).toEqual([board.id]);
});

test('a channel that is joined and opened while an older list is on its way stays open', async () => {
  const { team_id } = await ann.channel('boats');
  const { id } = await ann.ask<ApiChannel>('POST', '/channels', {
    team_id,
    name: 'new',
    display_name: 'New',
    type: 'O',
  });
  await settle();
  const left = vi.fn();
  const listening = DeviceEventEmitter.addListener(Events.LEAVE_CHANNEL, left);
  const client = NetworkManagerSingleton.getClient(server.url);
  const { getAllChannelsFromAllTeams: ask } = client;
  vi.spyOn(client, 'getAllChannelsFromAllTeams').mockImplementationOnce(async (...question) => {
    const answer = await ask(...question);
    await joinChannel(server.url, team_id, { channelId: id });
    await setCurrentTeamAndChannelId(getStore().operator, team_id, id);
    await Navigation.setRoot({ name: Screens.CHANNEL });
    return answer;
  });
  expect(await sync()).toBeUndefined();
  listening.remove();
  expect(left).not.toHaveBeenCalled();
  expect(await getCurrentChannelId(getStore().database)).toBe(id);
});

test.each([
  ['isn’t told of a removal', { isTaken: true, told: [] }],
  ['is told if the server hasn’t heard of it and somebody removes them later', { isTaken: false, told: ['Boats'] }],
])('who leaves a channel and closes the app at once %s', async (_, { isTaken, told }) => {
  const boats = await ann.channel('boats');
  const remove = () => ann.ask('DELETE', `/channels/${boats.id}/members/${bob.id}`);
  await setCurrentTeamAndChannelId(getStore().operator, boats.team_id, boats.id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  disconnect();
  let answer = () => {};
  const request = vi.spyOn(NetworkManagerSingleton.getClient(server.url), 'removeFromChannel');
  request.mockReturnValueOnce(new Promise((resolve) => (answer = () => resolve({ status: 'OK' }))));
  const leaving = leaveChannel(server.url, boats.id);
  await expect.poll(() => request).toHaveBeenCalled();

  await DatabaseManagerSingleton.initServerDatabase(server.url); // a new start reads everything anew
  const heard: string[] = [];
  const listening = DeviceEventEmitter.addListener(Events.LEAVE_CHANNEL, (name) => heard.push(name));
  if (!isTaken) await sync();
  await remove();
  await sync();
  listening.remove();
  expect(heard).toEqual(told);
  answer();
  await leaving;
});

test('a channel that was left unheard goes, though its row is written while the list is on its way', async () => {
  const boats = await ann.channel('boats');
  disconnect();
  await ann.ask('DELETE', `/channels/${boats.id}/members/${bob.id}`);
  await fault('GET', '/users/me/channels', { delay: 500 });
  const synced = sync();
  await expect.poll(() => countRequests('/users/me/channels')).toBeGreaterThan(0);
  const channels = [{ ...boats, display_name: 'Ships', update_at: Date.now() }];
  await getStore().operator.handleChannel({ channels, prepareRecordsOnly: false });
  await synced;
  await expect.poll(() => read(`select id from Channel where id = '${boats.id}'`)).toEqual([]);
});

test.each([
  ['the posts of the open channel', 'GET', '/posts', "select 1 from Post where message = 'Missed'"],
  ['the replies of the open thread', 'GET', 'skipFetchThreads', "select 1 from Post where message = 'Answer'"],
  ['the roles', 'POST', '/roles/names', "select 1 from Role where name = 'channel_admin'"],
])('%s are asked for again when they fail to come after a load', async (_what, method, path, sql) => {
  const { id, team_id } = await ann.channel('boats');
  await server.control('config', { CollapsedThreads: 'always_on' });
  const { id: root_id } = await ann.post(id, 'Question');
  await settle();
  await setCurrentTeamAndChannelId(getStore().operator, team_id, id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  await Navigation.push({ name: Screens.THREAD });
  EphemeralStoreSingleton.setCurrentThreadId(root_id);
  disconnect();
  await ann.post(id, 'Answer', { root_id });
  await ann.post(id, 'Missed');
  await ann.ask('PUT', `/channels/${id}/members/${bob.id}/schemeRoles`, { scheme_user: true, scheme_admin: true });
  await server.control('sockets', { action: 'forget' });
  await fault(method, path, { status: 500, times: 99 });
  await WebsocketManagerSingleton.openAll('WebSocket Reconnect');
  await expect.poll(() => countRequests(path)).toBeGreaterThan(0);
  await settle();
  expect(await read(sql)).toEqual([]);
  await server.control('calm');
  await expect.poll(() => read(sql)).toEqual(['1']);
});

test.each([
  ['with replies from before the last load', toMilliseconds({ days: 1 })],
  ['that is younger than the last load', 0],
])('an open thread %s gets what it missed, though a later reply came first', async (_age, passed) => {
  await server.control('config', { CollapsedThreads: 'always_on' });
  await settle();
  const boats = await ann.channel('boats');
  const { id: root_id } = await ann.post(boats.id, 'Root');
  const seen = await ann.post(boats.id, 'Seen', { root_id });
  await fetchPostThread(server.url, root_id);
  await settle();
  disconnect();
  await setLastFullSync(getStore().operator, seen.create_at + passed);
  await Navigation.setRoot({ name: Screens.THREAD });
  EphemeralStoreSingleton.setCurrentThreadId(root_id);
  await ann.post(boats.id, 'Missed', { root_id });
  const live = await ann.post(boats.id, 'Live', { root_id });
  await getStore().operator.handlePosts({ actionType: 'RECEIVED_IN_THREAD', posts: [live], prepareRecordsOnly: false });
  await sync();
  const readReplies = () => read(`select message from Post where root_id = '${root_id}' order by create_at`);
  await expect.poll(readReplies).toEqual(['Seen', 'Missed', 'Live']);
});

test('reading a channel waits for the load that is due, which tells how much is new there', async () => {
  const { id } = await ann.channel('boats');
  disconnect();
  await server.control('sockets', { action: 'forget' });
  for (const text of ['one', 'two']) await ann.post(id, text);
  const reading = markChannelAsRead(server.url, id);
  await WebsocketManagerSingleton.openAll('WebSocket Reconnect');
  await reading;
  expect(await read(`select message_count from MyChannel where id = '${id}'`)).toEqual(['2']);
});

test('who opens a channel while it is being loaded still hears how much is new there', async () => {
  const { id, team_id } = await ann.channel('boats');
  disconnect();
  await server.control('sockets', { action: 'forget' });
  for (const text of ['one', 'two']) await ann.post(id, text);
  await fault('GET', 'channel_members', { delay: 300 });
  await fault('GET', `/channels/${id}/members/me`, { delay: 300 });
  const loading = WebsocketManagerSingleton.openAll('WebSocket Reconnect');
  await expect.poll(() => countRequests('channel_members')).toBe(1);
  await setCurrentTeamAndChannelId(getStore().operator, team_id, id);
  await fetchPostsForChannel(server.url, id);
  await markChannelAsViewed(server.url, id);
  await markChannelAsRead(server.url, id);
  await loading;
  await settle();
  expect(await read(`select message_count from MyChannel where id = '${id}'`)).toEqual(['2']);
});

test('what is new in the open channel doesn’t wait for a slow answer about its counts', async () => {
  const { id, team_id } = await ann.channel('boats');
  await setCurrentTeamAndChannelId(getStore().operator, team_id, id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  disconnect();
  await ann.post(id, 'Missed');
  await fault('GET', `/channels/${id}/members/me`, { delay: 2900 });
  const onRefreshed = vi.fn();
  void refreshChannel(server.url, id).then(onRefreshed);
  const syncing = sync();
  await expect.poll(() => read("select id from Post where message = 'Missed'")).toHaveLength(1);
  expect(onRefreshed).not.toHaveBeenCalled();
  await syncing;
});

test('a channel that the user leaves before its new messages come stays unread', async () => {
  const [boats, events] = await Promise.all(['boats', 'events'].map((name) => ann.channel(name)));
  if (!boats || !events) throw new Error('The harbour has changed');
  const enter = ({ id, team_id }: ApiChannel) => setCurrentTeamAndChannelId(getStore().operator, team_id, id);
  await enter(boats);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  disconnect();
  await ann.post(boats.id, '@bob, look');
  await fault('GET', `/channels/${boats.id}/posts`, { delay: 500 });
  const syncing = sync();
  await expect.poll(() => countRequests(`/channels/${boats.id}/posts`)).toBe(1);
  await enter(events);
  await syncing;
  await settle();
  const member = await bob.ask<ApiChannelMembership>('GET', `/channels/${boats.id}/members/me`);
  expect(member.mention_count).toBe(1);
});

const { reset, setTabletPane, setVisibleTab } = NavigationStoreSingleton;
const inBackground = (isAway: boolean) =>
  vi.spyOn(AppState, 'currentState', 'get').mockReturnValue(isAway ? 'background' : 'active');

test.each([
  ['the drafts have replaced', () => setTabletPane(Screens.GLOBAL_DRAFTS), reset],
  ['is behind another tab', () => setVisibleTab(Screens.MENTIONS), reset],
  ['is in the background', () => inBackground(true), () => inBackground(false)],
  ['comes only after the login', reset, reset],
])('a tablet reads the channel beside its list, but not one that %s', async (_where, hide, show) => {
  vi.mocked(isTablet).mockReturnValue(true);
  const { id, team_id } = await ann.channel('boats');
  const mentions = async () => (await bob.ask<ApiChannelMembership>('GET', `/channels/${id}/members/me`)).mention_count;
  await setCurrentTeamAndChannelId(getStore().operator, team_id, id);
  disconnect();
  await ann.post(id, '@bob, look');
  await Navigation.setRoot({ name: Screens.HOME });
  hide();
  await sync();
  await settle();
  expect(await mentions()).toBeGreaterThan(0);

  show();
  await Navigation.setRoot({ name: Screens.HOME });
  await sync();
  await expect.poll(mentions).toBe(0);
});

test('a device whose clock is hours ahead hears of a name that has changed while it didn’t listen', async () => {
  disconnect();
  await setLastUserSync(getStore().operator, Date.now() + toMilliseconds({ hours: 10 }));
  await ann.ask('PUT', '/users/me/patch', { last_name: 'Harbourmaster' });
  await sync();
  await expect.poll(() => read(`select last_name from User where id = '${ann.id}'`)).toEqual(['Harbourmaster']);
});

test('changes to people are asked for from the last load on that has brought them, whatever came in between', async () => {
  const { database, operator } = getStore();
  const day = toMilliseconds({ days: 1 });
  const longAgo = Date.now() - 5 * day;
  const getProfiles = vi.spyOn(NetworkManagerSingleton.getClient(server.url), 'getProfilesByIds');
  const askSince = async () => {
    getProfiles.mockClear();
    await sync();
    await settle();
    return getProfiles.mock.calls.flatMap(([, options]) => options?.since ?? []);
  };
  await setLastUserSync(operator, longAgo);
  await fault('POST', '/users/ids', { status: 400 });
  expect(await askSince()).toEqual([longAgo - day]);
  await operator.batchRecords(await resetLastFullSync(operator), 'test');
  expect(await askSince()).toEqual([longAgo - day]);
  await expect.poll(() => getLastUserSync(database)).toBeGreaterThan(longAgo);

  await setLastUserSync(operator, 0); // as an earlier release leaves it
  expect(await askSince()).toEqual([1]);
});

test('a channel that was archived long ago can still be read', async () => {
  const boats = await ann.channel('boats');
  await setCurrentTeamAndChannelId(getStore().operator, boats.team_id, boats.id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  await ann.ask('DELETE', `/channels/${boats.id}`);
  await settle();
  disconnect();
  const left = vi.fn();
  const listening = DeviceEventEmitter.addListener(Events.LEAVE_CHANNEL, left);
  vi.setSystemTime(Date.now() + toMilliseconds({ days: 2 }));
  await setLastFullSync(getStore().operator, Date.now());
  expect(await sync()).toBeUndefined();
  vi.useRealTimers();
  listening.remove();
  expect(left).not.toHaveBeenCalled();
  expect(await read(`select name from Channel where id = '${boats.id}' and delete_at > 0`)).toEqual(['boats']);
  expect(await getCurrentChannelId(getStore().database)).toBe(boats.id);
});

test('an archived channel goes that was restored and left while the device didn’t listen', async () => {
  const { id } = await ann.channel('boats');
  const stored = () => read(`select delete_at > 0 from Channel where id = '${id}'`);
  await ann.ask('DELETE', `/channels/${id}`);
  await expect.poll(stored).toEqual(['1']);
  disconnect();
  await ann.ask('POST', `/channels/${id}/restore`);
  await ann.ask('DELETE', `/channels/${id}/members/${bob.id}`);
  await sync();
  await expect.poll(stored).toEqual([]);
});

test('who was taken out of several teams comes to one that is left, and never back', async () => {
  const [home = ''] = await read('select id from MyTeam');
  await addTeamToTeamHistory(getStore().operator, home, { prepareRecordsOnly: false });
  const lost: ApiTeam[] = [];
  for (const name of ['pier', 'quay']) {
    const team = await ann.ask<ApiTeam>('POST', '/teams', { name, display_name: name, type: 'O' });
    await ann.ask('POST', `/teams/${team.id}/members`, { team_id: team.id, user_id: bob.id });
    await expect.poll(() => read('select name from Team')).toContain(name);
    await settle();
    await addTeamToTeamHistory(getStore().operator, team.id, { prepareRecordsOnly: false });
    await setCurrentTeamAndChannelId(getStore().operator, team.id, '');
    lost.push(team);
  }
  disconnect();
  for (const { id } of lost) await ann.ask('DELETE', `/teams/${id}/members/${bob.id}`);

  const left = vi.fn();
  const listening = DeviceEventEmitter.addListener(Events.LEAVE_TEAM, left);
  expect(await sync()).toBeUndefined();
  listening.remove();
  expect(left).toHaveBeenCalledExactlyOnceWith('quay');
  expect(await getCurrentTeamId(getStore().database)).toBe(home);
  expect(await getTeamHistory(getStore().database)).toEqual([home]);
  expect(await read('select id from Team')).toEqual([home]);
});

test('who was moved to a new team finds a channel of it open on a tablet', async () => {
  vi.mocked(isTablet).mockReturnValue(true);
  const [home = ''] = await read('select id from MyTeam');
  const boats = await ann.channel('boats');
  await setCurrentTeamAndChannelId(getStore().operator, home, boats.id);
  disconnect();
  const { id } = await ann.ask<ApiTeam>('POST', '/teams', { name: 'pier', display_name: 'Pier', type: 'O' });
  await ann.ask('POST', `/teams/${id}/members`, { team_id: id, user_id: bob.id });
  await ann.ask('DELETE', `/teams/${home}/members/${bob.id}`);

  expect(await sync()).toBeUndefined();
  expect(await getCurrentTeamId(getStore().database)).toBe(id);
  const open = await getCurrentChannelId(getStore().database);
  expect(await read(`select name from Channel where id = '${open}'`)).toEqual(['town-square']);
});

/** Gives the open channel. Beside it, `logbook`, `repairs` and `events` were visited. */
async function visitOnTablet() {
  vi.mocked(isTablet).mockReturnValue(true);
  for (const name of ['logbook', 'repairs', 'events', 'boats']) {
    await switchToChannelById(server.url, (await ann.channel(name)).id);
  }
  await settle();
  disconnect();
  return ann.channel('boats');
}

const lose = async (name: string) => ann.ask('DELETE', `/channels/${(await ann.channel(name)).id}/members/${bob.id}`);

const openChannel = async () =>
  read(`select name from Channel where id = '${await getCurrentChannelId(getStore().database)}'`);

const comeFromPhone = async () => {
  await setCurrentChannelId(getStore().operator, '');
  await lose('boats');
  await sync();
  await openMissingChannel();
};

test.each([
  ['who leaves a channel', leaveChannel],
  ['who closes an archived channel', (url: string) => switchToPenultimateChannel(url)],
  ['who is removed from a channel', handleKickFromChannel],
  ['who has lost their last channel on a phone', comeFromPhone],
])('on a tablet, %s comes to the one before that they are still in', async (_, goBack) => {
  const { id } = await visitOnTablet();
  await lose('events');
  await sync();
  await goBack(server.url, id);
  await expect.poll(openChannel).toEqual(['repairs']);
});

test('who looks at another tab of a tablet while two channels are found lost has none of them open', async () => {
  await visitOnTablet();
  NavigationStoreSingleton.setVisibleTab(Screens.SEARCH);
  for (const name of ['events', 'boats']) await lose(name);
  await sync();
  await expect.poll(openChannel).toEqual(['repairs']);
});

test('what the user has none of any more is gone after a load: preferences, and teams with their channels', async () => {
  await setDisplay('use_military_time', 'true');
  await expect.poll(() => read('select name from Preference')).toContain('use_military_time');
  await settle();
  disconnect();
  const { team_id } = await ann.channel('boats');
  await bob.ask('POST', '/users/me/preferences/delete', await bob.ask('GET', '/users/me/preferences'));
  await ann.ask('DELETE', `/teams/${team_id}/members/${bob.id}`);
  expect(await sync()).toBeUndefined();
  const stored = 'select name from Preference union all select id from MyTeam union all select id from Channel';
  expect(await read(`${stored} where team_id != ''`)).toEqual([]);
});

const choose = (value: string) => setDisplay('collapsed_reply_threads', value);

test('a choice of collapsed threads that the server overrules leaves the stored messages alone', async () => {
  await server.control('config', { CollapsedThreads: 'always_on' });
  const boats = await ann.channel('boats');
  await fetchPostsForChannel(server.url, boats.id);
  await settle();
  disconnect();
  await choose('off');
  const stored = await read('select id from Post');
  for (let times = 0; times < 3; times++) expect(await sync()).toBeUndefined();
  await settle();
  expect(await read('select id from Post')).toEqual(expect.arrayContaining(stored));
});

test('switched on elsewhere, collapsed threads have all loaded anew but what nobody else has', async () => {
  await server.control('config', { CollapsedThreads: 'default_off' });
  const boats = await ann.channel('boats');
  await fetchPostsForChannel(server.url, boats.id);
  await fault('POST', '/posts$', { status: 500 });
  await createPost(server.url, { channel_id: boats.id, message: 'Unsent' });
  await settle();
  disconnect();
  await choose('on');
  const stored = await read('select count(*) from Post');
  await fault('GET', '/users/me/teams$', { status: 400 });
  expect(await sync()).toBeInstanceOf(Error);
  expect(await read('select count(*) from Post')).toEqual(stored);

  expect(await sync()).toBeUndefined();
  expect(await read('select message from Post where id = pending_post_id')).toEqual(['Unsent']);
  expect(await read("select count(*) from Post where message <> 'Unsent'")).toEqual(['0']);
  expect(await read('select count(*) from MyChannel')).not.toEqual(['0']);
  await fetchPostsForChannel(server.url, boats.id);
  const [newest, ...others] = await getRecentPostsInChannel(getStore().database, boats.id);
  expect([newest?.message, others.length > 3]).toEqual(['Unsent', true]);
});

test('what a load brings doesn’t switch back the collapsed threads that the user switches off meanwhile', async () => {
  await server.control('config', { CollapsedThreads: 'default_off' });
  await choose('on');
  await sync();
  await settle();
  await fault('GET', '/users/me/teams$', { delay: 500 });
  const loading = entry(server.url, { teamId: '', channelId: '' }, { since: 0 });
  await expect.poll(() => countRequests('/users/me/teams')).toBeGreaterThan(0);
  expect(await saveChoiceOfThreads(server.url, { userId: bob.id, isOn: false })).toEqual({});
  expect((await loading).error).toBeUndefined();
  expect(await getIsCRTEnabled(getStore().database)).toBe(false); // also as an open channel reads it before the load ends
  EphemeralStoreSingleton.setEnablingCRT(false);
});

test('a channel that opens while a load is being stored has its replies, though collapsed threads are the new default', async () => {
  await server.control('config', { CollapsedThreads: 'default_off' });
  await sync();
  await settle();
  disconnect();
  await server.control('config', { CollapsedThreads: 'default_on' });
  await choose('off');
  const boats = await ann.channel('boats');
  const { id: root_id } = await ann.post(boats.id, 'Root');
  await ann.post(boats.id, 'Reply', { root_id });
  const { operator } = getStore();
  const write = operator.batchRecordsInSlices.bind(operator);
  vi.spyOn(operator, 'batchRecordsInSlices').mockImplementationOnce(async (...batch) => {
    await fetchPostsForChannel(server.url, boats.id);
    return write(...batch);
  });
  expect(await sync()).toBeUndefined();
  expect(await read(`select message from Post where root_id = '${root_id}'`)).toEqual(['Reply']);
});

test.each([
  ['closed', true],
  ['open', false],
])('replies join the history when an administrator ends collapsed threads while the app is %s', async (_, isClosed) => {
  const boats = await ann.channel('boats');
  disconnect();
  const { id: root_id } = await ann.post(boats.id, 'Root');
  await ann.post(boats.id, 'Reply', { root_id });
  await ann.post(boats.id, 'Last');
  await server.control('config', { CollapsedThreads: 'always_on' });
  await sync();
  await fetchPostsForChannel(server.url, boats.id);
  await updateDraftMessage({ serverUrl: server.url, channelId: boats.id, rootId: root_id }, 'Typed');
  await settle();
  expect(await read('select message from Post')).not.toContain('Reply');

  await server.control('config', { CollapsedThreads: 'disabled' });
  const config = await bob.ask('GET', '/config/client?format=old');
  await (isClosed
    ? sync()
    : handleConfigChangedEvent(server.url, { event: 'config_changed', broadcast: {}, seq: 1, data: { config } }));
  await settle();
  await fetchPostsForChannel(server.url, boats.id);
  const history = await getRecentPostsInChannel(getStore().database, boats.id);
  expect(history.slice(0, 3).map(({ message }) => message)).toEqual(['Last', 'Reply', 'Root']);
  expect(await read('select message from Draft')).toEqual(['Typed']);
});
