/** What notifies in a channel: the user's choice for it, or else their choice for all channels. */
import { Channel, NotificationLevel } from '@/constants';
import type { ApiChannelNotifyProps } from '@/types/channel';
import type { ApiUserNotifyProps } from '@/types/user';

/** The level of a channel that has none of its own. Where every message is meant for the user, "mention" is "all". */
export const defaultPushLevel = (userLevel: string | undefined, { isDirect }: { isDirect: boolean }) =>
  isDirect && userLevel === NotificationLevel.MENTION ? NotificationLevel.ALL : userLevel || NotificationLevel.DEFAULT;

export const effectivePushLevel = (channelLevel: string | undefined, defaultLevel: string) =>
  !channelLevel || channelLevel === NotificationLevel.DEFAULT ? defaultLevel : channelLevel;

/** Whether @channel, @here and @all go unheard. */
export function isChannelMentionsIgnored(
  channelNotifyProps: ApiChannelNotifyProps | null | undefined,
  userNotifyProps: Pick<ApiUserNotifyProps, 'channel'> | null | undefined,
): boolean {
  const own = channelNotifyProps?.ignore_channel_mentions;
  if (!own || own === Channel.IGNORE_CHANNEL_MENTIONS_DEFAULT) return userNotifyProps?.channel === 'false';
  return own !== Channel.IGNORE_CHANNEL_MENTIONS_OFF;
}
