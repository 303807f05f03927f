/** Attachments, and where their downloaded copies lie. */

import { existsAsKnown } from '@platform/files/files';
import type { Observable } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { FileModel } from '@/database/models/file';
import { notEq, oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { ApiFileInfo } from '@/types/file';
import { findRow } from './shared';

const fileRows = (database: Database) => database.get<FileModel>(VL_TABLES.SERVER.FILE);

/** Resolves to undefined when the file isn't stored or can't be read. */
export const getFileById = (database: Database, fileId: string): Promise<FileModel | undefined> =>
  findRow(fileRows(database), fileId);

export const observeFileById = (database: Database, fileId: string): Observable<FileModel | undefined> =>
  fileRows(database).observe(fileId);

export const queryFilesForPost = (database: Database, postId: string) =>
  fileRows(database).query(where('post_id', postId));

export const queryFilesWithCopy = (database: Database) => fileRows(database).query(where('local_path', notEq('')));

export const observeFilesForPost = (database: Database, postId: string): Observable<FileModel[]> =>
  queryFilesForPost(database, postId).observe();

/** The files of posts by post id, as plain objects with an empty `user_id`. */
export async function getFilesOfPosts(database: Database, postIds: string[]) {
  const records = await fileRows(database)
    .query(where('post_id', oneOf(postIds)))
    .fetch();
  const byPost = new Map<string, ApiFileInfo[]>();
  for (const file of await filesLocalPathValidation(records, '')) {
    const postId = file.post_id ?? '';
    byPost.set(postId, [...(byPost.get(postId) ?? []), file]);
  }
  return byPost;
}

/** Files by their ids, as plain objects with an empty `user_id`. */
export async function getFilesByIds(database: Database, ids: string[]) {
  const records = await fileRows(database)
    .query(where('id', oneOf(ids)))
    .fetch();
  return new Map((await filesLocalPathValidation(records, '')).map((file) => [file.id ?? '', file]));
}

/**
 * Converts files to plain objects. `localPath` is empty when the downloaded copy is no longer on the device; the store
 * isn't changed.
 */
export const filesLocalPathValidation = (records: readonly FileModel[], authorId: string): Promise<ApiFileInfo[]> =>
  Promise.all(
    records.map(async (record) => {
      const file = record.toFileInfo(authorId);
      const isGone = file.localPath && !(await existsAsKnown(file.localPath).catch(() => false));
      return isGone ? { ...file, localPath: '' } : file;
    }),
  );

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
