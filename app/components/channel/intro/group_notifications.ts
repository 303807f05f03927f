/*
 * Chooses one of four messages from the user's settings and the channel's, where the channel's
 * come first. The result is a message to translate, with <b> tags left in for whoever formats it.
 */
import { General, NotificationLevel } from '@/constants';
import { t } from '@/i18n/messages';

interface Wishes {
  push?: string;
  mark_unread?: string;
}

/** Returns the sentence that says when a group message notifies the user. By default it notifies for every message. */
export function getGMIntroMessageSpecificPart(user: Wishes | undefined, channel: Wishes | undefined) {
  // Has to come first: a muted channel stays silent even if its push level is 'all'.
  if (channel?.mark_unread === General.MENTION) return MUTED;
  if (channel?.push === NotificationLevel.MENTION) return MENTION;
  // Undefined, '' and the default level all mean that the channel follows the user. With 'none'
  // for the user, a channel with '' gives `NONE` and one with 'all' gives `ALL`.
  const hasOwnLevel = channel?.push && channel.push !== NotificationLevel.DEFAULT;
  return (hasOwnLevel ? channel : user)?.push === NotificationLevel.NONE ? NONE : ALL;
}

const MUTED = {
  id: t('intro.group_message.muted'),
  defaultMessage: 'This group message is currently <b>muted</b>, so you will not be notified.',
};
const ALL = {
  id: t('intro.group_message.all'),
  defaultMessage: "You'll be notified <b>for all activity</b> in this group message.",
};
const MENTION = {
  id: t('intro.group_message.mention'),
  defaultMessage: 'You have selected to be notified <b>only when mentioned</b> in this group message.',
};
const NONE = {
  id: t('intro.group_message.none'),
  defaultMessage: 'You have selected to <b>never</b> be notified in this group message.',
};
