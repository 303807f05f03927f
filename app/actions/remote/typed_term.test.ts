import { expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { FOREIGN_WORDS } from '@/utils/text/testing/foreign_words';
import { searchAllChannels, searchChannels } from './load_channels';
import { searchProfiles, searchUsers } from './user_list';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getAnn } = openTestChannels();
const { name, typedName, channel, typedChannel } = FOREIGN_WORDS.karaj;

test('a server finds names from an Arabic keyboard by what a Persian one types, and each once', async () => {
  const { team_id: teamId, id: channelId } = await getAnn().channel('boats');
  await getAnn().ask('PUT', '/users/me/patch', { first_name: name, nickname: typedName });
  await (await server.signIn('cleo')).ask('PUT', '/users/me/patch', { first_name: name });
  await getAnn().ask('POST', '/channels', { team_id: teamId, name: 'notes', display_name: channel, type: 'O' });

  const people = [
    (await searchUsers(server.url, typedName, { teamId, channelId })).users?.users,
    (await searchProfiles(server.url, typedName)).data,
  ];
  const found = [{ username: 'ann' }, { username: 'cleo' }];
  expect(people).toMatchObject([found, found]);
  const channels = [
    (await searchChannels(server.url, typedChannel, { teamId })).channels,
    (await searchAllChannels(server.url, typedChannel)).channels,
  ];
  expect(channels).toMatchObject([[{ name: 'notes' }], [{ name: 'notes' }]]);
});

test('a server finds a Turkish name that begins with "I" by its small letters', async () => {
  const { team_id: teamId } = await getAnn().channel('boats');
  await getAnn().ask('POST', '/channels', { team_id: teamId, name: 'river', display_name: 'Ofis Irmak', type: 'O' });
  expect((await searchChannels(server.url, 'ofis ırmak', { teamId })).channels).toMatchObject([{ name: 'river' }]);
});
