import { Navigation } from '@platform/navigation/navigation';
import { expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { Events } from '@/constants';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { getCurrentChannelId } from '@/database/queries/system';
import type { ApiChannel } from '@/types/channel';
import { DeviceEvents } from '@/utils/device_events';
import * as actions from './channel';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBoats, read, fault, namesIn } = openTestChannels();
const showOverlay = vi.spyOn(Navigation, 'showOverlay').mockResolvedValue();

/** Makes bob a system administrator. */
const becomeAdmin = async () => {
  const user = await getAnn().ask<{ id: string }>('GET', '/users/username/bob');
  await getAnn().fetch('PUT', `/users/${user.id}/roles`, { body: { roles: 'system_user system_admin' } });
};
const boats = () => read(`select name, type, display_name, delete_at > 0 from Channel where id = '${getBoats().id}'`);
const isMuted = () =>
  read(`select notify_props like '%"mention"%' from MyChannelSettings where id = '${getBoats().id}'`);

test('a changed channel is stored; a group message keeps the name that the app gave it', async () => {
  await actions.patchChannel(server.url, getBoats().id, { display_name: 'Ships', header: 'new', purpose: 'sail' });
  expect(await boats()).toEqual(['boats O Ships 0']);
  expect(await read(`select header, purpose from ChannelInfo where id = '${getBoats().id}'`)).toEqual(['new sail']);

  const [groupId = ''] = await read("select id from Channel where type = 'G'");
  await getStore().database.write(async () => {
    await getStore().database.execute([{ sql: "update Channel set display_name = 'us'", args: [] }], ['Channel']);
  }, 'rename');
  await actions.patchChannel(server.url, groupId, { header: 'hi' });
  expect(await read(`select display_name from Channel where id = '${groupId}'`)).toEqual(['us']);
});

test.each([
  ['false', []],
  ['true', ['boats O Boats 1']],
])('with archived channels visible: %s, an archived one gives %j', async (value, expected) => {
  await becomeAdmin();
  const configs = [{ id: 'ExperimentalViewArchivedChannels', value }];
  await getStore().operator.handleConfigs({ configs, prepareRecordsOnly: false });
  await fault('DELETE', 'channels', { status: 403 });
  expect((await actions.archiveChannel(server.url, getBoats().id)).error).toBeInstanceOf(Error);
  expect(await boats()).toEqual(['boats O Boats 0']);
  await setCurrentChannelId(getStore().operator, getBoats().id);
  expect(await actions.archiveChannel(server.url, getBoats().id)).toEqual({});
  expect(await getCurrentChannelId(getStore().database)).toBe(expected.length ? getBoats().id : '');
  expect(await boats()).toEqual(expected);
  await actions.unarchiveChannel(server.url, getBoats().id);
  expect(await boats()).toEqual(expected.map((row) => row.replace('1', '0')));
});

test('a channel becomes private, and a group message a private channel of a team', async () => {
  await becomeAdmin();
  await actions.convertChannelToPrivate(server.url, getBoats().id);
  expect(await boats()).toEqual(['boats P Boats 0']);

  const [groupId = ''] = await read("select id from Channel where type = 'G'");
  const { teams: [team] = [] } = await actions.fetchGroupMessageMembersCommonTeams(server.url, groupId);
  const names = { team_id: team?.id, name: 'night-watch', display_name: 'Night watch 夜' };
  const { id: archivedId } = await getAnn().ask<ApiChannel>('POST', '/channels', names);
  await getAnn().ask('DELETE', `/channels/${archivedId}`);
  await actions.convertGroupMessageToPrivateChannel(server.url, groupId, {
    teamId: team?.id ?? '',
    displayName: 'Night watch',
  });
  const nightWatch = expect.stringMatching(/^night-watch-[0-9a-f]{4}$/); // not that of the archived channel
  expect((await namesIn('channels'))[0]).toEqual(nightWatch);
  expect(await namesIn('direct_messages')).not.toContainEqual(nightWatch);
  expect(await read(`select type, display_name, team_id from Channel where id = '${groupId}'`)).toEqual([
    `P Night watch ${team?.id}`,
  ]);
});

test('a role that has changed is no failure when the member can’t be fetched afterwards; who has left gets none', async () => {
  await becomeAdmin();
  const { id } = await getAnn().ask<{ id: string }>('GET', '/users/username/ann');
  const change = (isSchemeAdmin: boolean) =>
    actions.updateChannelMemberSchemeRoles(server.url, getBoats().id, {
      userId: id,
      isSchemeUser: true,
      isSchemeAdmin,
    });
  await fault('GET', 'members', { status: 500 });
  expect(await change(true)).toEqual({});
  await fault('PUT', 'schemeRoles', { status: 403 });
  expect((await change(false)).error).toBeInstanceOf(Error);

  const heard = vi.fn();
  const subscription = DeviceEvents.addListener(Events.CHANNEL_MEMBER_CHANGED, heard);
  await getAnn().ask('DELETE', `/channels/${getBoats().id}/members/${id}`);
  expect(await change(false)).toEqual({});
  subscription.remove();
  expect(heard).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ userId: id, isMember: false }));
});

test('muting shows at once and can be undone', async () => {
  await actions.toggleMuteChannel(server.url, getBoats().id, { showSnackBar: true });
  expect(await isMuted()).toEqual(['1']);
  const { props } = showOverlay.mock.calls[0]?.[0] ?? {};
  expect(props).toMatchObject({ barType: 'MUTE_CHANNEL' });
  if (props && 'onAction' in props && typeof props.onAction === 'function') props.onAction();
  await expect.poll(isMuted).toEqual(['0']);
  expect(showOverlay).toHaveBeenCalledOnce();
});
