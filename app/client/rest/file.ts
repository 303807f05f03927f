import type { ClientResponse } from '@platform/http/client_response';
import { toMilliseconds } from '@/constants/duration';
import type { ApiFileInfo, ApiFileSearch } from '@/types/file';
import { getFileRoute, getFilesRoute, getTeamRoute } from './paths';
import type { SearchParameters } from './post';
import type { Requester } from './request';

interface UploadAttachmentOptions {
  onProgress: (fraction: number, bytes: number) => void;
  onComplete: (response: ClientResponse) => void;
  onError: (error: unknown) => void;
  /** As in `UploadOptions`. */
  skipBytes?: number;
  isBookmark?: boolean;
}

export const fileRoutes = (client: Requester) => ({
  getFilePublicLink: (fileId: string) =>
    client.doFetch<{ link: string }>(`${getFileRoute(fileId)}/link`, { method: 'get' }),

  /** Returns a function that cancels the upload. The upload only succeeded if the answer's code is 201. */
  uploadAttachment: (
    file: Pick<ApiFileInfo, 'localPath' | 'mime_type'>,
    channel_id: string,
    { onProgress, onComplete, onError, skipBytes = 0, isBookmark = false }: UploadAttachmentOptions,
  ) => {
    if (!file.localPath) throw new Error('file does not have local path defined');
    // A picture whose type the browser doesn't know can't be drawn. As an unknown file it at least shows with its name.
    const fileType = file.mime_type?.startsWith('image/') ? undefined : file.mime_type;
    const task = client.apiClient.upload(`${getFilesRoute()}${isBookmark ? '?bookmark=true' : ''}`, file.localPath, {
      skipBytes,
      method: 'POST',
      multipart: { fileType, data: { channel_id } },
      timeoutInterval: toMilliseconds({ minutes: 3 }),
    });
    task.progress(onProgress).then(onComplete).catch(onError);
    return () => task.cancel();
  },

  searchFilesWithParams: (teamId: string, params: SearchParameters) => searchFiles(client, teamId, params),

  searchFiles: (teamId: string, terms: string, { isOrSearch }: { isOrSearch: boolean }) =>
    searchFiles(client, teamId, { terms, is_or_search: isOrSearch }),

  getFileUrl: (fileId: string, timestamp?: number) => client.getAbsoluteUrl(getFileRoute(fileId) + since(timestamp)),

  getFileThumbnailUrl: (fileId: string, timestamp?: number) =>
    client.getAbsoluteUrl(`${getFileRoute(fileId)}/thumbnail${since(timestamp)}`),

  getFilePreviewUrl: (fileId: string, timestamp?: number) =>
    client.getAbsoluteUrl(`${getFileRoute(fileId)}/preview${since(timestamp)}`),
});

const since = (timestamp?: number) => (timestamp ? `?${timestamp}` : '');

/** Searches one team or, with an empty `teamId`, all of the user's teams. */
const searchFiles = (client: Requester, teamId: string, params: SearchParameters) =>
  client.doFetch<ApiFileSearch>(`${teamId ? `${getTeamRoute(teamId)}/files` : getFilesRoute()}/search`, {
    method: 'post',
    body: params,
  });
