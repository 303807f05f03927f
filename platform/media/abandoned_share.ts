import { getCurrentActivityName } from '@platform/device/activity';
import { cacheDirectory, remove } from '@platform/files/files';
import { SHARE_CACHE } from './kept_share';

/** The copies of shared files, and the stills of their videos. */
export const SHARED_FILES = `${cacheDirectory}shared/`;

export async function deleteShare() {
  await Promise.all([caches.delete(SHARE_CACHE), remove(SHARED_FILES)]);
}

/** Deletes a share that was neither sent nor closed. Does nothing on the share page, which still uses it. */
export async function clearAbandonedShare() {
  if (globalThis.caches && getCurrentActivityName() === 'MainActivity') await deleteShare();
}
