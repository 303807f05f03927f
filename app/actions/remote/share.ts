import type { ClientResponse } from '@platform/http/client_response';
import type { SharedItem } from '@platform/media/shared_data';
import { firstValueFrom } from 'rxjs';
import { attempt } from '@/actions/attempt';
import type { Client } from '@/client/rest/client';
import { ClientError } from '@/client/rest/client_error';
import { getPostsRoute } from '@/client/rest/paths';
import type { Database } from '@/database/objects/database';
import { observeWritingAccess } from '@/database/queries/writing_access';
import { t } from '@/i18n/messages';
import { readUploadAnswer } from './file';

/** What another app has shared, and the channel to post it in. */
export interface ShareExtensionCloseData {
  serverUrl: string;
  channelId: string;
  files: readonly SharedItem[];
  message: string;
  userId: string;
}

/** The state that all attempts to send the same share have in common. */
interface ShareTries {
  /** Part of the pending id, by which the server recognises a post that it already has. */
  startedAt: number;
  /** The ids of uploaded files. */
  uploaded: Map<string, string>;
}

/**
 * Uploads the files, then creates the post. Without `error`, the server has stored it. `onProgress` gets values from 0
 * to 1.
 */
export const sendShare = (share: ShareExtensionCloseData, tries: ShareTries, onProgress: (fraction: number) => void) =>
  attempt('error on sendShare', share.serverUrl, async ({ client, database }) => {
    await demandReader(database, share);
    const post = await client.createPost({
      channel_id: share.channelId,
      file_ids: await uploadAll(client, share, { tries, onProgress }),
      message: share.message,
      pending_post_id: `${share.userId}:${tries.startedAt}`,
      user_id: share.userId,
    });
    return { post };
  });

/**
 * Refuses a message to somebody whose account is deactivated. The server would take it, and nobody would ever read it.
 */
async function demandReader(database: Database, { serverUrl, channelId }: ShareExtensionCloseData) {
  if ((await firstValueFrom(observeWritingAccess(database, channelId))) !== 'deactivated') return;
  throw new ClientError(serverUrl, { message: DEACTIVATED.defaultMessage, intl: DEACTIVATED, url: getPostsRoute() });
}

const DEACTIVATED = {
  id: t('create_post.deactivated'),
  defaultMessage: 'You are viewing an archived channel with a deactivated user.',
};

/** Waits for all uploads before it rejects, so that the next attempt knows which files are uploaded. */
async function uploadAll(
  client: Client,
  { serverUrl, channelId, files }: ShareExtensionCloseData,
  { tries: { uploaded }, onProgress }: { tries: ShareTries; onProgress: (fraction: number) => void },
) {
  const report = sumUpProgress(files, onProgress);
  const uploads = files.map(async (file) => {
    // An uploaded file can only be posted in the channel to which it was uploaded.
    const key = `${serverUrl} ${channelId} ${file.value}`;
    const id =
      uploaded.get(key) ??
      (await upload(client, file, { channelId, onProgress: (fraction) => report(file, fraction) }));
    uploaded.set(key, id);
    report(file, 1);
    return id;
  });
  await Promise.allSettled(uploads);
  return Promise.all(uploads);
}

async function upload(
  client: Client,
  file: SharedItem,
  { channelId, onProgress }: { channelId: string; onProgress: (fraction: number) => void },
) {
  const attachment = { localPath: file.value, mime_type: file.type };
  const response = await new Promise<ClientResponse>((resolve, reject) => {
    client.uploadAttachment(attachment, channelId, { onProgress, onComplete: resolve, onError: reject });
  });
  const answer = readUploadAnswer(client.apiClient.baseUrl, response);
  if (answer instanceof ClientError) throw answer;
  return answer.id;
}

/** Adds up the progress of all files, weighted by size. */
function sumUpProgress(files: readonly SharedItem[], onProgress: (fraction: number) => void) {
  const fractions = new Map<SharedItem, number>();
  const sum = (partOf: (file: SharedItem) => number) =>
    files.reduce((bytes, file) => bytes + (file.size || 1) * partOf(file), 0);
  return (file: SharedItem, fraction: number) => {
    fractions.set(file, fraction);
    onProgress(sum((each) => fractions.get(each) ?? 0) / sum(() => 1));
  };
}
