/*
 * Stores users in the local database, one raw record per id. `handleRecords` matches them with
 * stored rows and asks `shouldUpdateUserRecord` whether a row needs an update. By default the
 * models are only prepared, for the caller to batch.
 */
import { VL_TABLES } from '@/constants/database';
import type { UserModel } from '@/database/models/user';
import type { BaseDataOperator } from '@/database/operator/base_operator';
import { getUniqueRawsBy } from '@/database/operator/records';
import { transformUserRecord } from '@/database/operator/transformers/user';
import type { ApiUser } from '@/types/user';
import { isEmptyInput } from './empty_input';

interface HandleUsers {
  users: ApiUser[] | undefined;
  prepareRecordsOnly?: boolean;
}

export async function handleUsers(
  operator: BaseDataOperator,
  { users, prepareRecordsOnly = true }: HandleUsers,
): Promise<UserModel[]> {
  if (isEmptyInput(users, 'users', 'handleUsers method')) return [];
  // Against a row with update time 100 and status `away`, a raw user with time 100 and status
  // `online` leads to an update, while one with time 90 and no status doesn't.
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformUserRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: users, key: 'id' }),
      tableName: VL_TABLES.SERVER.USER,
      prepareRecordsOnly,
      shouldUpdate: shouldUpdateUserRecord,
    },
    'handleUsers',
  );
}

/** Older records count for their status alone. */
export const shouldUpdateUserRecord = (record: UserModel, raw: ApiUser): boolean =>
  raw.update_at > record.updateAt || Boolean(raw.status && raw.status !== record.status);
