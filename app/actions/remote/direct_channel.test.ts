import { afterEach, expect, test, vi } from 'vitest';
import { inOrder, about as subject } from '@/actions/order';
import { openTestChannels } from '@/actions/testing/test_channels';
import type { ChannelModel } from '@/database/models/channel';
import { where } from '@/database/objects/conditions';
import { getChannelByName } from '@/database/queries/channel';
import { getCurrentChannelId } from '@/database/queries/system';
import * as actions from './direct_channel';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/utils/device');
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBob, read, fault, requests, namesIn } = openTestChannels();
afterEach(() => {});

const idsOf = async (...names: string[]) => {
  const users = await getAnn().ask<{ id: string; username: string }[]>('POST', '/users/usernames', names);
  return names.map((name) => users.find(({ username }) => username === name)?.id ?? '');
};
const about = (id?: string) =>
  read(
    `select c.display_name, m.is_unread, (select count(*) from ChannelMembership where channel_id = c.id)
     from Channel c join MyChannel m using (id) where c.id = '${id}'`,
  );
const current = () => getCurrentChannelId(getStore().database);

test('a direct message is named, listed and opened; the second time nothing is created', async () => {
  const [uma = ''] = await idsOf('uma');
  const { data } = await actions.makeDirectChannel(server.url, uma);
  expect(await about(data?.id)).toEqual(['uma 0 2']);
  expect((await namesIn('direct_messages'))[0]).toBe(data?.name);
  await expect.poll(current).toBe(data?.id);
  expect(await read(`select name from Preference where value = 'true' and name = '${uma}'`)).toEqual([uma]);

  await requests();
  expect((await actions.makeDirectChannel(server.url, uma, { shouldSwitchToChannel: false })).data?.id).toBe(data?.id);
  expect((await actions.createDirectChannel(server.url, uma)).data?.id).toBe(data?.id);
  expect((await requests()).filter((request) => request.includes('/channels/direct'))).toEqual([]);
});

test('a direct message with oneself has one’s own name', async () => {
  const { data } = await actions.createDirectChannel(server.url, getBob().id);
  expect(await about(data?.id)).toEqual(['bob 0 1']);
});

test('a group message opens, though it holds messages already and its members can’t be fetched', async () => {
  const [dan = '', uma = ''] = await idsOf('dan', 'uma');
  const group = await getBob().ask<{ id: string }>('POST', '/channels/group', [dan, uma]);
  await getBob().post(group.id, 'hello');
  await fault('POST', 'group_channels', { status: 400 });
  const { data } = await actions.makeGroupChannel(server.url, [dan, uma]);
  expect(data?.id).toBe(group.id);
  expect(await about(group.id)).toEqual(['bob, dan, uma 0 1']);
  await expect.poll(current).toBe(group.id);
});

test('a new group message is named after the others', async () => {
  const { data } = await actions.makeGroupChannel(server.url, await idsOf('uma', 'dan'), {
    shouldSwitchToChannel: false,
  });
  expect(await about(data?.id)).toEqual(['dan, uma 0 3']);
});

test('the members of a new group message are asked for while an event about it is being handled', async () => {
  const ids = await idsOf('uma', 'dan');
  let end = () => {};
  const event = new Promise<void>((resolve) => (end = resolve));
  void inOrder(server.url, [subject.channel()], () => event);
  const making = actions.makeGroupChannel(server.url, ids, { shouldSwitchToChannel: false });
  await expect.poll(requests).toContain('POST /users/group_channels');
  end();
  expect(await about((await making).data?.id)).toEqual(['dan, uma 0 3']);
});

test('direct messages without a name get one when it can be known', async () => {
  const [ann = ''] = await idsOf('ann');
  const [name = ''] = await read(`select name from Channel where type = 'D' and name like '%${ann}%'`);
  const channel = await getChannelByName(getStore().database, '', name);
  expect(channel?.displayName).toBe('');
  if (channel) await actions.fetchDirectChannelsInfo(server.url, [channel]);
  expect(await about(channel?.id)).toEqual([expect.stringMatching(/^ann \d 2$/)]);
});

test('the people of all conversations come with one request, though two ask for them at once', async () => {
  const { database } = getStore();
  const tables = ['ChannelMembership', 'User'];
  const statements = tables.map((table) => ({ sql: `delete from ${table} where id not like '%${getBob().id}'` }));
  await database.write(() => database.execute(statements, tables), 'test');
  const direct = await database.get<ChannelModel>('Channel').query(where('type', 'D')).fetch();
  await requests();
  await Promise.all([
    actions.fetchDirectChannelsInfo(server.url, direct),
    actions.fetchDirectChannelsInfo(server.url, direct),
  ]);
  expect(await requests()).toEqual(['POST /users/ids']);
  expect(await read("select count(*) from Channel where type = 'D' and display_name = ''")).toEqual(['0']);
});

test('the server’s bot asks for an opinion', async () => {
  expect(await actions.goToNPSChannel(server.url)).toEqual({});
  expect(await about(await current())).toEqual(['feedbackbot 0 2']);
});
