import { remove } from '@platform/files/files';
import { downloadFile, downloadProfileImage } from '@/actions/remote/file';
import { type GalleryItem, galleryItemToFileInfo } from '@/components/gallery/gallery_item';
import { fileExists, getLocalFilePathFromFile } from '@/utils/file/file';
import { logDebug } from '@/utils/log';
import { getFullErrorMessage } from '@/utils/server/client_error';

/**
 * Returns the "file://…" path of the item's copy on the device. If there is none, downloads it into the cache. Throws
 * if that fails or `signal` is aborted.
 */
export async function fetchItem(
  serverUrl: string,
  item: GalleryItem,
  { onProgress, signal }: { onProgress: (fraction: number) => void; signal: AbortSignal },
) {
  const path = cachePathOf(serverUrl, item);
  const copy = await firstThatExists(item.uri.startsWith('file:') ? [item.uri, path] : [path]);
  signal.throwIfAborted();
  if (copy) return copy;

  const task =
    item.type === 'avatar'
      ? downloadProfileImage(serverUrl, item.id, { lastPictureUpdate: item.lastPictureUpdate, localPath: path })
      : downloadFile(serverUrl, item.id, path);
  signal.addEventListener('abort', task.cancel);
  await task.progress(onProgress);
  // The download was finished before it could be cancelled.
  if (signal.aborted) await remove(path).catch((error) => logDebug('error on cancel', getFullErrorMessage(error)));
  signal.throwIfAborted();
  return path;
}

/** The file name of a saved or shared copy. Profile pictures get an extension, since they are named after a person. */
export const savedNameOf = ({ type, name }: GalleryItem) => (type === 'avatar' ? `${name}.png` : name);

function cachePathOf(serverUrl: string, item: GalleryItem) {
  const { id, name, type, lastPictureUpdate } = item;
  const picture = { id, name: `${name}-${lastPictureUpdate}.png`, extension: 'png' };
  return getLocalFilePathFromFile(serverUrl, type === 'avatar' ? picture : galleryItemToFileInfo(item));
}

async function firstThatExists(paths: string[]) {
  const found = await Promise.all(paths.map(fileExists));
  return paths[found.indexOf(true)];
}
