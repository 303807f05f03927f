/** Stores where the device's copies of files are, and deletes these copies. */

import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { FileModel } from '@/database/models/file';
import { getUnsentFiles } from '@/database/queries/draft';
import { getFileById, queryFilesWithCopy } from '@/database/queries/file';
import type { ApiFileInfo } from '@/types/file';
import { deleteFileCache } from '@/utils/file/file_cache';
import { logError } from '@/utils/log';

interface Failure {
  error: unknown;
}

export async function updateLocalFile(serverUrl: string, file: ApiFileInfo): Promise<FileModel[] | Failure> {
  try {
    const { operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
    return await operator.handleFiles({ files: [file], prepareRecordsOnly: false });
  } catch (error) {
    logError('Failed updateLocalFile', error);
    return { error };
  }
}

/** Does nothing when the file isn't stored. */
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

/**
 * Deletes the copies of a server's files, except those that wait to be uploaded. Views that show a deleted copy are
 * updated.
 */
export async function deleteLocalFiles(serverUrl: string): Promise<Partial<Failure>> {
  try {
    const { database, operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
    const reading = [getUnsentFiles(database), DatabaseManagerSingleton.readWaiting(serverUrl, getUnsentFiles)];
    await deleteFileCache(serverUrl, (await Promise.all(reading)).flat());
    const forgetPath = (file: FileModel) => {
      file.localPath = '';
    };
    const files = await queryFilesWithCopy(database).fetch();
    await operator.batchRecords(
      files.map((file) => file.prepareUpdate(forgetPath)),
      'deleteLocalFiles',
    );
    return {};
  } catch (error) {
    logError('error on deleteLocalFiles', error);
    return { error };
  }
}
