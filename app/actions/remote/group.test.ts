import { expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { WebsocketEvents } from '@/constants/websocket_events';
import { getCurrentTeamId } from '@/database/queries/system';
import type { ApiGroup } from '@/types/group';
import { fetchGroupsForMember, fetchGroupsForTeam, fetchGroupsForTeamIfConstrained } from './group';
import { searchGroupsByName, searchGroupsByNameInTeam } from './group_search';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { GROUP_ASSOCIATED_TO_TEAM, GROUP_DISSOCIATED_TO_TEAM, GROUP_RECEIVED } = WebsocketEvents;

const { server, getStore, getAnn, getBob, fault, hear, read, requests } = openTestChannels();

const groupId = async (name: string) => {
  const groups = await getAnn().ask<ApiGroup[]>('GET', `/groups?q=${name}`);
  return groups[0]?.id ?? '';
};
const linked = (table: string) =>
  read(`select g.name from "Group" g join ${table} l on l.group_id = g.id order by g.name`);

test('the groups of a team are those that the server links to it; without an answer the stored ones are searched', async () => {
  const teamId = await getCurrentTeamId(getStore().database);
  const link = async (method: string, name: string) =>
    getAnn().ask(method, `/groups/${await groupId(name)}/teams/${teamId}/link`);
  await link('POST', 'builders');
  await link('POST', 'crew');
  await fetchGroupsForTeam(server.url, teamId);
  expect(await linked('GroupTeam')).toEqual(['builders', 'crew']);
  await link('DELETE', 'builders');
  const search = async (term: string) =>
    (await searchGroupsByNameInTeam(server.url, term, teamId)).map(({ name }) => name);
  expect([await search('CREW'), await search('builders')]).toEqual([['crew'], []]);
  await fault('GET', 'groups', { status: 400, times: 9 });
  expect([await search('re'), await search('builders')]).toEqual([['crew'], []]);
  expect((await searchGroupsByName(server.url, 'builders')).map(({ name }) => name)).toEqual(['builders']);
  expect(await searchGroupsByName('https://unknown.example', 'crew')).toEqual([]);

  await server.control('calm');
  await link('DELETE', 'crew');
  await fetchGroupsForTeam(server.url, teamId);
  expect(await linked('GroupTeam')).toEqual([]);

  await requests();
  expect(await fetchGroupsForTeamIfConstrained(server.url, teamId)).toEqual({});
  expect(await requests()).toEqual([]);
});

test('what the server tells of groups and their members is stored, and asked for when it does not fit', async () => {
  await fetchGroupsForMember(server.url, getBob().id);
  const crew = await groupId('crew');
  const teamId = await getCurrentTeamId(getStore().database);
  const members = `/groups/${crew}/members`;
  const user_ids = [getBob().id];

  await getAnn().ask('POST', members, { user_ids });
  await hear(GROUP_RECEIVED);
  expect(await linked('GroupMembership')).toEqual(['builders', 'crew']);
  await getAnn().ask('POST', `/groups/${crew}/teams/${teamId}/link`);
  await hear(GROUP_ASSOCIATED_TO_TEAM);
  expect(await linked('GroupTeam')).toEqual(['crew']);
  await getAnn().ask('DELETE', `/groups/${crew}/teams/${teamId}/link`);
  await hear(GROUP_DISSOCIATED_TO_TEAM);
  expect(await linked('GroupTeam')).toEqual([]);

  await requests();
  for (const expected of [[], [`GET /users/${getBob().id}/groups`]]) {
    await getAnn().ask('DELETE', members, { user_ids });
    await hear(GROUP_RECEIVED);
    expect(await linked('GroupMembership')).toEqual(['builders']);
    const asked = async () =>
      (await requests()).filter((request) => request.startsWith('GET')).map((path) => path.replace(/\?.*/, ''));
    expect(await asked()).toEqual(expected);
  }
});
