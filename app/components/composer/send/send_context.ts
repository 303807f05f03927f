import { firstValueFrom } from 'rxjs';
import { General, Permissions } from '@/constants';
import { MAX_MESSAGE_LENGTH_FALLBACK } from '@/constants/post_draft';
import type { Database } from '@/database/objects/database';
import { getChannelById, getChannelInfo } from '@/database/queries/channel';
import { getConfigValue, observeCanUploadFiles } from '@/database/queries/config';
import { observePriorityOffer } from '@/database/queries/post';
import { observePermissionForChannel } from '@/database/queries/role';
import { getCurrentUser } from '@/database/queries/user';

export type SendContext = Awaited<ReturnType<typeof readSendContext>>;

/** Reads what sending to the channel depends on. It is read when sending, so that no composer has to observe it. */
export async function readSendContext(database: Database, channelId: string) {
  const [channel, user, info, canUploadFiles, priorityOffer, asksFirst, interval, maxRecipients, maxLength] =
    await Promise.all([
      getChannelById(database, channelId),
      getCurrentUser(database),
      getChannelInfo(database, channelId),
      firstValueFrom(observeCanUploadFiles(database)),
      firstValueFrom(observePriorityOffer(database)),
      getConfigValue(database, 'EnableConfirmNotificationsToChannel'),
      getConfigValue(database, 'PersistentNotificationIntervalMinutes'),
      getConfigValue(database, 'PersistentNotificationMaxRecipients'),
      getConfigValue(database, 'MaxPostSize'),
    ]);
  const mayMention = observePermissionForChannel(database, channel, {
    user,
    permission: Permissions.USE_CHANNEL_MENTIONS,
    defaultValue: false,
  });
  return {
    channelType: channel?.type ?? '',
    channelName: channel?.name ?? '',
    currentUserId: user?.id ?? '',
    userIsOutOfOffice: user?.status === General.OUT_OF_OFFICE,
    /** 0 while it isn't known. */
    membersCount: info?.memberCount ?? 0,
    canUploadFiles,
    priorityOffer,
    enableConfirmNotificationsToChannel: asksFirst === 'true',
    useChannelMentions: !channel || (await firstValueFrom(mayMention)),
    persistentNotificationInterval: toNumber(interval),
    persistentNotificationMaxRecipients: toNumber(maxRecipients),
    maxMessageLength: toNumber(maxLength) || MAX_MESSAGE_LENGTH_FALLBACK,
  };
}

const toNumber = (text = '') => Number.parseInt(text, 10) || 0;
