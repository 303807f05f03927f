import { VL_TABLES } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { InfoModel } from '@/database/models/info';
import { sortBy, take } from '@/database/objects/conditions';

/** The version of the app that started last; nothing also when it can't be read. */
export async function getLastInstalledVersion(): Promise<InfoModel | undefined> {
  try {
    const { database } = DatabaseManagerSingleton.getAppDatabaseAndOperator();
    const versions = database.get<InfoModel>(VL_TABLES.APP.INFO).query(sortBy('created_at', 'desc'), take(1));
    return (await versions.fetch())[0];
  } catch {
    return undefined;
  }
}
