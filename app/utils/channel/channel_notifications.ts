/** Which messages of a channel notify the user, by the settings for that channel and those for all channels. */
import { Channel, NotificationLevel } from '@/constants';
import type { ApiChannelNotifyProps } from '@/types/channel';
import type { UserNotifyProps } from '@/types/user';

/** The level of a channel for which the user has chosen none. Every direct message counts as a mention. */
export const defaultPushLevel = (userLevel: string | undefined, { isDirect }: { isDirect: boolean }) =>
  isDirect && userLevel === NotificationLevel.MENTION ? NotificationLevel.ALL : userLevel || NotificationLevel.DEFAULT;

export const effectivePushLevel = (channelLevel: string | undefined, defaultLevel: string) =>
  !channelLevel || channelLevel === NotificationLevel.DEFAULT ? defaultLevel : channelLevel;

/** Whether "@channel", "@all" and "@here" don't notify the user in this channel. */
export function isChannelMentionsIgnored(
  channelNotifyProps: ApiChannelNotifyProps | null | undefined,
  userNotifyProps: Pick<UserNotifyProps, 'channel'> | null | undefined,
): boolean {
  const own = channelNotifyProps?.ignore_channel_mentions;
  if (!own || own === Channel.IGNORE_CHANNEL_MENTIONS_DEFAULT) return userNotifyProps?.channel === 'false';
  return own !== Channel.IGNORE_CHANNEL_MENTIONS_OFF;
}
