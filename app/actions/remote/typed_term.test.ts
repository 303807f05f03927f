import { expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { FOREIGN_WORDS } from '@/utils/text/testing/foreign_words';
import { searchAllChannels, searchChannels } from './load_channels';
import { askForPeople } from './typed_term';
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

test.each([
  ['지훈', '최', '최지훈'],
  ['花子', '山田', '山田花子'],
  ['鈴木', '一郎', '鈴木一郎'], // with the last name as the first one, so that the app shows them in this order
])('a server finds %s %s by %s, in and out of the channel', async (first_name, last_name, typed) => {
  const { team_id: teamId, id: channelId } = await getAnn().channel('boats');
  await getAnn().ask('PUT', '/users/me/patch', { first_name, last_name });
  const ann = { username: 'ann' };
  expect((await searchProfiles(server.url, typed)).data).toMatchObject([ann]);
  expect((await searchProfiles(server.url, typed.charAt(0) + typed.charAt(2))).data).toEqual([]); // 山花 is somebody else
  const suggest = async () => (await searchUsers(server.url, typed, { teamId, channelId })).users;
  expect(await suggest()).toMatchObject({ users: [ann], out_of_channel: [] });
  await getAnn().ask('DELETE', `/channels/${channelId}/members/${getAnn().id}`);
  expect(await suggest()).toMatchObject({ users: [], out_of_channel: [ann] });
});

test('a server isn’t asked for the parts of what has been typed on, or is no name', async () => {
  const ask = vi.fn(async (_term: string) => []);
  await Promise.all(['최지', '최지훈'].map((typed) => askForPeople(typed, ask)));
  await askForPeople('会議室を予約しました', ask);
  expect(ask.mock.calls.map(([term]) => term)).toEqual([
    '최지',
    '최지훈',
    '최 지훈',
    '최지 훈',
    '会議室を予約しました',
  ]);
});
