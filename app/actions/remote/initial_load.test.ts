import { beforeEach, expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import type { ApiTeam } from '@/types/team';
import { loadFirstTeam, retryInitialChannel, retryInitialTeamAndChannel } from './initial_load';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/utils/log');

const { server, getAnn, getBob, getStore, read, fault } = openTestChannels();

const TABLES = ['Category', 'CategoryChannel', 'Channel', 'MyChannel', 'MyTeam', 'Team'];
const CURRENT = `select name from Team where id = (select trim(value, '"') from System where id = 'currentTeamId')
  union all select name from Channel where id = (select trim(value, '"') from System where id = 'currentChannelId')`;

/** As if the first sync had only stored the user. */
beforeEach(async () => {
  const { database } = getStore();
  const statements = [...TABLES, "System where id like 'current%' and id <> 'currentUserId'"].map((table) => ({
    sql: `delete from ${table}`,
  }));
  await database.write(() => database.execute(statements, [...TABLES, 'System']), 'empty');
});

const counts = () => read(`select ${TABLES.map((table) => `(select count(*) > 0 from ${table})`).join(' || ')}`);

test('a team’s channels come with their categories, and the default one becomes the current one', async () => {
  const [team] = await getBob().ask<ApiTeam[]>('GET', '/users/me/teams');
  expect(await retryInitialChannel(server.url, team?.id ?? '')).toEqual({});
  expect(await read(CURRENT)).toEqual(['town-square']);
  expect(await counts()).toEqual(['111100']);
});

async function joinLakes() {
  const lakes = await getAnn().ask<ApiTeam>('POST', '/teams', { name: 'lakes', display_name: 'Lakes' });
  await getAnn().ask('POST', `/teams/${lakes.id}/members`, { team_id: lakes.id, user_id: getBob().id });
}

test('of several teams, the first one is stored ahead of the others', async () => {
  expect(await loadFirstTeam(server.url)).toEqual({ isStored: false });
  expect(await counts()).toEqual(['000000']);
  await joinLakes();
  expect(await loadFirstTeam(server.url)).toEqual({ isStored: true });
  expect(await read(CURRENT)).toEqual(['harbour']);
  expect(await read('select distinct t.name from Channel c join Team t on t.id = c.team_id')).toEqual(['harbour']);
});

test('without a current team, the server’s primary one is chosen', async () => {
  await joinLakes();
  await server.control('config', { ExperimentalPrimaryTeam: 'LAKES' });
  expect(await retryInitialTeamAndChannel(server.url)).toEqual({});
  expect(await read(CURRENT)).toEqual(['lakes', 'town-square']);
  expect(await counts()).toEqual(['111111']);
  expect(await read("select value from Config where id = 'ExperimentalPrimaryTeam'")).toEqual(['LAKES']);
});

test.each(['config/client', 'preferences', 'teams$', 'channels$', 'channels/members', 'categories'])(
  'when %s fails, nothing is stored',
  async (path) => {
    await fault('GET', path, { status: 500 });
    expect((await retryInitialTeamAndChannel(server.url)).error).toBeInstanceOf(Error);
    expect(await counts()).toEqual(['000000']);
    expect(await read(CURRENT)).toEqual([]);
  },
);
