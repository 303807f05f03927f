import { expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { searchMentions } from './mention_search';
import { fetchUsersByUsernames } from './user';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getBoats, requests } = openTestChannels();

test('without a network, stored people and groups are found at once; the server isn’t asked', async () => {
  const { id: channelId, team_id: teamId } = getBoats();
  const scope = { teamId, channelId, useGroupMentions: true, isChannelConstrained: false, isTeamConstrained: false };
  await fetchUsersByUsernames(server.url, ['cleo']);
  await searchMentions(server.url, 'crew', scope);
  await requests();
  vi.stubGlobal('navigator', { onLine: false });
  const { stored = [], groups } = await searchMentions(server.url, 'c', scope);
  vi.unstubAllGlobals();
  expect(stored.map(({ username }) => username)).toContain('cleo');
  expect(groups.map(({ name }) => name)).toEqual(['crew']);
  expect(await requests()).toEqual([]);
});
