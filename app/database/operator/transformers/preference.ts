/*
 * Fills a preference's row, in which the user, the category and the name say what the value is
 * for.
 */
import { VL_TABLES } from '@/constants/database';
import type { PreferenceModel } from '@/database/models/preference';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiPreference } from '@/types/preference';

export const transformPreferenceRecord = ({
  database,
  value,
}: TransformerArgs<PreferenceModel, ApiPreference>): PreferenceModel =>
  prepareBaseRecord({
    database,
    tableName: VL_TABLES.SERVER.PREFERENCE,
    value,
    // The raw record's fields are copied without defaults, and the row's id is left alone.
    fieldsMapper: (preference) => {
      const { raw } = value;
      preference.category = raw.category;
      preference.name = raw.name;
      preference.userId = raw.user_id;
      preference.value = raw.value;
    },
  });
