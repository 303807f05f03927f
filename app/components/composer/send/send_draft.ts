/** Sends a draft as a post, a reaction or a command, after asking what must be asked. */

import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { joinTexts, readDraft, removeSentText, withoutSent } from '@/actions/local/draft';
import { discardUploads } from '@/actions/remote/draft_upload';
import { handleReactionToLatestPost } from '@/actions/remote/reaction';
import { createPost } from '@/actions/remote/send_post';
import { updateOpenText } from '@/components/composer/open_text';
import { NOT_SENT } from '@/components/post/body/Failed';
import { Events, Screens } from '@/constants';
import { queryCustomEmojisByName } from '@/database/queries/emoji';
import { t } from '@/i18n/messages';
import { uploadStateOf } from '@/managers/draft_upload_manager';
import type { ApiFileInfo } from '@/types/file';
import { DeviceEvents } from '@/utils/device_events';
import { isReactionMatch } from '@/utils/emoji/emoji';
import { hasPriority } from '@/utils/post/post';
import { getFullErrorMessage } from '@/utils/server/client_error';
import { confirmChannelWideMention, confirmFailedUploads, persistentNotificationsConfirmation } from './confirmations';
import { getPersistentNotificationProps, INITIAL_PRIORITY } from './priority';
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
 * be on its way to the server.
 */
export async function sendDraft(request: SendRequest): Promise<void> {
  const sending = await readSending(request);
  const { intl, value, files, context } = sending;
  if (!isSendable(value, files, context.maxMessageLength) || !(await isConfirmed(sending))) return;
  if (!files.length && (await sendAsReaction(sending))) return;
  if (files.some((file) => uploadStateOf(file) === 'failed') && !(await confirmFailedUploads(intl))) return;
  if (value.startsWith('/')) await sendCommand(sending);
  else if (await confirmChannelWideMention(sending)) await sendAsPost(sending);
}

async function readSending(request: SendRequest): Promise<Sending> {
  const [draft, context] = await Promise.all([
    readParts(request),
    readSendContext(request.database, request.channelId),
  ]);
  return { ...request, ...draft, context };
}

/** Copies the values at once, because the draft's record changes in place. */
async function readParts({ serverUrl, channelId, rootId }: SendRequest) {
  const draft = await readDraft({ serverUrl, channelId, rootId });
  return {
    storedText: draft?.message ?? '',
    files: draft?.files ?? [],
    postPriority: draft?.metadata?.priority ?? INITIAL_PRIORITY,
  };
}

async function isConfirmed(sending: Sending): Promise<boolean> {
  const { value, postPriority, context, confirm } = sending;
  const persistent = getPersistentNotificationProps({ value, postPriority, channelType: context.channelType });
  if (!persistent.persistentNotificationsEnabled) return confirm?.() ?? true;
  return persistentNotificationsConfirmation(sending, persistent.mentionsList);
}

/** Returns false if the text isn't a reaction. */
async function sendAsReaction(sending: Sending): Promise<boolean> {
  const { serverUrl, database, channelId, rootId, value } = sending;
  if (!/^[+-]:/.test(value)) return false;
  const reaction = isReactionMatch(value, await queryCustomEmojisByName(database, value.split(':', 2)).fetch());
  if (!reaction) return false;
  void handleReactionToLatestPost(serverUrl, reaction.emoji, { add: reaction.add, rootId, channelId });
  await clearReaction(sending);
  return true;
}

async function sendAsPost(sending: Sending): Promise<void> {
  const { serverUrl, channelId, rootId, value, postPriority, context } = sending;
  const files = sending.files.filter((file) => uploadStateOf(file) === 'sent');
  if (!files.length && !value.trim()) return;

  const metadata = !rootId && hasPriority(postPriority) ? { priority: postPriority } : undefined;
  const post = { user_id: context.currentUserId, channel_id: channelId, root_id: rootId, message: value };
  await new Promise<void>((onStored) => {
    const source = { files, draft: sending, onStored };
    void createPost(serverUrl, { ...post, ...(metadata && { metadata }) }, source).then(({ error, failure }) => {
      if (error) giveBack(sending, error);
      else if (failure && sending.isOutOfSight) alertNotSent(sending.intl, failure);
      onStored();
    });
    updateOpenText(sending, (text) => withoutSent(text, value));
    DeviceEvents.emit(Events.POST_LIST_SCROLL_TO_BOTTOM, rootId ? Screens.THREAD : Screens.CHANNEL);
  });
  void discardUploads(sending.files.filter((file) => !files.includes(file)));
}

/** The message is in its draft again, because it couldn't be stored or the server will never accept it. */
function giveBack(sending: Sending, error: Error) {
  const { intl, value } = sending;
  updateOpenText(sending, (text) => joinTexts(value, text));
  Alert.alert(intl.formatMessage(ERROR), getFullErrorMessage(error, intl));
}

const alertNotSent = (intl: IntlShape, failure: Error) =>
  Alert.alert(intl.formatMessage(NOT_SENT), getFullErrorMessage(failure, intl));

const ERROR = { id: t('mobile.link.error.title'), defaultMessage: 'Error' };

function clearReaction(sending: Sending) {
  updateOpenText(sending, (text) => withoutSent(text, sending.value));
  return removeSentText(sending);
}
