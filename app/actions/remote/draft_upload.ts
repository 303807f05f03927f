/** Adds files to a draft, uploads them, and removes them again. */
import { removeCopy } from '@platform/files/files';
import type { IntlShape } from 'react-intl';
import { combineLatest, firstValueFrom } from 'rxjs';
import { attemptLocally } from '@/actions/attempt';
import { addFilesToDraft, removeDraftFile, updateDraftFile } from '@/actions/local/draft';
import { DEFAULT_SERVER_MAX_FILE_SIZE } from '@/constants/post_draft';
import type { Database } from '@/database/objects/database';
import { observeCanUploadFiles, observeConfigIntValue, observeMaxFileCount } from '@/database/queries/config';
import { DraftUploadManagerSingleton, uploadStateOf } from '@/managers/draft_upload_manager';
import type { DraftPlace } from '@/types/draft';
import type { ApiFileInfo } from '@/types/file';
import { type ExtractedFileInfo, fileMaxWarning, fileSizeWarning, uploadDisabledWarning } from '@/utils/file/file';
import { logDebug } from '@/utils/log';

/**
 * Adds files to a draft and starts their uploads. If they break a limit, adds none, and the message of `error` tells
 * the user why.
 */
export async function attachFiles(intl: IntlShape, place: DraftPlace, picked: readonly ExtractedFileInfo[]) {
  const { serverUrl, channelId, rootId } = place;
  const files = picked.map(toUploadEntry);
  const { error } = await attemptLocally('error on attachFiles', serverUrl, async ({ database }) => {
    const limits = await getLimits(database);
    const refuse = (held: number) => findRefusal(intl, limits, { files, held });
    const storing = addFilesToDraft({ serverUrl, channelId, rootId }, files, refuse);
    for (const file of files) DraftUploadManagerSingleton.prepareUpload(place, file, storing);
    return storing;
  });
  if (error) await discardUploads(files);
  return { error };
}

/** Uploads a draft's file again, if its upload has failed. */
export function retryUpload(place: DraftPlace, file: ApiFileInfo): void {
  if (uploadStateOf(file) !== 'failed') return;
  const again = { ...file, failed: false };
  const storing = updateDraftFile(place, again);
  DraftUploadManagerSingleton.prepareUpload(place, again, storing);
}

export async function removeUpload({ serverUrl, channelId, rootId }: DraftPlace, file: ApiFileInfo): Promise<void> {
  const { error } = await removeDraftFile({ serverUrl, channelId, rootId }, file.clientId ?? '');
  if (!error) await discardUploads([file]);
}

/**
 * Stops the uploads of files that were removed from a draft, and deletes their copies. Not for sent files: their post
 * still uses the copies.
 */
export async function discardUploads(files: readonly ApiFileInfo[]): Promise<void> {
  for (const { clientId } of files) DraftUploadManagerSingleton.cancel(clientId);
  const paths = files.flatMap(({ localPath }) => localPath ?? []);
  await Promise.all(paths.map(removeCopy)).catch((error) => logDebug('error on discardUploads', error));
}

function toUploadEntry({ clientId, localPath, mime_type, name = '', size = 0 }: ExtractedFileInfo): ApiFileInfo {
  const extension = /\.([^.]+)$/.exec(name)?.[1]?.toLowerCase() ?? '';
  return { clientId, localPath, mime_type, name, size, extension };
}

interface Limits {
  canUploadFiles: boolean;
  maxFileCount: number;
  maxFileSize: number;
}

const getLimits = (database: Database): Promise<Limits> =>
  firstValueFrom(
    combineLatest({
      canUploadFiles: observeCanUploadFiles(database),
      maxFileCount: observeMaxFileCount(database),
      maxFileSize: observeConfigIntValue(database, 'MaxFileSize', DEFAULT_SERVER_MAX_FILE_SIZE),
    }),
  );

function findRefusal(
  intl: IntlShape,
  limits: Limits,
  { files, held }: { files: readonly ApiFileInfo[]; held: number },
) {
  if (!limits.canUploadFiles) return uploadDisabledWarning(intl);
  if (held + files.length > limits.maxFileCount) return fileMaxWarning(intl, limits.maxFileCount);
  if (files.some(({ size }) => size > limits.maxFileSize)) return fileSizeWarning(intl, limits.maxFileSize);
  return undefined;
}
