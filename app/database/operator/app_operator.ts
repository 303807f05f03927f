/*
 * Turns raw app info and global values into rows of the app's own database. Both handlers log a
 * warning and give an empty list when they get nothing; otherwise they pass unique raw records, a
 * matching field and a transformer to `handleRecords`, which finds the stored rows and prepares
 * creations and updates. With `prepareRecordsOnly` set, the caller has to write the returned
 * models itself.
 */
import { VL_TABLES } from '@/constants/database';
import type { GlobalModel } from '@/database/models/global';
import type { InfoModel } from '@/database/models/info';
import { logWarning } from '@/utils/log';
import { BaseDataOperator } from './base_operator';
import { buildAppInfoKey } from './natural_keys';
import { getUniqueRawsBy, transformerOf } from './records';

interface HandleInfo {
  info: RawInfo[] | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleGlobal {
  globals: RawGlobal[] | undefined;
  prepareRecordsOnly: boolean;
}

/** The write side of the app's own database. */
export class AppDataOperator extends BaseDataOperator {
  /**
   * As an arrow function in a field, it keeps its `this` when it is passed on without the
   * operator.
   */
  handleInfo = async ({ info, prepareRecordsOnly }: HandleInfo): Promise<InfoModel[]> => {
    if (!info?.length) {
      logWarning('An empty or undefined "info" array has been passed to the handleInfo');
      return [];
    }
    // Stored rows are fetched by `version_number`, and `buildAppInfoKey` then decides which of
    // them belongs to a raw record. A key without a stored row leads to a new row.
    return this.handleRecords(
      {
        fieldName: 'version_number',
        buildKeyRecordBy: buildAppInfoKey,
        transformer: transformInfoRecord,
        createOrUpdateRawValues: getUniqueRawsBy({ raws: info, key: 'version_number' }),
        prepareRecordsOnly,
      },
      'handleInfo',
    );
  };

  /**
   * Without a key builder, `id` alone both fetches and matches the rows. No delete list is passed,
   * so stored globals that are missing from `globals` stay.
   */
  handleGlobal = async ({ globals, prepareRecordsOnly }: HandleGlobal): Promise<GlobalModel[]> => {
    if (!globals?.length) {
      logWarning('An empty or undefined "globals" array has been passed to the handleGlobal');
      return [];
    }
    return this.handleRecords(
      {
        fieldName: 'id',
        transformer: transformGlobalRecord,
        createOrUpdateRawValues: getUniqueRawsBy({ raws: globals, key: 'id' }),
        prepareRecordsOnly,
      },
      'handleGlobal',
    );
  };
}

export interface RawInfo {
  version_number: string;
  build_number: string;
  created_at: number;
}

export interface RawGlobal {
  id: string;
  value: GlobalModel['value'];
}

export const transformInfoRecord = transformerOf<InfoModel, RawInfo>(VL_TABLES.APP.INFO, (info, raw) => {
  info.buildNumber = raw.build_number;
  info.createdAt = raw.created_at;
  info.versionNumber = raw.version_number;
});

export const transformGlobalRecord = transformerOf<GlobalModel, RawGlobal>(VL_TABLES.APP.GLOBAL, (global, raw) => {
  global.value = raw.value;
});
