import { useMemo } from 'react';
import { General } from '@/constants';
import { MENTIONS_REGEX } from '@/constants/autocomplete';
import { PostPriorityType } from '@/constants/post';
import type { ApiPostPriority } from '@/types/post';
import { toSmallLetters } from '@/utils/text/latinise';

interface Message {
  value: string;
  channelType?: string;
  postPriority: ApiPostPriority;
}

/** The priority of a draft that has none. @public */
export const INITIAL_PRIORITY: ApiPostPriority = {
  priority: PostPriorityType.STANDARD,
  requested_ack: false,
  persistent_notifications: false,
};

/** Like `getPersistentNotificationProps`, but reads the text again only when something has changed. @public */
export const usePersistentNotificationProps = ({ value, channelType, postPriority }: Message) =>
  useMemo(
    () => getPersistentNotificationProps({ value, channelType, postPriority }),
    [value, channelType, postPriority],
  );

/** Returns whether the message notifies people repeatedly, and whom it mentions. A direct message needs no mention. */
export function getPersistentNotificationProps({ value, channelType, postPriority }: Message) {
  const persistentNotificationsEnabled =
    Boolean(postPriority.persistent_notifications) && postPriority.priority === PostPriorityType.URGENT;
  const needsMentions = persistentNotificationsEnabled && channelType !== General.DM_CHANNEL;
  const matches = needsMentions ? [...value.matchAll(MENTIONS_REGEX)] : [];
  const mentionsList = [...new Set(matches.map(([, name = '']) => toSmallLetters(name)))];
  return { persistentNotificationsEnabled, mentionsList, noMentionsError: needsMentions && !mentionsList.length };
}
