/** The folders in which the device keeps downloaded and picked files, one for each server. */
import { cacheDirectory, documentDirectory, empty, type FileInfo, info, remove } from '@platform/files/files';
import { urlSafeBase64Encode } from '@/utils/server/security';

/** Deletes a server's files, except those with the paths `unsent`. */
export const deleteFileCache = (serverUrl: string, unsent?: readonly string[]) =>
  deleteFileCacheByDir(urlSafeBase64Encode(serverUrl), unsent);

/** Deletes the files in a folder of the cache. */
export async function deleteFileCacheByDir(folder: string, except?: readonly string[]) {
  // An empty name would stand for the folder that holds the caches of all servers.
  if (!folder) throw new Error('No cache folder is named');
  await empty(cacheFolder(folder), except);
}

const cacheFolder = (name: string) => `${cacheDirectory}${name}`;

export const cacheFolderOf = (serverUrl: string) => cacheFolder(urlSafeBase64Encode(serverUrl));

/** The content and the size of a server's folder in the cache. */
export async function getAllFilesInCachesDirectory(
  serverUrl: string,
): Promise<{ files?: FileInfo[]; totalSize?: number; error?: unknown }> {
  try {
    const folder = await info(cacheFolderOf(serverUrl));
    return { files: folder.exists ? [folder] : [], totalSize: folder.size };
  } catch (error) {
    return { error };
  }
}

/** Removes the files that version 1 of the app has left on the device. */
export async function deleteV1Data() {
  await Promise.allSettled(['mmkv', 'entities'].map((name) => remove(documentDirectory + name)));
}
