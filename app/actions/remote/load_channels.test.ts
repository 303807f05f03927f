import { expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { apiMember } from '@/database/testing/test_records';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import * as actions from './load_channels';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBob, read, fault, namesIn } = openTestChannels();
const client = () => NetworkManagerSingleton.getClient(server.url);

test('every channel comes with the membership and its place in the list', async () => {
  const channels = await getBob().ask<{ id: string }[]>('GET', '/users/me/channels');
  const ids = channels.map(({ id }) => id).sort();
  expect(await read('select c.id from Channel c join MyChannel m using (id) order by c.id')).toEqual(ids);
  expect(await namesIn('channels')).toContain('boats');
});

test.each([
  [199, 1],
  [200, 2],
  [450, 4],
])('%i memberships take %i requests', async (count, expected) => {
  const all = Array.from({ length: count }, (_, at) => apiMember(`c${at}`));
  const ask = vi
    .spyOn(client(), 'getAllMyChannelMembersFromAllTeams')
    .mockImplementation(async ({ page = 0, perPage = 0 } = {}) => all.slice(page * perPage, (page + 1) * perPage));
  const { memberships } = await actions.fetchAllMyChannelsForAllTeams(server.url, 0);
  expect(memberships).toHaveLength(count);
  expect(ask).toHaveBeenCalledTimes(expected);
});

test('a load that lacks memberships fails', async () => {
  await fault('GET', 'channel_members', { status: 400 });
  expect((await actions.fetchAllMyChannelsForAllTeams(server.url, 0)).error).toBeInstanceOf(Error);
});

test('a team can be loaded without direct and group messages', async () => {
  const [teamId = ''] = await read('select id from Team');
  const { channels = [], memberships = [] } = await actions.fetchMyChannelsForTeam(server.url, teamId, {
    excludeDirect: true,
  });
  expect(new Set(channels.map(({ type }) => type))).toEqual(new Set(['O', 'P']));
  expect(memberships).toHaveLength(channels.length);
});

test('of two counts on their way, the later one stays', async () => {
  const { id } = await getAnn().channel('boats');
  const ask = client().getChannelStats;
  let later: ReturnType<typeof actions.fetchChannelStats> | undefined;
  vi.spyOn(client(), 'getChannelStats').mockImplementationOnce(async (channelId) => {
    const older = await ask(channelId);
    await getAnn().ask('DELETE', `/channels/${id}/members/me`);
    later = actions.fetchChannelStats(server.url, id);
    await new Promise((resolve) => setTimeout(resolve, 200));
    return older;
  });
  await actions.fetchChannelStats(server.url, id);
  const { member_count } = (await later)?.stats ?? {};
  expect(await read(`select member_count from ChannelInfo where id = '${id}'`)).toEqual([String(member_count)]);
});

test('numbers and people are stored for channels that the device knows', async () => {
  const boats = await getAnn().channel('boats');
  const tides = await getAnn().ask<{ id: string }[]>('GET', `/teams/${boats.team_id}/channels`);
  const unknown = tides.find(({ id }) => id !== boats.id)?.id ?? '';
  await getStore().database.write(async () => {
    await getStore().database.execute([{ sql: 'delete from Channel where id = ?', args: [unknown] }], ['Channel']);
    await getStore().database.execute([{ sql: 'delete from ChannelInfo', args: [] }], ['ChannelInfo']);
  }, 'forget');
  const { stats } = await actions.fetchChannelStats(server.url, boats.id);
  expect((await actions.fetchChannelStats(server.url, unknown)).stats?.member_count).toBeGreaterThan(0);
  expect(await read('select id, member_count from ChannelInfo')).toEqual([`${boats.id} ${stats?.member_count}`]);

  const { user } = await actions.fetchChannelCreator(server.url, boats.id);
  expect(user?.username).toBe('ann');
  expect(await actions.fetchChannelCreator(server.url, unknown)).toEqual({});
  const { users, members } = await actions.fetchChannelMemberships(server.url, boats.id, { per_page: 5 });
  expect([users.length, members.length]).toEqual([5, 5]);
});

test('members are counted by group, with their time zones if asked for', async () => {
  const { id } = await getAnn().channel('town-square');
  const count = async (includeTimezones: boolean) => {
    const counted = await actions.getChannelMemberCountsByGroup(server.url, id, { includeTimezones });
    return counted.channelMemberCountsByGroup?.map((group) => [
      group.channel_member_count,
      group.channel_member_timezones_count,
    ]);
  };
  expect(await count(true)).toEqual([
    [4, 0],
    [3, 1],
  ]);
  expect(await count(false)).toEqual([
    [4, 0],
    [3, 0],
  ]);
});
