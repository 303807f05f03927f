import { VL_TABLES } from '@/constants/database';
import type { PreferenceModel } from '@/database/models/preference';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { ApiPreference } from '@/types/preference';
import { filterPreferences } from '@/utils/user/preference';
import { pluckUnique } from '@/utils/values';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { buildPreferenceKey } from './natural_keys';
import { transformerOf } from './records';

interface HandlePreferences {
  /** Preferences of any category. Those that the device doesn't keep are skipped. */
  preferences: ApiPreference[] | undefined;
  prepareRecordsOnly: boolean;
  /** With `true`, the list is complete: stored preferences that it lacks are deleted. */
  sync?: boolean;
}

export async function handlePreferences(
  operator: BaseDataOperator,
  { preferences, prepareRecordsOnly, sync = false }: HandlePreferences,
): Promise<PreferenceModel[]> {
  const isNews = sync && preferences !== undefined; // an empty list says that none are left
  if (!isNews && isEmptyInput(preferences, 'preferences', 'handlePreferences method')) return [];
  const raws = new Map(filterPreferences(preferences).map((raw) => [buildPreferenceKey(raw), raw]));
  const stored = await fetchStored(operator.database, sync ? undefined : [...raws.values()]);
  const storedByKey = new Map(stored.map((record) => [buildPreferenceKey(record), record]));
  const pairs = [...raws].map(([key, raw]) => ({ raw, record: storedByKey.get(key) }));
  const models = operator.prepareRecords({
    createRaws: pairs.filter(({ record }) => !record),
    updateRaws: pairs.filter(
      ({ raw, record }) =>
        record && (transformPreferenceRecord.wouldChange(record, raw) || record.changedColumns.length),
    ),
    deleteRaws: sync ? stored.filter((record) => !raws.has(buildPreferenceKey(record))) : [],
    transformer: transformPreferenceRecord,
  });
  if (!prepareRecordsOnly) await operator.batchRecords(models, 'handlePreferences');
  return models;
}

/** With `sync`, `preferences` must be all that the user has: stored ones that it lacks are deleted. */
export const prepareMyPreferences = (
  operator: BaseDataOperator,
  preferences: ApiPreference[],
  { sync = false }: { sync?: boolean } = {},
): Promise<PreferenceModel[]> => handlePreferences(operator, { preferences, sync, prepareRecordsOnly: true });

/** Resolves to false when the rows couldn't be deleted. */
export async function deletePreferences({ operator }: { operator: BaseDataOperator }, preferences: ApiPreference[]) {
  try {
    const keys = new Set(preferences.map(buildPreferenceKey));
    const stored = await fetchStored(operator.database, preferences);
    const deleted = stored.filter((row) => keys.has(buildPreferenceKey(row)));
    await operator.batchRecords(
      deleted.map((row) => row.prepareDestroyPermanently()),
      'deletePreferences',
    );
    return true;
  } catch {
    return false;
  }
}

/** Reads all preferences, or those that may match the raw records. The caller must still compare their keys. */
function fetchStored(database: Database, raws?: ApiPreference[]): Promise<PreferenceModel[]> {
  const rows = database.get<PreferenceModel>(VL_TABLES.SERVER.PREFERENCE);
  if (!raws) return rows.query().fetch();
  return rows
    .query(where('category', oneOf(pluckUnique('category')(raws))), where('name', oneOf(raws.map(({ name }) => name))))
    .fetch();
}

export const transformPreferenceRecord = transformerOf<PreferenceModel, ApiPreference>(
  VL_TABLES.SERVER.PREFERENCE,
  (preference, raw) => {
    preference.category = raw.category;
    preference.name = raw.name;
    preference.userId = raw.user_id;
    preference.value = raw.value;
  },
);
