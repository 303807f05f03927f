/** The folders in which the device keeps downloaded and picked files, one for each server. */
import { cacheDirectory, empty, type FileInfo, info } from '@platform/files/files';
import { urlSafeBase64Encode } from '@/utils/server/security';

/** Deletes a server's files, except those with the paths `unsent`. */
export async function deleteFileCache(serverUrl: string, unsent?: readonly string[]) {
  // An empty name would stand for the folder that holds the caches of all servers.
  if (!serverUrl) throw new Error('No cache folder is named');
  await empty(cacheFolderOf(serverUrl), unsent);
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
