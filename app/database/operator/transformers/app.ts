/*
 * Fills rows of the app's info and global tables from raw records. Both functions hand
 * `prepareBaseRecord` the table, the value and a mapper, which copies the raw fields one by one
 * under the model's names.
 */
import { VL_TABLES } from '@/constants/database';
import type { GlobalModel } from '@/database/models/global';
import type { InfoModel } from '@/database/models/info';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';

export interface RawInfo {
  version_number: string;
  build_number: string;
  created_at: number;
}

export interface RawGlobal {
  id: string;
  value: GlobalModel['value'];
}

export const transformInfoRecord = ({ database, value }: TransformerArgs<InfoModel, RawInfo>): InfoModel =>
  prepareBaseRecord({
    database,
    tableName: VL_TABLES.APP.INFO,
    value,
    // The id isn't touched here, as `RawInfo` carries none.
    fieldsMapper: (info) => {
      info.buildNumber = value.raw.build_number;
      info.createdAt = value.raw.created_at;
      info.versionNumber = value.raw.version_number;
    },
  });

export const transformGlobalRecord = ({ database, value }: TransformerArgs<GlobalModel, RawGlobal>): GlobalModel =>
  prepareBaseRecord({
    database,
    tableName: VL_TABLES.APP.GLOBAL,
    value,
    fieldsMapper: (global) => {
      // Set for a stored row as well as for a new one.
      global.id = value.raw.id;
      global.value = value.raw.value;
    },
  });
