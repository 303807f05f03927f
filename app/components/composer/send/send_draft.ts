/** Sends a draft as a post, a reaction or a command, after asking what must be asked. */

import { Alert } from 'react-native';
import { joinTexts, readDraft, removeSentText, restoreDraft, withoutSent } from '@/actions/local/draft';
import { discardUploads } from '@/actions/remote/draft_upload';
import { handleReactionToLatestPost } from '@/actions/remote/reaction';
import { createPost } from '@/actions/remote/send_post';
import { alertTooLong } from '@/components/composer/input/use_length_alert';
import { updateOpenText } from '@/components/composer/open_text';
import { isCommandRunning } from '@/components/composer/running_commands';
import { Events, Screens, ServerErrors } from '@/constants';
import { queryCustomEmojisByName } from '@/database/queries/emoji';
import { t } from '@/i18n/messages';
import { DraftUploadManagerSingleton, uploadStateOf } from '@/managers/draft_upload_manager';
import type { ApiFileInfo } from '@/types/file';
import { alertErrorWithFallback, alertNotAttached, CHANGE_FAILED, NOT_SENT } from '@/utils/alerts';
import { DeviceEvents } from '@/utils/device_events';
import { isReactionMatch } from '@/utils/emoji/emoji';
import { uploadDisabledWarning } from '@/utils/file/file';
import { hasPriority, offeredPriority } from '@/utils/post/post';
import { getFullErrorMessage, getServerError } from '@/utils/server/client_error';
import { confirmChannelWideMention, confirmFailedUploads, persistentNotificationsConfirmation } from './confirmations';
import { getPersistentNotificationProps } from './priority';
import { sendCommand } from './send_command';
import { readSendContext } from './send_context';
import type { Sending, SendRequest } from './sending';

/** Whether the draft can be sent. It needs a text or a file, and no file may still be uploading. */
export function isSendable(value: string, files: readonly ApiFileInfo[], maxMessageLength: number): boolean {
  const { length } = value.trim();
  if (length > maxMessageLength) return false;
  return files.length ? !files.some((file) => uploadStateOf(file) === 'running') : length > 0;
}

/**
 * Sends the draft. Resolves as soon as the user may send another one: a command has then finished, but a post may still
 * be on its way to the server. Gives whether the text field no longer holds it: a message or a reaction leaves it.
 */
export async function sendDraft(request: SendRequest): Promise<boolean> {
  const sending = await readSending(request);
  const { intl, value, files, context, isOutOfSight } = sending;
  if (isCommandRunning(request)) {
    if (isOutOfSight) Alert.alert(intl.formatMessage(RUNNING));
    return false;
  }
  if (!isSendable(value, files, context.maxMessageLength)) {
    if (isOutOfSight) alertNotSendable(sending);
    return !value; // after a double tap nothing is left to send
  }
  const lost = files.filter((file) => !context.canUploadFiles || uploadStateOf(file) === 'failed');
  if (!value.trim() && lost.length === files.length) {
    if (context.canUploadFiles) alertNotAttached(intl);
    else Alert.alert(intl.formatMessage(NOT_SENT), uploadDisabledWarning(intl));
    return false;
  }
  if (!(await isConfirmed(sending))) return false;
  const reaction = files.length ? undefined : await findReaction(sending);
  if (reaction) return sendAsReaction(sending, reaction);
  if (lost.length && !(await confirmFailedUploads(intl))) return false;
  if (!value.startsWith('/')) return (await confirmChannelWideMention(sending)) && sendAsPost(sending);
  await sendCommand(sending);
  return false;
}

async function readSending(request: SendRequest): Promise<Sending> {
  const [{ chosenPriority, ...draft }, context] = await Promise.all([
    readParts(request),
    readSendContext(request.database, request.channelId),
  ]);
  const postPriority = offeredPriority(request.rootId ? undefined : chosenPriority, context.priorityOffer);
  return { ...request, ...draft, postPriority, context };
}

/** Copies the values at once, because the draft's record changes in place. */
async function readParts({ serverUrl, channelId, rootId }: SendRequest) {
  const draft = await readDraft({ serverUrl, channelId, rootId });
  return {
    storedText: draft?.message ?? '',
    files: draft?.files ?? [],
    chosenPriority: draft?.metadata?.priority,
  };
}

async function isConfirmed(sending: Sending): Promise<boolean> {
  const { value, postPriority, context, confirm } = sending;
  const persistent = getPersistentNotificationProps({ value, postPriority, channelType: context.channelType });
  if (!persistent.persistentNotificationsEnabled) return confirm?.() ?? true;
  return persistentNotificationsConfirmation(sending, persistent.mentionsList);
}

type Reaction = NonNullable<ReturnType<typeof isReactionMatch>>;

async function findReaction({ database, value }: Sending): Promise<Reaction | undefined> {
  if (!/^[+-]:/.test(value)) return undefined;
  return isReactionMatch(value, await queryCustomEmojisByName(database, value.split(':', 2)).fetch()) ?? undefined;
}

/** The reaction reaches the server, or an alert tells that it can't, and its text comes back. */
function sendAsReaction(sending: Sending, reaction: Reaction): Promise<boolean> {
  const { value } = sending;
  const isTaken: Promise<boolean> = storeReaction(sending, reaction, async () => {
    if (!(await isTaken)) return;
    await restoreDraft(sending, { message: value, files: [] });
    updateOpenText(sending, (text) => joinTexts(value, text));
  });
  return isTaken;
}

/** Takes the text out of the draft once the reaction is stored. */
async function storeReaction(sending: Sending, { emoji, add }: Reaction, onRefused: () => Promise<void>) {
  const { serverUrl, intl, channelId, rootId, value } = sending;
  const { error } = await handleReactionToLatestPost(serverUrl, emoji, { add, rootId, channelId, onRefused });
  if (error) {
    const title = { id: t('post.reactions.title'), defaultMessage: 'Reactions' };
    alertErrorWithFallback(intl, undefined, { title, fallback: CHANGE_FAILED });
    return false;
  }
  updateOpenText(sending, (text) => withoutSent(text, value));
  await removeSentText(sending);
  return true;
}

async function sendAsPost(sending: Sending): Promise<boolean> {
  const { serverUrl, channelId, rootId, value, postPriority, context } = sending;
  const taken = context.canUploadFiles ? sending.files : []; // the others wait in the draft until the server takes them
  const files = taken.filter((file) => uploadStateOf(file) === 'sent');

  const metadata = hasPriority(postPriority) ? { priority: postPriority } : undefined;
  const post = { user_id: context.currentUserId, channel_id: channelId, root_id: rootId, message: value };
  const isStored = await new Promise<boolean>((resolve) => {
    const source = { files, draft: { ...sending, files: taken }, onStored: () => resolve(true) };
    void createPost(serverUrl, { ...post, ...(metadata && { metadata }) }, source).then(({ error }) => {
      if (error) giveBack(sending, error);
      resolve(false);
    });
    updateOpenText(sending, (text) => withoutSent(text, value));
    DeviceEvents.emit(Events.POST_LIST_SCROLL_TO_BOTTOM, rootId ? Screens.THREAD : Screens.CHANNEL);
  });
  if (isStored) void discardUploads(taken.filter((file) => !files.includes(file)));
  return isStored;
}

/** The message is in its draft again, because it couldn't be stored or the server will never accept it. */
function giveBack(sending: Sending, error: Error) {
  const { intl, value } = sending;
  updateOpenText(sending, (text) => joinTexts(value, text));
  const isRootGone = getServerError(error) === ServerErrors.DELETED_ROOT_POST_ERROR;
  Alert.alert(intl.formatMessage(ERROR), isRootGone ? intl.formatMessage(ROOT_GONE) : getFullErrorMessage(error, intl));
}

const ERROR = { id: t('mobile.link.error.title'), defaultMessage: 'Error' };
const ROOT_GONE = { id: t('threads.deleted'), defaultMessage: 'Original Message Deleted' };

function alertNotSendable({ intl, value, files, context: { maxMessageLength } }: Sending) {
  const { length } = value.trim();
  if (length > maxMessageLength) return alertTooLong(intl, { count: length, max: maxMessageLength });
  const fractions = files.flatMap(({ clientId }) => DraftUploadManagerSingleton.progressOf(clientId) ?? []);
  if (!fractions.length) return;
  const progress = Math.floor(Math.min(...fractions) * 100);
  Alert.alert(intl.formatMessage(NOT_SENT), intl.formatMessage(UPLOADING, { progress }));
}

const RUNNING = { id: t('share_extension.sending'), defaultMessage: 'Sending' };
const UPLOADING = { id: t('channel_bookmark.add.file_uploading'), defaultMessage: 'Uploading... ({progress}%)' };
