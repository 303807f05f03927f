import { General } from '@/constants';
import { MENTIONS_REGEX } from '@/constants/autocomplete';
import { PostPriorityType } from '@/constants/post';
import type { ApiPostPriority } from '@/types/post';

/** Of a draft that has none stored. */
export const INITIAL_PRIORITY: ApiPostPriority = {
  priority: PostPriorityType.STANDARD,
  requested_ack: false,
  persistent_notifications: false,
};

interface Message {
  value: string;
  channelType?: string;
  postPriority: ApiPostPriority;
}

/** Whether people will be notified again and again, and the names of those: in a direct message nobody needs naming. */
export function getPersistentNotificationProps({ value, channelType, postPriority }: Message) {
  const persistentNotificationsEnabled =
    Boolean(postPriority.persistent_notifications) && postPriority.priority === PostPriorityType.URGENT;
  const needsMentions = persistentNotificationsEnabled && channelType !== General.DM_CHANNEL;
  const matches = needsMentions ? [...value.matchAll(MENTIONS_REGEX)] : [];
  const mentionsList = [...new Set(matches.map(([, name = '']) => name.toLowerCase()))];
  return { persistentNotificationsEnabled, mentionsList, noMentionsError: needsMentions && !mentionsList.length };
}
