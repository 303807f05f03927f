import { NotificationLevel } from '@/constants';
import type { ApiChannelNotifyProps } from '@/types/channel';
import { effectivePushLevel } from '@/utils/channel/channel_notifications';

const { ALL, DEFAULT, MENTION } = NotificationLevel;

/** The settings on screen. */
export interface Choice {
  level: string;
  threadReplies: boolean;
}

export const choiceOf = (stored: ApiChannelNotifyProps, defaults: Choice): Choice => ({
  level: effectivePushLevel(stored.push, defaults.level),
  threadReplies: effectivePushLevel(stored.push_threads, defaults.threadReplies ? ALL : MENTION) === ALL,
});

/** Undefined if the choice is stored already. The default level is stored as "default", so that it remains that. */
export function propsToSave(
  choice: Choice,
  stored: ApiChannelNotifyProps,
  { defaults, isCRTEnabled }: { defaults: Choice; isCRTEnabled: boolean },
) {
  const push = choice.level === defaults.level ? DEFAULT : choice.level;
  const push_threads = choice.threadReplies ? ALL : MENTION;
  const isStored = push === (stored.push || DEFAULT) && (!isCRTEnabled || push_threads === stored.push_threads);
  return isStored ? undefined : { push, ...(isCRTEnabled && { push_threads }) };
}
