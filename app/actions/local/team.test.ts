import { beforeEach, expect, test, vi } from 'vitest';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import { prepareMyTeams } from '@/database/operator/team_preparation';
import { apiTeam, apiTeamMember } from '@/database/testing/test_records';
import * as actions from './team';

vi.mock('@/utils/log');

let store: Awaited<ReturnType<typeof openTestStore>>;
beforeEach(async () => {
  store = await openTestStore();
});

test('a team keeps its last 15 searches, each once', async () => {
  const now = vi.spyOn(Date, 'now');
  const search = (term: string, time: number) => {
    now.mockReturnValue(time);
    return actions.addSearchToTeamSearchHistory(serverUrl, 't1', term);
  };
  for (let i = 1; i <= actions.MAX_TEAM_SEARCHES; i++) await search(`term ${i}`, i);
  await search('term 1 ', 16);
  const terms = () => store.read('select term from TeamSearchHistory order by created_at');
  expect([(await terms()).length, (await terms()).at(-1)]).toEqual([15, 'term 1']);
  const { searchModel } = await search('new', 17);
  expect([(await terms()).length, (await terms())[0]]).toEqual([15, 'term 3']);

  const id = searchModel?.id ?? '';
  expect((await actions.removeSearchFromTeamSearchHistory(serverUrl, id)).teamSearch?.term).toBe('new');
  expect(await actions.removeSearchFromTeamSearchHistory(serverUrl, id)).toEqual({});
  expect(await terms()).toHaveLength(14);
  vi.restoreAllMocks();
});

test('a team that the user has left is forgotten', async () => {
  const pending = prepareMyTeams(store.operator, [apiTeam('t1'), apiTeam('t2')], [apiTeamMember('t1')]);
  await store.operator.batchRecords((await Promise.all(pending)).flat(), 'test');
  await store.setSystem({ teamHistory: '["t1","t2"]' });
  await actions.removeUserFromTeam(serverUrl, 't2');
  await actions.removeUserFromTeam(serverUrl, 't1');
  expect(await store.read('select id from Team')).toEqual(['t2']);
  expect(await store.read("select value from System where id = 'teamHistory'")).toEqual(['["t2"]']);
});
