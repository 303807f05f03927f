import { beforeEach, expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { getCurrentChannelId } from '@/database/queries/system';
import { getIntlShape } from '@/i18n/messages';
import { privateChannelJoinPrompt } from '@/navigation/permalink';
import type { ApiChannel } from '@/types/channel';
import { switchToChannelByName } from './channel_link';
import { switchToChannelById } from './channel_switch';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/navigation/permalink');
vi.mock('@/utils/device');
vi.mock('@/utils/log');

const { server, fault, getStore, getBob, getBoats, read, requests } = openTestChannels();
const onError = vi.fn();
beforeEach(() => {
  onError.mockClear();
  vi.mocked(privateChannelJoinPrompt).mockReset();
});

const follow = (channel: string, team: string) =>
  switchToChannelByName(server.url, channel, { teamName: team, errorHandler: onError, intl: getIntlShape() });
const openName = async () => {
  const id = await getCurrentChannelId(getStore().database);
  return (await read(`select name from Channel where id = '${id}'`))[0];
};
const teams = () => read('select t.name from MyTeam m join Team t using (id) order by 1');

test('a link opens a channel of the current team, or joins another team and its channel', async () => {
  expect(await follow('boats', '_redirect')).toEqual({});
  await expect.poll(openName).toBe('boats');
  expect(await follow('off-topic', 'lighthouse')).toEqual({});
  await expect.poll(openName).toBe('off-topic');
  expect(await teams()).toEqual(['harbour', 'lighthouse']);
  expect(onError).not.toHaveBeenCalled();
});

test('who opens another channel while the link’s is being joined stays there', async () => {
  const [other = ''] = await read("select id from Channel where name = 'town-square'");
  await switchToChannelById(server.url, other);
  await fault('POST', '/members', { delay: 300, times: 9 });
  const following = follow('off-topic', 'lighthouse');
  await expect.poll(requests).toContainEqual(expect.stringMatching(/^POST .*members/));
  await switchToChannelById(server.url, getBoats().id);
  expect(await following).toEqual({});
  await new Promise((resolve) => setTimeout(resolve, 200)); // the action doesn't wait for the switch
  expect(await openName()).toBe('boats');
});

test('who doesn’t get into the channel doesn’t stay in its team', async () => {
  expect((await follow('nothing', 'lighthouse')).error).toBeInstanceOf(Error);
  expect(await teams()).toEqual(['harbour']);
  const onServer = await getBob().ask<{ name: string }[]>('GET', '/users/me/teams');
  expect(onServer.map(({ name }) => name)).toEqual(['harbour']);
  expect(onError).toHaveBeenCalledOnce();
});

test('who joined the team on another device isn’t taken out of it', async () => {
  const { team_id } = await (await server.signIn('kim')).channel('lamps');
  await getBob().ask('POST', `/teams/${team_id}/members`, { team_id, user_id: getBob().id });
  expect((await follow('nothing', 'lighthouse')).error).toBeInstanceOf(Error);
  expect(await teams()).toEqual(['harbour', 'lighthouse']);
});

test('a private channel is joined only with consent, unless the user was added while the app was closed', async () => {
  const about = { team_id: getBoats().team_id, name: 'vault', display_name: 'Vault', type: 'P' };
  await getBob().ask<ApiChannel>('POST', '/channels', about);
  await fault('GET', '/members/me$', { status: 404, times: 2 }); // as for an administrator, who sees all channels
  vi.mocked(privateChannelJoinPrompt).mockResolvedValueOnce({ join: false }).mockResolvedValueOnce({ join: true });
  expect((await follow('vault', 'harbour')).error?.message).toBe('Refused to join Private channel');
  expect(onError).not.toHaveBeenCalled();
  expect(await follow('vault', 'harbour')).toEqual({});
  await expect.poll(openName).toBe('vault');
  expect(await follow('vault', 'harbour')).toEqual({});
  await getBob().ask<ApiChannel>('POST', '/channels', { ...about, name: 'attic' });
  expect(await follow('attic', 'harbour')).toEqual({});
  await expect.poll(openName).toBe('attic');
  expect(privateChannelJoinPrompt).toHaveBeenCalledTimes(2);
});
