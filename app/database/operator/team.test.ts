import { beforeEach, expect, test, vi } from 'vitest';
import { openTestOperator } from '@/database/testing/test_database';
import { apiTeam, apiTeamMember } from '@/database/testing/test_records';
import type { ApiTeam, ApiTeamMembership } from '@/types/team';
import { logWarning } from '@/utils/log';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let operator: Server['operator'];
beforeEach(async () => {
  ({ operator } = await openTestOperator());
});

const now = { prepareRecordsOnly: false };

test('nothing to store is logged and gives an empty list', async () => {
  const results = await Promise.all([
    operator.handleTeam({ teams: [], prepareRecordsOnly: true }),
    operator.handleTeamMemberships({ teamMemberships: undefined, prepareRecordsOnly: true }),
    operator.handleMyTeam({ myTeams: [], prepareRecordsOnly: true }),
    operator.handleTeamChannelHistory({ teamChannelHistories: [], prepareRecordsOnly: true }),
    operator.handleTeamSearchHistory({ teamSearchHistories: [], prepareRecordsOnly: true }),
  ]);
  expect(results.flat()).toEqual([]);
  expect(logWarning).toHaveBeenCalledTimes(5);
  expect(logWarning).toHaveBeenCalledWith(
    'An empty or undefined "teams" array has been passed to the handleTeam method',
  );
});

test.each<[string, string, Partial<ApiTeam>, object | undefined]>([
  ['new', 't2', { display_name: 'New' }, { id: 't2', displayName: 'New', isNew: true }],
  ['new and deleted', 't2', { delete_at: 9 }, undefined],
  ['unchanged', 't1', { display_name: 'New' }, undefined],
  ['changed', 't1', { display_name: 'New', update_at: 6 }, { displayName: 'New', isNew: false }],
  ['older than the stored one', 't1', { update_at: 4 }, { updateAt: 4 }],
  ['deleted since', 't1', { update_at: 6, delete_at: 6 }, { updateAt: 6 }],
])('a team, %s', async (_name, id, change, expected) => {
  await operator.handleTeam({ teams: [apiTeam('t1', { update_at: 5 })], ...now });
  const models = await operator.handleTeam({
    teams: [apiTeam(id), apiTeam(id, { update_at: 5, ...change })],
    prepareRecordsOnly: true,
  });
  expect(models).toEqual(expected ? [expect.objectContaining(expected)] : []);
});

test.each<[string, string, Partial<ApiTeamMembership>, object | undefined]>([
  ['new', 't2', { scheme_admin: true }, { id: 't2-me', teamId: 't2', userId: 'me', schemeAdmin: true }],
  ['new and ended', 't2', { delete_at: 9 }, undefined],
  ['unchanged', 't1', { roles: 'other' }, undefined],
  ["of somebody who became the team's administrator", 't1', { scheme_admin: true }, { schemeAdmin: true }],
])('a membership, %s', async (_name, teamId, change, expected) => {
  await operator.handleTeamMemberships({ teamMemberships: [apiTeamMember('t1')], ...now });
  const models = await operator.handleTeamMemberships({
    teamMemberships: [apiTeamMember(teamId, change)],
    prepareRecordsOnly: true,
  });
  expect(models).toEqual(expected ? [expect.objectContaining(expected)] : []);
});

test("the user's view of a team changes with the roles alone", async () => {
  await operator.handleMyTeam({ myTeams: [{ id: 't1', roles: '' }], ...now });
  const myTeams = ['', 'team_user'].map((roles) => ({ id: 't1', roles }));
  expect(await operator.handleMyTeam({ myTeams: myTeams.slice(0, 1), prepareRecordsOnly: true })).toEqual([]);
  expect(await operator.handleMyTeam({ myTeams, prepareRecordsOnly: true })).toEqual([
    expect.objectContaining({ roles: 'team_user' }),
  ]);
});

test('a repeated search changes its time alone, and each team has its own', async () => {
  const search = (team_id: string, created_at: number) => ({ team_id, term: 'cake', display_term: 'cake', created_at });
  await operator.handleTeamSearchHistory({ teamSearchHistories: [search('t1', 1)], ...now });
  const teamSearchHistories = [search('t1', 2), search('t2', 3), search('t1', 4)];
  const searches = await operator.handleTeamSearchHistory({ teamSearchHistories, prepareRecordsOnly: true });
  expect(searches).toEqual([
    expect.objectContaining({ isNew: true, teamId: 't2' }),
    expect.objectContaining({ isNew: false, changedColumns: ['created_at'], createdAt: 4 }),
  ]);
});
