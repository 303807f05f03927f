import { Navigation } from '@platform/navigation/navigation';
import { DeviceEventEmitter } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { leaveChannel } from '@/actions/remote/channel_membership';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { createPost, settleUnsent } from '@/actions/remote/send_post';
import { openTestChannels } from '@/actions/testing/test_channels';
import { leaveCallIn, registerCalls, userLeftChannelErr } from '@/calls/calls';
import { callsCodeWith, hasJustEnded, myselfLeftCall, newCurrentCall } from '@/calls/testing/test_calls';
import { Events, Screens } from '@/constants';
import { setCurrentChannelId, setLastFullSync } from '@/database/operator/system_values';
import { getCurrentChannelId } from '@/database/queries/system';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import type { ApiChannel } from '@/types/channel';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';
import { handleMultipleChannelsViewedEvent } from './channel';
import { handleWebSocketEvent } from './events';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/utils/device');
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBob, getBoats, read, fault, hear, namesIn, requests, collapseThreads } =
  openTestChannels();

const stored = (name: string) =>
  read(`select c.type, c.display_name from Channel c join MyChannel m using (id) where c.name = '${name}'`);
const idOf = async (name: string) => (await getAnn().ask<{ id: string }>('GET', `/users/username/${name}`)).id;
const makeChannel = (by: ReturnType<typeof getAnn>, name: string) =>
  by.ask<ApiChannel>('POST', '/channels', { team_id: getBoats().team_id, name, display_name: name, type: 'O' });

test('a channel made on another device, or by whoever adds the user, comes into the list with its posts', async () => {
  await makeChannel(getBob(), 'pier');
  await hear('channel_created');
  const slip = await makeChannel(getAnn(), 'slip');
  await getAnn().post(slip.id, 'welcome');
  await getAnn().ask('POST', `/channels/${slip.id}/members`, { user_id: getBob().id });
  await hear('user_added');
  expect((await namesIn('channels')).slice(0, 2)).toEqual(['slip', 'pier']);
  await expect.poll(() => read("select message from Post where message = 'welcome'")).toEqual(['welcome']);
});

test('who is added and removed at once is out, whatever was told of the channel between', async () => {
  await collapseThreads(true);
  const { id } = await makeChannel(getAnn(), 'slip');
  await getAnn().ask('POST', `/channels/${id}/members`, { user_id: getBob().id });
  await getAnn().ask('PUT', `/channels/${id}/patch`, { header: 'new' });
  await getAnn().post(id, '@bob', { root_id: (await getAnn().post(id, 'root')).id });
  await getAnn().fetch('DELETE', `/channels/${id}/members/${getBob().id}`);
  await hear('user_removed');
  expect(await read(`select id from Channel where id = '${id}' union select id from Thread`)).toEqual([]);
});

test('a direct message from someone else has a name and a place', async () => {
  const { name } = await getAnn().ask<ApiChannel>('POST', '/channels/direct', [await idOf('uma'), getAnn().id]);
  expect(await stored(name)).toEqual([]);

  const uma = await server.signIn('uma');
  const direct = await uma.ask<ApiChannel>('POST', '/channels/direct', [uma.id, getBob().id]);
  await hear('direct_added');
  expect(await stored(direct.name)).toEqual(['D uma']);

  const group = await uma.ask<ApiChannel>('POST', '/channels/group', [await idOf('dan'), getBob().id]);
  await hear('group_added');
  expect(await stored(group.name)).toEqual(['G dan, uma']);
  expect((await namesIn('direct_messages'))[0]).toBe(group.name);
});

test('a first message that is written while its group is being fetched counts once', async () => {
  const uma = await server.signIn('uma');
  const { id } = await uma.ask<ApiChannel>('POST', '/channels/group', [await idOf('dan'), getBob().id]);
  await fault('GET', 'members/me$', { drop: true });
  const added = hear('group_added');
  await expect.poll(requests).toContain(`GET /channels/${id}/members/me`);
  await new Promise((resolve) => setTimeout(resolve, 100)); // the channel may be asked for at the same time
  await uma.post(id, 'Tide is in');
  await Promise.all([added, hear('posted')]);
  expect(await read(`select mentions_count from MyChannel where id = '${id}'`)).toEqual(['1']);
});

test('others come and go, of which an open list of members is told', async () => {
  const wanted = await idOf('gus');
  const told: boolean[] = [];
  const listener = DeviceEvents.addListener(Events.CHANNEL_MEMBER_CHANGED, ({ isMember }) => told.push(isMember));
  const isMember = () => read(`select user_id from ChannelMembership where user_id = '${wanted}'`);
  const repairs = await getAnn().channel('repairs');
  const count = () => read(`select member_count from ChannelInfo where id = '${repairs.id}'`);
  await setCurrentChannelId(getStore().operator, repairs.id);
  await getAnn().ask('POST', `/channels/${repairs.id}/members`, { user_id: wanted });
  await hear('user_added');
  await expect.poll(count).toEqual(['24']);
  expect(await isMember()).toEqual([wanted]);
  expect(await read(`select username from User where id = '${wanted}'`)).toEqual(['gus']);
  await getAnn().fetch('DELETE', `/channels/${repairs.id}/members/${wanted}`);
  await hear('user_removed');
  expect(await isMember()).toEqual([]);
  await expect.poll(count).toEqual(['23']);
  expect(told).toEqual([true, false]);
  listener.remove();
});

test.each([
  ['who is removed from the open channel', 'is told', getAnn, false, ['Boats'], []],
  ['who is removed during its call', 'hears of both at once', getAnn, true, [], ['user was removed from channel']],
  ['who has left it on another device', 'hears of the call alone', getBob, true, [], ['user has left channel']],
])('%s %s', async (_, __, getRemover, isInCall, news, reasons) => {
  const { id } = getBoats();
  const told: string[] = [];
  const { remove } = DeviceEventEmitter.addListener('LEAVE_CHANNEL', (name) => told.push(name));
  const leaveCall = vi.fn();
  registerCalls(async () => callsCodeWith({ leaveCall }));
  if (isInCall) newCurrentCall({ serverUrl: server.url, channelId: id }, getBob().id);
  await setCurrentChannelId(getStore().operator, id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  await getRemover().fetch('DELETE', `/channels/${id}/members/${getBob().id}`);
  await hear('user_removed');
  expect([told, await stored('boats')]).toEqual([news, []]);
  expect(leaveCall.mock.calls).toEqual(reasons.map((reason) => [new Error(reason)]));
  registerCalls(undefined);
  NavigationStoreSingleton.reset();
  remove();
});

test('who is removed from another channel just as a tablet opens that in place of a lost one finds a third', async () => {
  vi.mocked(isTablet).mockReturnValue(true);
  onTestFinished(() => void vi.mocked(isTablet).mockReturnValue(false));
  for (const name of ['logbook', 'repairs', 'events', 'boats'])
    await switchToChannelById(server.url, (await getAnn().channel(name)).id);
  await Navigation.setRoot({ name: Screens.CHANNEL });
  NavigationStoreSingleton.setVisibleTab(Screens.HOME);
  for (const name of ['boats', 'events'])
    await getAnn().fetch('DELETE', `/channels/${(await getAnn().channel(name)).id}/members/${getBob().id}`);
  const removals = () => getBob().events.filter(({ event }) => event === 'user_removed');
  await expect.poll(removals).toHaveLength(2);
  const [first, second] = removals().map((message) => () => handleWebSocketEvent(server.url, message));
  const switched = new Promise((resolve) => {
    const listener = DeviceEventEmitter.addListener(Events.CHANNEL_SWITCH, () => {
      listener.remove();
      resolve(second?.());
    });
  });
  await Promise.all([first?.(), switched]);
  const openId = await getCurrentChannelId(getStore().database);
  expect(await read(`select name from Channel where id = '${openId}'`)).toEqual(['repairs']);
  NavigationStoreSingleton.reset();
});

test('while the server is slow to let the user out of a channel, they hear what is said where others leave', async () => {
  const [boats, photos] = [getBoats(), await getAnn().channel('photos')];
  const uma = await server.signIn('uma');
  await fault('DELETE', 'members', { delay: 2000 });
  const leaving = leaveChannel(server.url, photos.id);
  await expect.poll(() => getBob().events.map(({ event }) => event)).toContain('user_removed');
  await uma.fetch('DELETE', `/channels/${boats.id}/members/${uma.id}`);
  await getAnn().post(boats.id, 'Quick');
  const heard = hear('posted');
  await expect.poll(() => read("select message from Post where message = 'Quick'"), { timeout: 1500 }).not.toEqual([]);
  await Promise.all([leaving, heard]);
});

test('whoever loses a call because its channel is archived is told so elsewhere, and nobody else', async () => {
  const told: string[] = [];
  const { remove } = DeviceEventEmitter.addListener(Events.CHANNEL_ARCHIVED, (name) => told.push(name));
  registerCalls(async () => callsCodeWith({ hasJustEnded }));
  newCurrentCall({ serverUrl: server.url, channelId: getBoats().id }, getBob().id);
  leaveCallIn(server.url, getBoats().id, userLeftChannelErr); // loads the code
  myselfLeftCall();
  for (const name of ['repairs', 'boats']) {
    await getAnn().fetch('DELETE', `/channels/${(await getAnn().channel(name)).id}`);
    await hear('channel_deleted');
  }
  expect(told).toEqual(['Boats']);
  registerCalls(undefined);
  remove();
});

test('a channel is renamed, made private, archived, and comes back', async () => {
  const { id } = getBoats();
  const configs = [{ id: 'ExperimentalViewArchivedChannels', value: 'false' }];
  await getStore().operator.handleConfigs({ configs, prepareRecordsOnly: false });
  await getAnn().ask('PUT', `/channels/${id}/patch`, { display_name: 'Ships', header: 'new', purpose: 'why' });
  await hear('channel_updated');
  expect(await read(`select header, purpose from ChannelInfo where id = '${id}'`)).toEqual(['new why']);
  await getAnn().ask('PUT', `/channels/${id}/privacy`, { privacy: 'P' });
  await hear('channel_converted');
  await expect.poll(() => stored('boats')).toEqual(['P Ships']);
  await getAnn().fetch('DELETE', `/channels/${id}`);
  await hear('channel_deleted');
  expect(await stored('boats')).toEqual([]);
  await getAnn().ask('POST', `/channels/${id}/restore`);
  await hear('channel_restored');
  expect(await stored('boats')).toEqual(['P Ships']);
});

test.each([
  ['in a channel that is archived', 'channel_deleted', () => `/channels/${getBoats().id}`],
  ['in a channel that is left', 'user_removed', () => `/channels/${getBoats().id}/members/${getBob().id}`],
  ['in a team that is archived', 'delete_team', () => `/teams/${getBoats().team_id}`],
  ['in a team that is left', 'leave_team', () => `/teams/${getBoats().team_id}/members/${getBob().id}`],
])('an unsent message %s becomes a draft', async (_, event, getPath) => {
  const { id: channel_id } = getBoats();
  await settleUnsent(server.url); // as after each start
  await setLastFullSync(getStore().operator, 1);
  await fault('POST', 'posts$', { status: 403 });
  await createPost(server.url, { channel_id, message: 'Who sails?' });
  await getAnn().fetch('DELETE', getPath());
  await hear(event);
  await expect.poll(() => read('select channel_id, message from Draft')).toEqual([`${channel_id} Who sails?`]);
  await expect.poll(() => read("select id from Post where message = 'Who sails?'")).toEqual([]);
});

test('a group message that has become a channel moves to its team', async () => {
  const [id = ''] = await read("select id from Channel where type = 'G'");
  await setCurrentChannelId(getStore().operator, id);
  await getStore().operator.handleSystem({ systems: [{ id: 'currentTeamId', value: '' }], prepareRecordsOnly: false });
  const { team_id } = getBoats();
  const names = { name: 'night-watch', display_name: 'Night watch' };
  await getBob().ask('POST', `/channels/${id}/convert_to_channel`, { team_id, ...names });
  await hear('channel_updated');
  expect((await namesIn('channels'))[0]).toBe('night-watch');
  expect(await read("select value from System where id = 'currentTeamId'")).toEqual([JSON.stringify(team_id)]);
});

test('what is read elsewhere is read here; a channel that is before the user keeps its line of new messages', async () => {
  const { id } = getBoats();
  const repairs = await getBob().channel('repairs');
  const namesWhere = (is: string) =>
    read(`select c.name from MyChannel join Channel c using (id) where ${is} order by 1`);
  const readElsewhere = async (...ids: string[]) => {
    const sql = 'update MyChannel set is_unread = (id in (?1, ?2)), last_viewed_at = (id in (?1, ?2))';
    const { database } = getStore();
    await database.write(() => database.execute([{ sql, args: [id, repairs.id] }], ['MyChannel']), 'unread');
    const [channel_id, prev_channel_id] = ids;
    await getBob().ask('POST', '/channels/members/me/view', { channel_id, prev_channel_id });
    await hear(ids.length > 1 ? 'multiple_channels_viewed' : 'channel_viewed');
    return { unread: await namesWhere('is_unread'), withLine: await namesWhere('last_viewed_at = 1') };
  };
  await setCurrentChannelId(getStore().operator, id);
  expect(await readElsewhere(id)).toEqual({ unread: ['repairs'], withLine: ['repairs'] });
  await Navigation.setRoot({ name: 'Channel' });
  expect(await readElsewhere(id)).toEqual({ unread: ['repairs'], withLine: ['boats', 'repairs'] });
  const data = { channel_times: { [repairs.id]: 1 } };
  await handleMultipleChannelsViewedEvent(server.url, { event: '', data, broadcast: {}, seq: 0 });
  expect(await namesWhere('is_unread')).toEqual([]);
  expect(await readElsewhere(id, repairs.id)).toEqual({ unread: [], withLine: ['boats'] });
  Navigation.reset();
});

test('one’s own roles and settings follow', async () => {
  const { id } = getBoats();
  const member = `/channels/${id}/members/${getBob().id}`;
  await getAnn().fetch('PUT', `${member}/schemeRoles`, { body: { scheme_user: true, scheme_admin: true } });
  await getBob().fetch('PUT', `${member}/notify_props`, { body: { mark_unread: 'mention' } });
  const isAboutMember = (event: string) => event === 'channel_member_updated';
  await expect.poll(() => getBob().heard.filter(isAboutMember)).toHaveLength(2);
  await hear('channel_member_updated');
  expect(
    await read(`select m.roles, s.notify_props like '%"mark_unread":"mention"%' from MyChannel m
      join MyChannelSettings s using (id) where m.id = '${id}'`),
  ).toEqual(['channel_user channel_admin 1']);
  expect(await read("select name from Role where name = 'channel_admin'")).toEqual(['channel_admin']);
});
