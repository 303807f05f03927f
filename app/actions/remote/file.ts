/** Uploads and downloads files, and builds their addresses. Stores nothing. */
import { DOWNLOAD_TIMEOUT } from '@platform/http/api_client';
import type { ClientResponse } from '@platform/http/client_response';
import { attempt } from '@/actions/attempt';
import type { Client } from '@/client/rest/client';
import { invalidResponse, refusalOf } from '@/client/rest/client_error';
import { getFilesRoute } from '@/client/rest/paths';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import type { ApiFileInfo } from '@/types/file';
import type { PerformanceReport } from '@/types/system';
import { readFileInfo } from '@/utils/file/file_record';
import { emptyFunction } from '@/utils/general';
import { logDebug } from '@/utils/log';
import { getFullErrorMessage } from '@/utils/server/client_error';
import { fieldsOf } from '@/utils/values';

interface UploadFileOptions {
  channelId: string;
  onProgress?: (fraction: number, bytes: number) => void;
  onComplete?: (response: ClientResponse) => void;
  onError?: (error: unknown) => void;
  /** How many bytes of the file to leave out at its beginning. */
  skipBytes?: number;
  isBookmark?: boolean;
}

/** Returns a function that cancels the upload. The upload only succeeded if the answer's code is 201. */
export function uploadFile(
  serverUrl: string,
  file: Pick<ApiFileInfo, 'localPath' | 'mime_type'>,
  {
    channelId,
    onProgress = emptyFunction,
    onComplete = emptyFunction,
    onError = emptyFunction,
    skipBytes = 0,
    isBookmark = false,
  }: UploadFileOptions,
): { cancel: () => void; error?: undefined } | { cancel?: undefined; error: unknown } {
  try {
    const client = NetworkManagerSingleton.getClient(serverUrl);
    const options = { onProgress, onComplete, onError, skipBytes, isBookmark };
    return { cancel: client.uploadAttachment(file, channelId, options) };
  } catch (error) {
    logDebug('error on uploadFile', getFullErrorMessage(error));
    return { error };
  }
}

/** The record of the uploaded file, or the error if the upload failed. */
export function readUploadAnswer(serverUrl: string, response: ClientResponse) {
  const url = getFilesRoute();
  if (!response.ok) return refusalOf(serverUrl, url, response);
  const { file_infos } = fieldsOf(response.data);
  const [file]: unknown[] = response.code === 201 && Array.isArray(file_infos) ? file_infos : [];
  return readFileInfo(file) ?? invalidResponse(serverUrl, url);
}

/** Gets a link with which anybody can open the file, without an account. */
export const fetchPublicLink = (serverUrl: string, fileId: string) =>
  attempt('error on fetchPublicLink', serverUrl, ({ client }) => client.getFilePublicLink(fileId));

// `downloadFile` and `downloadProfileImage` throw when the app has no client for the server. The promise that
// `progress` returns rejects when the download fails, and with the message "cancelled" after `cancel()`.

export function downloadFile(serverUrl: string, fileId: string, localPath: string) {
  const client = NetworkManagerSingleton.getClient(serverUrl);
  return download(client, client.getFileRoute(fileId), localPath);
}

export function downloadProfileImage(
  serverUrl: string,
  userId: string,
  { lastPictureUpdate, localPath }: { lastPictureUpdate: number; localPath: string },
) {
  const client = NetworkManagerSingleton.getClient(serverUrl);
  return download(client, client.getProfilePictureUrl(userId, lastPictureUpdate), localPath);
}

interface Download {
  task: ReturnType<Client['apiClient']['download']>;
  /** The callers that wait for the download. `tell` reports the progress to one of them. */
  waiting: Set<{ tell: (fraction: number) => void }>;
}

/** The running downloads, by the path of the file that each one writes. */
const downloads = new Map<string, Download>();

/** Joins a download that already writes this path: two would get in each other's way. */
function download({ apiClient }: Client, route: string, localPath: string) {
  const path = localPath.replace('file://', '');
  const { task, waiting } = downloads.get(path) ?? startDownload(apiClient, route, path);
  const own = { tell: emptyFunction as (fraction: number) => void, leave: emptyFunction as (error: Error) => void };
  waiting.add(own);
  return {
    progress: (tell: (fraction: number) => void) =>
      new Promise<unknown>((resolve, reject) => {
        Object.assign(own, { tell, leave: reject });
        task.then(resolve, reject);
      }),
    cancel() {
      waiting.delete(own);
      if (waiting.size) return own.leave(new Error('cancelled'));
      downloads.delete(path);
      task.cancel();
    },
  };
}

function startDownload(apiClient: Client['apiClient'], route: string, path: string): Download {
  const started: Download = {
    task: apiClient.download(route, path, { timeoutInterval: DOWNLOAD_TIMEOUT }),
    waiting: new Set(),
  };
  downloads.set(path, started);
  const forget = () => downloads.get(path) === started && downloads.delete(path);
  started.task
    .progress((fraction) => {
      for (const { tell } of started.waiting) tell(fraction);
    })
    .then(forget, forget);
  return started;
}

// Addresses of files. They are "" for an unknown server. Pass a new `timestamp` for a changed file, so that browsers
// fetch it again.

export const buildFileUrl = (serverUrl: string, fileId: string, timestamp = 0): string =>
  NetworkManagerSingleton.clients[serverUrl]?.getFileUrl(fileId, timestamp) ?? '';

export const buildFilePreviewUrl = (serverUrl: string, fileId: string, timestamp = 0): string =>
  NetworkManagerSingleton.clients[serverUrl]?.getFilePreviewUrl(fileId, timestamp) ?? '';

export const buildFileThumbnailUrl = (serverUrl: string, fileId: string, timestamp = 0): string =>
  NetworkManagerSingleton.clients[serverUrl]?.getFileThumbnailUrl(fileId, timestamp) ?? '';

/** Adds the server's address to a path. Returns a full address unchanged. */
export const buildAbsoluteUrl = (serverUrl: string, path: string): string =>
  NetworkManagerSingleton.clients[serverUrl]?.getAbsoluteUrl(path) ?? '';

export const sendPerformanceReport = (serverUrl: string, report: PerformanceReport) =>
  attempt('error on sendPerformanceReport', serverUrl, async ({ client }) => {
    await client.sendPerformanceReport(report);
    return {};
  });
