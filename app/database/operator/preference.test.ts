/*
 * Runs the preferences handler against a test database that is set up anew for each test with two
 * stored rows, `clock` and `links`. The table of cases compares the stored rows after a plain call
 * and after a call with `sync`; the last test looks at the prepared models instead, to tell
 * updates from new rows.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { PreferenceModel } from '@/database/models/preference';
import { newRecord, openTestOperator, save } from '@/database/testing/test_database';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let server: Server;
beforeEach(async () => {
  server = await openTestOperator();
  const { database } = server;
  const stored = { category: 'display_settings', userId: 'me', value: 'on' };
  await save(
    database,
    newRecord<PreferenceModel>(database, 'Preference', { id: 'p1', ...stored, name: 'clock' }),
    newRecord<PreferenceModel>(database, 'Preference', { id: 'p2', ...stored, name: 'links' }),
  );
});

const raw = (name: string, value: string, category = 'display_settings') => ({ category, name, value, user_id: 'me' });

// Each row gives a name, the input, and the expected rows after each of the two calls. The second
// call starts from what the first one left. In the case of `font`, the later duplicate wins, so 2
// is stored, and the sync then deletes `clock` and `links`. A favorite channel is filtered out,
// which leaves the sync an empty set and deletes everything.
test.each([
  ['equal ones', [raw('clock', 'on'), raw('links', 'on')], 'clock=on links=on', 'clock=on links=on'],
  ['a changed one', [raw('clock', 'off')], 'clock=off links=on', 'clock=off'],
  ['a new one, twice', [raw('font', '1'), raw('font', '2')], 'clock=on font=2 links=on', 'font=2'],
  ['one that is not kept', [raw('c1', 'true', 'favorite_channel')], 'clock=on links=on', ''],
  ['none', [], 'clock=on links=on', ''],
])('%s, as changes and as the whole set', async (_name, preferences, afterChanges, afterSync) => {
  const { database, operator } = server;
  const read = async () => {
    const stored = await database.get<PreferenceModel>('Preference').query().fetch();
    // Sorted, so that the comparison doesn't depend on the order in which rows are read.
    return stored.map(({ name, value }) => `${name}=${value}`).sort();
  };
  await operator.handlePreferences({ preferences, prepareRecordsOnly: false });
  expect((await read()).join(' ')).toBe(afterChanges);
  await operator.handlePreferences({ preferences, prepareRecordsOnly: false, sync: true });
  expect((await read()).join(' ')).toBe(afterSync);
});

test('only what differs is written, and a changed row stays the same row', async () => {
  // The spy starts after the setup has saved its rows, so it counts only the handler's writes.
  const batch = vi.spyOn(server.database, 'batch');
  await server.operator.handlePreferences({ preferences: [raw('clock', 'on')], prepareRecordsOnly: false });
  expect(batch).not.toHaveBeenCalled();
  const preferences = [raw('clock', 'off'), raw('font', '1')];
  const models = await server.operator.handlePreferences({ preferences, sync: true, prepareRecordsOnly: true });
  // New rows come first, then updated and deleted ones. `links` is listed because the synced input
  // lacks it.
  expect(models.map(({ name, isNew }) => `${name} ${isNew}`)).toEqual(['font true', 'clock false', 'links false']);
  expect(models[1]?.id).toBe('p1');
});
