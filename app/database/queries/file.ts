/** Attachments, and where their downloaded copies lie. */
import type { Observable } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { FileModel } from '@/database/models/file';
import { where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { ApiFileInfo } from '@/types/file';
import { logError } from '@/utils/log';

interface Failure {
  error: unknown;
}

const fileRows = (database: Database) => database.get<FileModel>(VL_TABLES.SERVER.FILE);

/** Nothing for a file that isn't stored, and when it can't be read. */
export const getFileById = (database: Database, fileId: string): Promise<FileModel | undefined> =>
  fileRows(database)
    .findOptional(fileId)
    .catch(() => undefined);

export const observeFileById = (database: Database, fileId: string): Observable<FileModel | undefined> =>
  fileRows(database).observe(fileId);

export const queryFilesForPost = (database: Database, postId: string) =>
  fileRows(database).query(where('post_id', postId));

export const observeFilesForPost = (database: Database, postId: string): Observable<FileModel[]> =>
  queryFilesForPost(database, postId).observe();

export async function updateLocalFile(serverUrl: string, file: ApiFileInfo): Promise<FileModel[] | Failure> {
  try {
    const { operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
    return await operator.handleFiles({ files: [file], prepareRecordsOnly: false });
  } catch (error) {
    logError('Failed updateLocalFile', error);
    return { error };
  }
}

/** Changes nothing when the file isn't stored. */
export async function updateLocalFilePath(
  serverUrl: string,
  fileId: string,
  localPath: string,
): Promise<Partial<Failure>> {
  try {
    const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
    const setPath = (file: FileModel) => {
      file.localPath = localPath;
    };
    await database.write(async () => (await getFileById(database, fileId))?.update(setPath), 'updateLocalFilePath');
    return {};
  } catch (error) {
    logError('Failed updateLocalFilePath', error);
    return { error };
  }
}

export async function getLocalFileInfo(
  serverUrl: string,
  fileId: string,
): Promise<{ file?: FileModel; error?: unknown }> {
  try {
    const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
    return { file: await getFileById(database, fileId) };
  } catch (error) {
    return { error };
  }
}
