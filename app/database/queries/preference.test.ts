/*
 * Runs the preference queries and the deletion of preferences against a test database that is
 * opened anew before each test. `raw` describes a preference in the shape that the tested
 * functions take, and `store` turns such descriptions into saved rows. Each test then checks what
 * is counted, read or left over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { PreferenceModel } from '@/database/models/preference';
import { sortBy } from '@/database/objects/conditions';
import { deletePreferences } from '@/database/operator/preference';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { newRecord, openTestOperator, save } from '@/database/testing/test_database';
import { differsFromLocalNameFormat, getThemeForCurrentTeam, queryPreferencesByCategoryAndName } from './preference';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let server: Server;
beforeEach(async () => {
  server = await openTestOperator();
});

const raw = (category: string, name: string, value: string) => ({ category, name, value, user_id: 'u1' });

/**
 * The id joins category and name, so the deletion test can tell from the ids alone which rows are
 * left.
 */
function store(...preferences: ReturnType<typeof raw>[]) {
  const { database } = server;
  const rows = preferences.map(({ category, name, value }) =>
    newRecord<PreferenceModel>(database, 'Preference', {
      id: `${category} ${name}`,
      category,
      name,
      value,
      userId: 'u1',
    }),
  );
  return save(database, ...rows);
}

test('an empty name is one to look for, a missing one is not', async () => {
  await store(raw('teams_order', '', 't1,t2'), raw('teams_order', 'other', ''), raw('theme', '', '{}'));
  const count = (name?: string) =>
    queryPreferencesByCategoryAndName(server.database, 'teams_order', { name }).fetchCount();
  // The empty name finds the first row only, no name finds both rows of the category, and the
  // theme row counts nowhere because its category differs.
  expect([await count(''), await count(), await count('none')]).toEqual([1, 2, 0]);
});

test('a team has its own theme or none', async () => {
  await store(raw('theme', '', '{"type":"all"}'), raw('theme', 't1', '{"type":"own"}'), raw('theme', 't2', 'broken'));
  const themes = [];
  for (const teamId of ['', 't1', 't2', 't3']) {
    // The current team is a single stored value, so the teams have to be tried one after the
    // other.
    await setCurrentTeamId(server.operator, teamId);
    themes.push((await getThemeForCurrentTeam(server.database))?.type);
  }
  expect(themes).toEqual(['all', 'own', undefined, undefined]);
});

test.each([
  ['username', true],
  ['full_name', false],
  ['', false],
])('the name format %j changes the names: %j', async (value, expected) => {
  // With "full_name" stored, "username" finds no equal row and gives true, while an empty format
  // is answered before any query.
  await store(raw('display_settings', 'name_format', 'full_name'));
  const preferences = [raw('display_settings', 'name_format', value)];
  expect(await differsFromLocalNameFormat(server.database, preferences)).toBe(expected);
});

test('only the preferences that are named are deleted', async () => {
  await store(raw('theme', 't1', ''), raw('theme', 't2', ''), raw('emoji', 't2', ''), raw('emoji', 't1', ''));
  const batch = vi.spyOn(server.database, 'batch');
  expect(await deletePreferences(server, [raw('unknown', 't1', '')])).toBe(true);
  expect(batch).not.toHaveBeenCalled();
  // The value "x" differs from the stored one, yet the row goes: category and name decide. They
  // count as a pair, so "theme t2" and "emoji t1" stay.
  expect(await deletePreferences(server, [raw('theme', 't1', 'x'), raw('emoji', 't2', '')])).toBe(true);
  expect(await server.database.get('Preference').query(sortBy('id')).fetchIds()).toEqual(['emoji t1', 'theme t2']);
  // On a closed database the deletion resolves to false instead of rejecting.
  await server.database.close();
  expect(await deletePreferences(server, [raw('theme', 't2', '')])).toBe(false);
});
