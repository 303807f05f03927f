/** The folders in which the device keeps downloaded and picked files, one for each server. */
import { cacheDirectory, empty, type FileInfo, info } from '@platform/files/files';
import { urlSafeBase64Encode } from '@/utils/server/security';

/** Deletes a server's files, except those with the paths `unsent`. */
export const deleteFileCache = (serverUrl: string, unsent?: readonly string[]) =>
  deleteFileCacheByDir(urlSafeBase64Encode(serverUrl), unsent);

/** Deletes the files in a folder of the cache, except those with the paths `kept`. Gives true once they are gone. */
export async function deleteFileCacheByDir(folder: string, kept?: readonly string[]): Promise<true> {
  // An empty name would stand for the folder that holds the caches of all servers.
  if (!folder) throw new Error('No cache folder is named');
  await empty(`${cacheDirectory}${folder}`, kept);
  return true;
}

export const cacheFolderOf = (serverUrl: string) => `${cacheDirectory}${urlSafeBase64Encode(serverUrl)}`;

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
