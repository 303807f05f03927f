import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import { getTeamChannelHistory } from '@/database/queries/team';
import { apiChannel, apiMember, apiTeam, apiUser } from '@/database/testing/test_records';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { dismissAllModalsAndPopToRoot, dismissAllModalsAndPopToScreen } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import { isTablet } from '@/utils/device';
import { logInfo } from '@/utils/log';
import * as actions from './channel';
import { switchToGlobalThreads } from './thread';

vi.mock('@/utils/log');
vi.mock('@/utils/device');
vi.mock('@/navigation/navigation');

let store: Awaited<ReturnType<typeof openTestStore>>;
beforeEach(async () => {
  store = await openTestStore();
});
afterEach(() => {
  EphemeralStoreSingleton.reset();
  vi.resetAllMocks();
  vi.restoreAllMocks();
});

const join = (channel: ApiChannel, member: Partial<ApiChannelMembership> = {}) =>
  actions.storeMyChannelsForTeam(serverUrl, [channel], {
    memberships: [apiMember(channel.id, member)],
    isCRTEnabled: false,
  });
const system = () => store.read("select id, value from System where id != 'currentUserId' order by id");
const myChannel = async () => (await store.database.select('select * from MyChannel'))[0];
const names = () => store.read('select id, display_name from Channel order by id');

test('a channel that is opened becomes current and read, in one write', async () => {
  await store.setSystem({ currentTeamId: 't0', currentChannelId: 'c0' });
  await join(apiChannel('c1', { display_name: 'Layoffs', total_msg_count: 3 }), {
    last_viewed_at: 50,
    mention_count: 2,
  });
  const writes: string[][] = [];
  store.database.changes.subscribe(({ tables }) => writes.push([...tables.keys()].sort()));
  await actions.switchToChannel(serverUrl, 'c1');
  expect(writes).toEqual([['MyChannel', 'System', 'TeamChannelHistory']]);
  expect(await system()).toEqual([
    'currentChannelId "c1"',
    'currentTeamId "t1"',
    'lastUnreadChannelId "c1"',
    'teamHistory ["t1"]',
  ]);
  expect(await getTeamChannelHistory(store.database, 't1')).toEqual(['c1']);
  expect(await myChannel()).toMatchObject({ is_unread: 0, mentions_count: 0, message_count: 3, viewed_at: 50 });
  expect(EphemeralStoreSingleton.isSwitchingToChannel('c1')).toBe(true);
  expect(JSON.stringify(vi.mocked(logInfo).mock.calls)).not.toContain('Layoffs');
  expect(dismissAllModalsAndPopToScreen).toHaveBeenCalledWith('Channel', '', {
    options: { topBar: { visible: false } },
  });
});

test('a phone shows a channel while the database is busy, unless another one is on its screen', async () => {
  await store.setSystem({ currentTeamId: 't1', currentChannelId: 'c0' });
  for (const id of ['c1', 'c2']) await join(apiChannel(id));
  let end = () => {};
  const makeBusy = () => void store.database.write(() => new Promise<void>((resolve) => (end = resolve)), 'a long one');
  makeBusy();
  const switched = actions.switchToChannel(serverUrl, 'c1');
  await expect.poll(() => dismissAllModalsAndPopToScreen).toHaveBeenCalledOnce();
  end();
  await switched;
  expect(await system()).toContain('currentChannelId "c1"');

  vi.spyOn(NavigationStoreSingleton, 'getScreensInStack').mockReturnValue(['Channel']);
  makeBusy();
  const another = actions.switchToChannel(serverUrl, 'c2');
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(dismissAllModalsAndPopToScreen).toHaveBeenCalledOnce();
  end();
  await another;
  expect(dismissAllModalsAndPopToScreen).toHaveBeenCalledTimes(2);
});

test('a channel whose visit can’t be stored closes again', async () => {
  await store.setSystem({ currentTeamId: 't1', currentChannelId: 'c0' });
  await join(apiChannel('c1'));
  vi.spyOn(store.operator, 'batchRecords').mockRejectedValue(new Error('The disk is full'));
  const { error } = await actions.switchToChannel(serverUrl, 'c1');
  expect(error?.message).toBe('The disk is full');
  expect(dismissAllModalsAndPopToRoot).toHaveBeenCalledOnce();
});

test('a tablet empties the pane of another channel first, and shows the new one there', async () => {
  vi.mocked(isTablet).mockReturnValue(true);
  const emit = vi.spyOn(DeviceEventEmitter, 'emit');
  await store.setSystem({ currentTeamId: 't1', currentChannelId: 'c0' });
  await join(apiChannel('c1'));
  const write = vi.spyOn(store.operator, 'batchRecords');
  await actions.switchToChannel(serverUrl, 'c1');
  expect(write.mock.calls.map(([, label]) => label)).toEqual(['setCurrentChannelId', 'switchToChannel']);
  expect(emit).toHaveBeenCalledWith('NAVIGATION_HOME', 'Channel');
  expect(emit).toHaveBeenCalledWith('ACTIVE_SCREEN', 'Channel');
  await store.setSystem({ currentChannelId: '' });
  await actions.switchToChannel(serverUrl, 'c1', { standsIn: true });
  expect(await system()).toContain('currentChannelId "c1"');
  expect(dismissAllModalsAndPopToRoot).toHaveBeenCalledOnce();
});

test('of two switches at once the later one holds, also when it leads back to the current channel', async () => {
  await store.setSystem({ currentTeamId: 't1', currentChannelId: 'c1' });
  for (const id of ['c1', 'c2']) await join(apiChannel(id));
  await Promise.all(['c2', 'c1'].map((id) => actions.switchToChannel(serverUrl, id)));
  expect(await system()).toContain('currentChannelId "c1"');
  await Promise.all([actions.switchToChannel(serverUrl, 'c2'), switchToGlobalThreads(serverUrl)]);
  expect(await system()).toContain('currentChannelId ""');
});

test('a channel without membership, or a direct message in an unknown team, opens nothing', async () => {
  expect(await actions.switchToChannel(serverUrl, 'c1')).toEqual({ models: [] });
  await join(apiChannel('d1', { type: 'D', team_id: '' }));
  const { error } = await actions.switchToChannel(serverUrl, 'd1', { teamId: 't9' });
  expect(error?.message).toBe('team with id t9 not found');
  expect(await system()).toEqual([]);
  expect(dismissAllModalsAndPopToScreen).not.toHaveBeenCalled();
});

test('view times move when a channel is read, and can be kept', async () => {
  vi.spyOn(Date, 'now').mockReturnValue(900);
  const remove = vi.spyOn(PushNotificationsSingleton, 'removeChannelNotifications').mockResolvedValue();
  await join(apiChannel('c1'));
  await actions.markChannelAsUnread(serverUrl, 'c1', { messageCount: 4, mentionsCount: 1, lastViewedAt: 701 });
  const unread = { is_unread: 1, manually_unread: 1, message_count: 4, mentions_count: 1 };
  expect(await myChannel()).toMatchObject({ ...unread, viewed_at: 700, last_viewed_at: 700 });
  const read = { is_unread: 0, manually_unread: 0, message_count: 4, mentions_count: 0 };
  await actions.markChannelAsViewed(serverUrl, 'c1', { keepViewTimes: true });
  expect(await myChannel()).toMatchObject({ ...read, viewed_at: 700, last_viewed_at: 700 });
  await actions.markChannelAsViewed(serverUrl, 'c1');
  expect(await myChannel()).toMatchObject({ ...read, message_count: 0, viewed_at: 700, last_viewed_at: 900 });
  expect(remove).toHaveBeenCalledTimes(2);
  expect((await actions.markChannelAsViewed(serverUrl, 'c9')).error?.message).toBe('not a member');
});

test('a channel’s times only rise', async () => {
  await join(apiChannel('c1', { last_post_at: 100 }));
  const prepare = (times: object) => actions.prepareChannelTimes(store.database, 'c1', times);
  expect(await prepare({ lastPostAt: 100 })).toEqual([]);
  await prepare({ lastFetchedAt: 300 });
  await store.operator.batchRecords(await prepare({ lastPostAt: 200, lastFetchedAt: 250 }), 'times');
  expect(await myChannel()).toMatchObject({ last_post_at: 200, last_fetched_at: 300 });

  expect(await actions.updateLastPostAt(serverUrl, 'c1', 200)).toEqual({});
  await actions.updateLastPostAt(serverUrl, 'c1', 201);
  await actions.updateMyChannelLastFetchedAt(serverUrl, 'c1', 301);
  expect(await myChannel()).toMatchObject({ last_post_at: 201, last_fetched_at: 301 });
  expect((await actions.updateLastPostAt(serverUrl, 'c9', 1)).error?.message).toBe('not a member');
});

test('a channel gets new texts and its member new roles; one without membership stays as it is', async () => {
  const channels = ['c1', 'c2'].map((id) => apiChannel(id));
  await actions.storeAllMyChannels(serverUrl, channels, { memberships: [apiMember('c1'), apiMember('c9')] });
  for (const id of ['c1', 'c9']) {
    await actions.updateMyChannelFromWebsocket(serverUrl, apiMember(id, { roles: 'channel_admin' }));
  }
  await actions.updateChannelInfoFromChannel(serverUrl, apiChannel('c1', { header: 'Tides', purpose: '' }));
  expect(await store.read('select id, roles from MyChannel')).toEqual(['c1 channel_admin']);
  expect(await store.read("select header, purpose from ChannelInfo where id = 'c1'")).toEqual(['Tides ']);
});

test('a channel that the user leaves goes from the history of its own team', async () => {
  await store.setSystem({ currentTeamId: 't2' });
  for (const id of ['c1', 'c2']) await join(apiChannel(id));
  await store.operator.handleTeamChannelHistory({
    teamChannelHistories: ['t1', 't2'].map((id) => ({ id, channel_ids: ['c1', 'c2'] })),
    prepareRecordsOnly: false,
  });
  await actions.removeCurrentUserFromChannel(serverUrl, 'c1');
  expect(await store.read('select id, channel_ids from TeamChannelHistory order by id')).toEqual([
    't1 ["c2"]',
    't2 ["c1","c2"]',
  ]);
  expect(await store.read('select id from Channel union all select id from MyChannel')).toEqual(['c2', 'c2']);
});

test('group messages are named after their members, digits as numbers, whoever they are', async () => {
  const users = ['adam10', 'Zoë', 'adam2', 'eve'].map((name) => apiUser(name));
  await store.operator.handleUsers({ users, prepareRecordsOnly: false });
  await join(apiChannel('g1', { type: 'G', team_id: '' }));
  await join(apiChannel('d1', { type: 'D', team_id: '', name: 'eve__me' }));
  const channelMemberships = ['adam10', 'Zoë', 'adam2'].map((user_id) => ({ user_id, channel_id: 'g1' }));
  await store.operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: false });

  const { channels = [] } = await actions.updateDmGmDisplayName(serverUrl);
  expect(await names()).toEqual(['d1 eve', 'g1 adam2, adam10, Zoë']);

  const renamed = apiUser('adam2', { username: 'boris' });
  await actions.updateChannelsDisplayName(serverUrl, channels, [renamed]);
  await actions.updateChannelsDisplayName(serverUrl, channels, [apiUser('stranger')]);
  expect(await names()).toEqual(['d1 eve', 'g1 adam10, boris, Zoë']);
});

test('stores the filter of the channel list and the time a channel was archived', async () => {
  await store.operator.handleTeam({ teams: [apiTeam('t1')], prepareRecordsOnly: false });
  await join(apiChannel('c1'));
  await actions.showUnreadChannelsOnly(serverUrl, { onlyUnreads: true });
  await actions.setChannelDeleteAt(serverUrl, 'c1', 5);
  expect(await system()).toEqual(['onlyUnreads true']);
  expect(await store.read('select delete_at from Channel')).toEqual(['5']);
});
