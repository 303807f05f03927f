/** The folders in which the device keeps downloaded files, one for each server. */
import { cacheDirectory, create, documentDirectory, exists, type FileInfo, info, remove } from '@platform/files/files';
import { urlSafeBase64Encode } from '@/utils/server/security';

export const deleteFileCache = (serverUrl: string) => deleteFileCacheByDir(urlSafeBase64Encode(serverUrl));

/** Deletes the files in a folder of the cache. */
export async function deleteFileCacheByDir(folder: string) {
  // An empty name would stand for the folder that holds the caches of all servers.
  if (!folder) throw new Error('No cache folder is named');
  const path = cacheFolder(folder);
  if (await exists(path)) {
    await remove(path);
    await create(path);
  }
  return true;
}

export const cacheFolder = (name: string) => `${cacheDirectory}${name}`;

/** The content and the size of a server's folder in the cache. */
export async function getAllFilesInCachesDirectory(
  serverUrl: string,
): Promise<{ files?: FileInfo[]; totalSize?: number; error?: unknown }> {
  try {
    const folder = await info(cacheFolder(urlSafeBase64Encode(serverUrl)));
    return { files: folder.exists ? [folder] : [], totalSize: folder.size };
  } catch (error) {
    return { error };
  }
}

/** Removes the files that version 1 of the app has left on the device. */
export async function deleteV1Data() {
  await Promise.allSettled(['mmkv', 'entities'].map((name) => remove(documentDirectory + name)));
}
