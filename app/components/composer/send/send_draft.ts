/** What becomes of a draft that is sent: a post, a reaction or a command, after the questions that apply. */

import { DeviceEventEmitter } from 'react-native';
import { joinTexts, readDraft, removeSentFromDraft, restoreDraft } from '@/actions/local/draft';
import { discardUploads } from '@/actions/remote/draft_upload';
import { handleReactionToLatestPost } from '@/actions/remote/reaction';
import { createPost } from '@/actions/remote/send_post';
import { Events, Screens } from '@/constants';
import { queryCustomEmojisByName } from '@/database/queries/emoji';
import { uploadStateOf } from '@/managers/draft_upload_manager';
import type { ApiFileInfo } from '@/types/file';
import { isReactionMatch } from '@/utils/emoji';
import { confirmChannelWideMention, confirmFailedUploads, persistentNotificationsConfirmation } from './confirmations';
import { getPersistentNotificationProps, INITIAL_PRIORITY } from './priority';
import { sendCommand } from './send_command';
import { readSendContext } from './send_context';
import type { Sending, SendRequest } from './sending';

/** A file alone may be sent, but not while any is on its way. */
export function isSendable(value: string, files: readonly ApiFileInfo[], maxMessageLength: number): boolean {
  const { length } = value.trim();
  if (length > maxMessageLength) return false;
  return files.length ? !files.some((file) => uploadStateOf(file) === 'running') : length > 0;
}

/** Ends when the draft may be sent again: a post is then still on its way, a command has run. */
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
  const { serverUrl, database, channelId, rootId } = request;
  const [draft, context] = await Promise.all([
    readDraft(serverUrl, channelId, rootId),
    readSendContext(database, channelId),
  ]);
  return {
    ...request,
    context,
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

/** Gives false for a text that is no reaction. */
async function sendAsReaction(sending: Sending): Promise<boolean> {
  const { serverUrl, database, channelId, rootId, value } = sending;
  if (!/^[+-]:/.test(value)) return false;
  const reaction = isReactionMatch(value, await queryCustomEmojisByName(database, value.split(':', 2)).fetch());
  if (!reaction) return false;
  void handleReactionToLatestPost(serverUrl, reaction.emoji, reaction.add, rootId, channelId);
  await clearDraft(sending);
  return true;
}

async function sendAsPost(sending: Sending): Promise<void> {
  const { serverUrl, channelId, rootId, value, postPriority, context } = sending;
  const files = sending.files.filter((file) => uploadStateOf(file) === 'sent');
  if (!files.length && !value.trim()) return;

  const { priority, requested_ack, persistent_notifications } = postPriority;
  const hasPriority = !rootId && Boolean(priority || requested_ack || persistent_notifications);
  const metadata = hasPriority ? { priority: postPriority } : undefined;
  const post = { user_id: context.currentUserId, channel_id: channelId, root_id: rootId, message: value };
  const cleared = clearDraft(sending);
  void discardUploads(sending.files.filter((file) => !files.includes(file)));
  void createPost(serverUrl, { ...post, ...(metadata && { metadata }) }, files).then(({ error }) => {
    // It isn't even stored, so the draft is the only place for it.
    if (!error) return;
    void restoreDraft(serverUrl, channelId, rootId, { message: value, files, metadata });
    sending.updateValue?.((text) => joinTexts(value, text));
  });
  DeviceEventEmitter.emit(Events.POST_LIST_SCROLL_TO_BOTTOM, rootId ? Screens.THREAD : Screens.CHANNEL);
  await cleared;
}

/** What was typed or attached since the press on Send stays. */
function clearDraft({ serverUrl, channelId, rootId, value, files, updateValue }: Sending) {
  const removed = removeSentFromDraft(serverUrl, channelId, rootId, files);
  updateValue?.((text) => (text.startsWith(value) ? text.slice(value.length) : text));
  return removed;
}
