/*
 * Checks how the server's setting, its version and the user's stored preference together decide
 * whether collapsed threads are on, and whether the user is offered the choice. A call of
 * openTestOperator before each test sets the shared database and operator; configure then writes
 * settings through the operator, while choose saves a preference record directly. The table test
 * reads each answer once, and the last test subscribes to the live value.
 */
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import type { PreferenceModel } from '@/database/models/preference';
import { newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import { getHasCRTChanged, getIsCRTEnabled, observeCRTUserPreferenceDisplay, observeIsCRTEnabled } from './crt';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

const configure = (CollapsedThreads: string, Version = '9.11.0') => {
  const configs = Object.entries({ CollapsedThreads, Version }).map(([id, value]) => ({ id, value }));
  return operator.handleConfigs({ configs, prepareRecordsOnly: false });
};

const choice = (value: string) => ({
  category: 'display_settings',
  name: 'collapsed_reply_threads',
  value,
});

const choose = (value: string) =>
  save(database, newRecord<PreferenceModel>(database, 'Preference', { id: 'choice', ...choice(value) }));

// The 7.5.0 row is off although the user chose "on", yet the choice is still offered:
// observeCRTUserPreferenceDisplay looks at the setting alone, not at the version.
test.each([
  ['always_on', '9.11.0', 'off', true, false],
  ['default_on', '9.11.0', '', true, true],
  ['default_on', '9.11.0', 'off', false, true],
  ['default_on', '7.5.0', 'on', false, true],
  ['disabled', '9.11.0', 'on', false, false],
  ['', '9.11.0', 'on', true, false],
])('setting %j on %s, chosen %j: on %j, to choose %j', async (setting, version, chosen, isOn, isOffered) => {
  await configure(setting, version);
  // An empty choice stores no preference at all, so that row shows what default_on means for a
  // user who never chose.
  if (chosen) await choose(chosen);
  expect(await getIsCRTEnabled(database)).toBe(isOn);
  expect(await firstValueFrom(observeCRTUserPreferenceDisplay(database))).toBe(isOffered);
  // One of the two values always matches the current state, so exactly one counts as a change.
  // While threads are on, "on" gives false and "off" gives true.
  const changes = ['on', 'off'].map((value) => getHasCRTChanged(database, [{ ...choice(value), user_id: 'u1' }]));
  expect(await Promise.all(changes)).toEqual([!isOn, isOn]);
  expect(await getHasCRTChanged(database, [])).toBe(false);
});

test('the live value follows the setting and the choice, and tells only changes', async () => {
  const values: boolean[] = [];
  observeIsCRTEnabled(database).subscribe((value) => values.push(value));
  await settle();
  // Nothing is configured at first, hence false. default_on makes it true, choosing "on" leaves it
  // true and so emits nothing, and disabled makes it false: three values from four states.
  for (const step of [() => configure('default_on'), () => choose('on'), () => configure('disabled')]) {
    await step();
    await settle();
  }
  expect(values).toEqual([false, true, false]);
});
