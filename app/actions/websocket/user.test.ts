/*
 * Checks what a device stores and shows when the server sends events about users, statuses, roles,
 * preferences and typing. A test changes something on the test server as Ann or Bob, or has it
 * send a made-up event through `tell`, then waits with `hear` for the event and reads the result
 * from the device's database by SQL. Bob is the current user of the device, so requests through
 * `getBob().ask` act as another device of his, while imported actions such as `updateMe` act as
 * this one. Work that the handlers start without waiting for it is awaited with `expect.poll`.
 */
import { DeviceEventEmitter } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { updateDmGmDisplayName } from '@/actions/local/channel';
import { setCurrentUserStatus } from '@/actions/local/user';
import { fetchDirectChannelsInfo } from '@/actions/remote/direct_channel';
import { fetchStatusByIds, setStatus, unsetCustomStatus, updateCustomStatus } from '@/actions/remote/status';
import { updateMe } from '@/actions/remote/user';
import { openTestChannels } from '@/actions/testing/test_channels';
import { Events } from '@/constants';
import { WebsocketEvents } from '@/constants/websocket_events';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { queryChannelsByTypes } from '@/database/queries/channel';
import { getRecentCustomStatuses } from '@/database/queries/system';
import { getCurrentUser } from '@/database/queries/user';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiRole } from '@/types/role';
import type { ApiUser } from '@/types/user';
import type { WebSocketData } from '@/types/websocket';
import { getLiveCustomStatus } from '@/utils/user/user';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const {
  MEMBERROLE_UPDATED,
  PREFERENCES_CHANGED,
  ROLE_UPDATED,
  STATUS_CHANGED,
  TYPING,
  USER_ROLE_UPDATED,
  USER_UPDATED,
} = WebsocketEvents;
const { server, getStore, getAnn, getBob, getBoats, hear, read, requests } = openTestChannels();
/**
 * Sends an event without changing anything on the server. It goes to Bob, unless `broadcast` says
 * otherwise, since its entries are spread last.
 */
const tell = (event: string, data: WebSocketData, broadcast = {}) =>
  server.control('event', { event, data, broadcast: { user_id: getBob().id, ...broadcast } });
/**
 * Several columns come back as one string for the row, joined by spaces, such as "Captain all".
 */
const ofBob = (column: string) => read(`select ${column} from User where username = 'bob'`);

test('a user who changes renames conversations', async () => {
  // Stores the members first: a group message is found through its stored members when someone
  // other than the current user changes.
  await fetchDirectChannelsInfo(server.url, await queryChannelsByTypes(getStore().database, ['D', 'G']).fetch());
  await getAnn().ask('PUT', '/users/me/patch', { username: 'annie' });
  await hear(USER_UPDATED);
  // The first name is that of the direct message with Ann, the second that of a group message with
  // her and Cleo.
  expect(
    await read("select display_name from Channel where type in ('D', 'G') and display_name like '%annie%'"),
  ).toEqual(expect.arrayContaining(['annie', 'annie, cleo']));
});

test('the open channel’s members are counted anew when an account is deactivated, but not when a name changes', async () => {
  const { id } = getBoats();
  // The handler counts only the members of the current channel, so the channel must be current
  // before the event comes.
  await setCurrentChannelId(getStore().operator, id);
  const [vic] = await getBob().ask<ApiUser[]>('POST', '/users/usernames', ['vic']);
  await server.control('as', { user: 'ann', method: 'PUT', path: `/users/${vic?.id}/active`, body: { active: false } });
  await hear(USER_UPDATED);
  const count = () => read(`select member_count from ChannelInfo where id = '${id}'`);
  // The handler doesn't wait for the count, so it may be stored some time after the event was
  // heard.
  await expect.poll(count).toEqual(['23']);
  // Drops the requests noted so far. Otherwise the count that the deactivation caused would be
  // found by the check below.
  await requests();
  await getAnn().ask('PUT', '/users/me/patch', { nickname: 'Annie' });
  await hear(USER_UPDATED);
  expect(await requests()).not.toContain(`GET /channels/${id}/stats`);
});

test('the conversation with oneself follows one’s name, whichever device changes it', async () => {
  // With the same id twice, the channel's own name is made of Bob's id alone, which is how the
  // handler finds it when Bob himself changes.
  const { id } = await getBob().ask<{ id: string }>('POST', '/channels/direct', [getBob().id, getBob().id]);
  await hear('direct_added');
  const name = () => read(`select display_name from Channel where id = '${id}'`);
  expect(await name()).toEqual(['bob']);
  await updateMe(server.url, { username: 'bobby' });
  // No event is awaited here: the action itself must have renamed the conversation by the time it
  // returns. The check is soft so that the change from another device is still tried if this one
  // fails.
  expect.soft(await name()).toEqual(['bobby']);
  await getBob().ask('PUT', '/users/me/patch', { username: 'robert' });
  await hear(USER_UPDATED);
  expect(await name()).toEqual(['robert']);
});

test('a direct message that had its name before its members were stored is renamed too, and these come with a load', async () => {
  const { database, operator } = getStore();
  // Stores Ann as a user but not as a member of the conversation, so that only the channel's own
  // name, made of both ids, can lead to it.
  const users = await getBob().ask<ApiUser[]>('POST', '/users/ids', [getAnn().id]);
  await operator.handleUsers({ users, prepareRecordsOnly: false }); // as the author of a message
  await updateDmGmDisplayName(server.url); // as after a change of the name format
  // `c` is the alias that `ofAnn` gives to the channel, so this counts the members of the channel
  // found there.
  const members = '(select count(*) from ChannelMembership where channel_id = c.id)';
  const ofAnn = (what: string) =>
    read(`select ${what} from Channel c where type = 'D' and name like '%${getAnn().id}%'`);
  expect(await ofAnn('display_name')).toEqual(['ann']);

  await getAnn().ask('PUT', '/users/me/patch', { username: 'annie' });
  await hear(USER_UPDATED);
  expect.soft(await ofAnn('display_name')).toEqual(['annie']);

  await fetchDirectChannelsInfo(server.url, await queryChannelsByTypes(database, ['D']).fetch());
  expect(await ofAnn(members)).toEqual(['2']);
});

test('the current user’s record is fetched whole when the news lacks the settings, and older news count for nothing', async () => {
  await getBob().ask('PUT', '/users/me/patch', { nickname: 'Captain', notify_props: { push: 'all' } });
  await requests();
  // Has no `notify_props`, which makes the handler fetch the whole record. The time lies a second
  // ahead because news no later than the stored record is dropped.
  const record = { id: getBob().id, username: 'bob', update_at: Date.now() + 1000, nickname: 'Captain' };
  await tell(USER_UPDATED, { user: record });
  // With an `update_at` of 1 this is older than the stored record, so "Boy" must not appear.
  await tell(USER_UPDATED, { user: { ...record, update_at: 1, nickname: 'Boy' } });
  await hear(USER_UPDATED);
  expect(await ofBob("nickname, json_extract(notify_props, '$.push')")).toEqual(['Captain all']);
  expect(await requests()).toContain('GET /users/me');

  // Has the settings, so it is stored as it is, without a request. It lacks `roles`, in place of
  // which the handler takes the stored ones, and these must still be there afterwards.
  const withoutRoles = { ...record, update_at: Date.now() + 2000, nickname: 'Skipper', notify_props: { push: 'all' } };
  await tell(USER_UPDATED, { user: withoutRoles });
  await hear(USER_UPDATED);
  expect(await ofBob('nickname, roles')).toEqual(['Skipper system_user']);
});

test('a slow answer to a chosen status doesn’t undo the one chosen since', async () => {
  const client = NetworkManagerSingleton.getClient(server.url);
  // Does nothing until the mocked request starts and puts its own `resolve` here. The request then
  // stays open until the test calls this.
  let answer = () => {};
  vi.spyOn(client, 'updateStatus').mockImplementation(
    (status) => new Promise((resolve) => (answer = () => resolve(status))),
  );
  const away = { user_id: getBob().id, status: 'away', manual: true, last_activity_at: Date.now() };
  // Not awaited yet, since it can't end before `answer` is called. Meanwhile "dnd" is chosen
  // through the server and its event arrives, so the answer "away" comes last though it is the
  // older choice.
  const choosing = setStatus(server.url, away);
  await getBob().ask('PUT', '/users/me/status', { user_id: getBob().id, status: 'dnd' });
  await hear(STATUS_CHANGED);
  answer();
  await choosing;
  await expect.poll(() => ofBob('status')).toEqual(['dnd']);
});

/**
 * Goes straight to the server, so this device learns of it only by the event.
 */
const chooseElsewhere = () => getBob().ask('PUT', '/users/me/status', { user_id: getBob().id, status: 'dnd' });
const changeName = () => updateMe(server.url, { nickname: 'Captain' });

// Each row holds the end of the title, the event to wait for, the status expected at the end and
// the change made while the list is under way.
test.each([
  ['stays if it was chosen on another device', STATUS_CHANGED, 'dnd', chooseElsewhere],
  ['is “online” again though one has just changed one’s name', USER_UPDATED, 'online', changeName],
])('one’s status %s while a list of statuses is on its way', async (_, event, expected, change) => {
  const client = NetworkManagerSingleton.getClient(server.url);
  // Keeps the real method before the spy replaces it, as the mock needs it to get a true answer.
  const ask = client.getStatusesByIds;
  vi.spyOn(client, 'getStatusesByIds').mockImplementationOnce(async (ids) => {
    // The answer is taken before the change but handed over after its event, so it is out of date
    // when the action receives it. In the first row it must lose to "dnd"; in the second it must
    // still be stored, as a new nickname says nothing about the status.
    const older = await ask(ids);
    await change();
    await hear(event);
    return older;
  });
  // Connecting brings a status event too. It has to be over before "offline" is set, or it could
  // overwrite that.
  await hear(STATUS_CHANGED); // of this connection
  await setCurrentUserStatus(server.url, 'offline'); // as after a lost connection
  await fetchStatusByIds(server.url, [getBob().id]);
  expect(await ofBob('status')).toEqual([expected]);
});

test.each([
  ['sets', 'In a meeting'],
  ['clears', undefined],
])('who %s a custom status keeps what another device sets before the answer comes', async (_, text) => {
  const client = NetworkManagerSingleton.getClient(server.url);
  // Stands in for the server's answer to this device's request. The other device's status is set
  // and heard before "OK" is returned, so the action finishes after newer news.
  const setElsewhere = async () => {
    await getBob().ask('PUT', '/users/me/status/custom', { emoji: 'palm_tree', text: 'On a vacation' });
    await hear(USER_UPDATED);
    return { status: 'OK' };
  };
  vi.spyOn(client, text ? 'updateCustomStatus' : 'unsetCustomStatus').mockImplementationOnce(setElsewhere);
  await (text ? updateCustomStatus(server.url, { emoji: 'date', text }) : unsetCustomStatus(server.url));
  expect(getLiveCustomStatus(await getCurrentUser(getStore().database))?.text).toBe('On a vacation');
  // The recent statuses hold only what was chosen on this device: "In a meeting" in the first row
  // and nothing in the second. The one from the other device isn't added.
  expect((await getRecentCustomStatuses(getStore().database)).map((status) => status.text)).toEqual(text ? [text] : []);
});

test('status and roles of the current user follow the server; those of others are left alone', async () => {
  await getBob().ask('PUT', '/users/me/status', { user_id: getBob().id, status: 'dnd' });
  await hear(STATUS_CHANGED);
  await expect.poll(() => ofBob('status')).toEqual(['dnd']);
  // The handler passes over the status of others. If it took this for Bob's, the last check of his
  // status would find "away".
  await tell(STATUS_CHANGED, { user_id: getAnn().id, status: 'away' });

  await tell(USER_ROLE_UPDATED, { user_id: getAnn().id, roles: 'system_guest' });
  await tell(USER_ROLE_UPDATED, { user_id: getBob().id, roles: 'system_user system_admin' });
  const [teamId] = await read('select id from MyTeam');
  const member = {
    team_id: teamId,
    user_id: getBob().id,
    roles: 'team_user team_admin',
    scheme_admin: true,
    delete_at: 0,
  };
  // A membership with a `delete_at` other than 0 has ended, so neither its roles may be stored nor
  // the role "team_guest" be fetched.
  await tell(MEMBERROLE_UPDATED, { member: JSON.stringify({ ...member, delete_at: 5, roles: 'team_guest' }) });
  await tell(MEMBERROLE_UPDATED, { member: JSON.stringify(member) });
  // Two events of the same name were sent, so both must have arrived before the results are read.
  await expect.poll(() => getBob().heard.filter((event) => event === MEMBERROLE_UPDATED)).toHaveLength(2);
  await hear(MEMBERROLE_UPDATED);
  expect(await ofBob('roles')).toEqual(['system_user system_admin']);
  expect(await ofBob('status')).toEqual(['dnd']);
  expect(await read('select roles from MyTeam')).toEqual(['team_user team_admin']);
  const names = await read('select name from Role');
  expect(names).toEqual(expect.arrayContaining(['system_admin', 'team_admin']));
  expect(names).not.toContain('team_guest');

  // Both roles exist on the server, but only "team_admin" is stored here by now. A changed role is
  // stored only if the device already has it, so "sail" must show up in one row.
  const roles = await getAnn().ask<ApiRole[]>('POST', '/roles/names', ['team_admin', 'team_guest']);
  for (const role of roles) await tell(ROLE_UPDATED, { role: JSON.stringify({ ...role, permissions: ['sail'] }) });
  await expect.poll(() => getBob().heard.filter((event) => event === ROLE_UPDATED)).toHaveLength(2);
  await hear(ROLE_UPDATED);
  expect(await read("select name from Role where permissions like '%sail%'")).toEqual(['team_admin']);
});

// These events carry nothing but the roles, so `is_guest` has to be worked out from them.
test('whoever becomes a guest or a member by their roles alone counts as such at once', async () => {
  await tell(USER_ROLE_UPDATED, { user_id: getBob().id, roles: 'system_guest' });
  await hear(USER_ROLE_UPDATED);
  expect(await ofBob('is_guest')).toEqual(['1']);
  await tell(USER_ROLE_UPDATED, { user_id: getBob().id, roles: 'system_user' });
  await hear(USER_ROLE_UPDATED);
  expect(await ofBob('is_guest')).toEqual(['0']);
});

test('whoever is made a member may join other teams at once, and a guest no longer', async () => {
  const canJoinTeams = () => EphemeralStoreSingleton.getCanJoinOtherTeamsSubject(server.url).value;
  // Starts from true, so that the false after the demotion can only come from the event.
  EphemeralStoreSingleton.setCanJoinOtherTeams(server.url, true);
  await getAnn().ask('POST', `/users/${getBob().id}/demote`);
  await hear(USER_UPDATED);
  // The handler starts this update without waiting for it, hence the poll.
  await expect.poll(canJoinTeams).toBe(false);
  // The role must be gone here for the last check to show that the promotion fetched it again.
  expect(await read('select name from Role')).not.toContain('system_user');

  await getAnn().ask('POST', `/users/${getBob().id}/promote`);
  await hear(USER_UPDATED);
  await expect.poll(canJoinTeams).toBe(true);
  expect(await read('select name from Role')).toContain('system_user');
});

test('while this device switches collapsed threads, it passes over that choice alone', async () => {
  EphemeralStoreSingleton.setEnablingCRT(true);
  const names = ['collapsed_reply_threads', 'use_military_time'];
  // Both choices are put in one request, so the check shows that dropping the first doesn't drop
  // the second with it.
  const chosen = names.map((name) => ({ user_id: getBob().id, category: 'display_settings', name, value: 'on' }));
  await getBob().ask('PUT', '/users/me/preferences', chosen);
  await hear(PREFERENCES_CHANGED);
  EphemeralStoreSingleton.setEnablingCRT(false);
  expect(await read("select name from Preference where category = 'display_settings'")).toEqual(['use_military_time']);
});

// Holds for every test in the file, wherever it stands. Without it the typing listeners would
// outlive their test.
afterEach(() => DeviceEventEmitter.removeAllListeners());

test('typing shows under the name that the settings ask for, and ends after the server’s interval', async () => {
  // The interval is short enough to wait for, and "full_name" makes the name "Ann Berg" where the
  // username would be "ann".
  const configs = [
    { id: 'TimeBetweenUserTypingUpdatesMilliseconds', value: '50' },
    { id: 'TeammateNameDisplay', value: 'full_name' },
  ];
  await getStore().operator.handleConfigs({ configs, prepareRecordsOnly: false });
  const [onStart, onStop] = [vi.fn(), vi.fn()];
  DeviceEventEmitter.addListener(Events.USER_TYPING, onStart);
  DeviceEventEmitter.addListener(Events.USER_STOP_TYPING, onStop);
  await tell(TYPING, { user_id: getAnn().id, parent_id: '' }, { channel_id: getBoats().id });
  await hear(TYPING);
  const typing = {
    channelId: getBoats().id,
    rootId: '',
    userId: getAnn().id,
    username: 'Ann Berg',
    now: expect.any(Number),
  };
  expect(onStart).toHaveBeenCalledExactlyOnceWith(typing);
  expect(onStop).not.toHaveBeenCalled();
  // The handler emits the same object both times, so even `now` must agree between the start and
  // the end.
  await expect.poll(() => onStop.mock.calls).toEqual(onStart.mock.calls);
});
