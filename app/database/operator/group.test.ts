/*
 * Tests how groups are linked to channels, teams and members, and how they are found by name. The
 * three link tables share one test, since their handlers follow the same rule: the given list
 * replaces the stored links. The search test links groups to a team and a channel, and then
 * narrows the search by each.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { sortBy } from '@/database/objects/conditions';
import {
  queryGroupsByName,
  queryGroupsByNameInChannel,
  queryGroupsByNameInTeam,
  queryGroupsByNames,
} from '@/database/queries/group';
import { openTestOperator } from '@/database/testing/test_database';
import { deleteGroupTeamById } from './group';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
// Each test, and each table's case of the shared one, gets a new database, so links never carry
// over.
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

const group = (id: string, name: string) => ({ id, name, display_name: name, source: 'custom', remote_id: null });

type Groups = { id: string }[] | undefined;
type Options = { prepareRecordsOnly: boolean };
const ONLY_PREPARED = { prepareRecordsOnly: true };

test.each([
  [
    'GroupChannel',
    (groups: Groups, options: Options = ONLY_PREPARED) =>
      operator.handleGroupChannelsForChannel({ channelId: 'x', groups, ...options }),
  ],
  [
    'GroupTeam',
    (groups: Groups, options: Options = ONLY_PREPARED) =>
      operator.handleGroupTeamsForTeam({ teamId: 'x', groups, ...options }),
  ],
  [
    'GroupMembership',
    (groups: Groups, options: Options = ONLY_PREPARED) =>
      operator.handleGroupMembershipsForMember({ userId: 'x', groups, ...options }),
  ],
])('the links in %s become those to the given groups', async (table, store) => {
  const links = () => database.get(table).query(sortBy('id')).fetchIds();
  expect(await store(undefined, { prepareRecordsOnly: false })).toEqual([]);
  await store([{ id: 'a' }, { id: 'b' }], { prepareRecordsOnly: false });
  const models = await store([{ id: 'b' }, { id: 'c' }]);
  // From a and b to b and c: the link to c is new, the one to a is an existing row due for
  // deletion, and the unchanged b is left out.
  expect(models.map(({ id, isNew }) => [id, isNew])).toEqual([
    ['c-x', true],
    ['a-x', false],
  ]);
  // The models were only prepared, so the table still holds the old links.
  expect(await links()).toEqual(['a-x', 'b-x']);
  await store([{ id: 'c' }], { prepareRecordsOnly: false });
  expect(await links()).toEqual(['c-x']);
  // An empty list is a real answer and removes the remaining link.
  await store([], { prepareRecordsOnly: false });
  expect(await links()).toEqual([]);
});

test('groups are found by a part of their name, in a team and in a channel', async () => {
  const groups = [group('a', 'dev-ops'), group('b', 'Dev_Tools'), group('c', 'sales')];
  await operator.handleGroups({ groups, prepareRecordsOnly: false });
  await operator.handleGroupTeamsForTeam({ teamId: 't1', groups: [{ id: 'a' }], prepareRecordsOnly: false });
  await operator.handleGroupChannelsForChannel({ channelId: 'c1', groups: [{ id: 'b' }], prepareRecordsOnly: false });
  // The search ignores case, and the '-' also finds the '_' in 'Dev_Tools'.
  expect(await queryGroupsByName(database, 'dev-').fetchIds()).toEqual(['a', 'b']);
  expect(await queryGroupsByNameInTeam(database, 'dev', 't1').fetchIds()).toEqual(['a']);
  expect(await queryGroupsByNameInChannel(database, 'dev', 'c1').fetchIds()).toEqual(['b']);
  // Here names must match as a whole, so 'dev' finds nothing.
  expect(await queryGroupsByNames(database, ['sales', 'dev']).fetchIds()).toEqual(['c']);

  await expect(deleteGroupTeamById(database, 'unknown')).rejects.toThrow();
  // The id of a link is the group's id followed by the team's.
  await deleteGroupTeamById(database, 'a-t1');
  expect(await queryGroupsByNameInTeam(database, 'dev', 't1').fetchCount()).toBe(0);
});
