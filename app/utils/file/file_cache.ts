/** The folders in which the files of servers are kept. */
import { cacheDirectory, create, documentDirectory, exists, type FileInfo, info, remove } from '@platform/files/files';
import { urlSafeBase64Encode } from '@/utils/server/security';

export const deleteFileCache = (serverUrl: string) => deleteFileCacheByDir(urlSafeBase64Encode(serverUrl));

/** Empties a folder of the cache. */
export async function deleteFileCacheByDir(folder: string) {
  // Without a name it would be the cache of all servers.
  if (!folder) throw new Error('No cache folder is named');
  const path = cacheFolder(folder);
  if (await exists(path)) {
    await remove(path);
    await create(path);
  }
  return true;
}

export const cacheFolder = (name: string) => `${cacheDirectory}${name}`;

/** The server's folders in the cache, with all that they hold. */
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

/** Removes what the app's first generation left. */
export async function deleteV1Data() {
  await Promise.allSettled(['mmkv', 'entities'].map((name) => remove(documentDirectory + name)));
}
