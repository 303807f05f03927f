/** Questions before a message is sent. Each resolves to whether it may be sent. */
import type { IntlShape, MessageDescriptor } from 'react-intl';
import { Alert } from 'react-native';
import { getUsersCountFromMentions } from '@/actions/local/post';
import { fetchChannelStats, getChannelTimezones } from '@/actions/remote/load_channels';
import { fetchUserOrGroupsByMentionNames } from '@/actions/remote/user_mention';
import { General } from '@/constants';
import { NOTIFY_ALL_MEMBERS } from '@/constants/post_draft';
import { getUserById } from '@/database/queries/user';
import { t } from '@/i18n/messages';
import { alertAttachmentFail, alertChannelWideMention } from '@/utils/alerts';
import {
  buildChannelWideMentionMessage,
  textContainsAtAllAtChannel,
  textContainsAtHere,
} from '@/utils/channel/channel_wide_mention';
import { hasSpecialMentions } from '@/utils/user/mention';
import { getUserIdFromChannelName } from '@/utils/user/user';
import type { Sending } from './sending';

/** How many milliseconds a question waits for details from the server. Then it is asked without them. */
const PATIENCE = 2000;

const ask = (show: (yes: () => void, no: () => void) => void) =>
  new Promise<boolean>((answer) =>
    show(
      () => answer(true),
      () => answer(false),
    ),
  );

const unlessSlow = <T>(request: Promise<T>) =>
  Promise.race([request, new Promise<undefined>((giveUp) => setTimeout(giveUp, PATIENCE))]);

export const confirmFailedUploads = (intl: IntlShape) => ask((yes, no) => alertAttachmentFail(intl, yes, no));

/** Asks before a message notifies everybody in a large channel, or in one whose size can't be learnt in time. */
export async function confirmChannelWideMention({ serverUrl, intl, channelId, value, context }: Sending) {
  const { enableConfirmNotificationsToChannel, useChannelMentions, channelType } = context;
  const callsAll = textContainsAtAllAtChannel(value);
  const mayAsk = enableConfirmNotificationsToChannel && useChannelMentions && channelType !== General.DM_CHANNEL;
  if (!mayAsk || !(callsAll || textContainsAtHere(value))) return true;
  const membersCount =
    context.membersCount || (await unlessSlow(fetchChannelStats(serverUrl, channelId)))?.stats?.member_count;
  if (membersCount && membersCount <= NOTIFY_ALL_MEMBERS) return true;
  const zones = membersCount ? await unlessSlow(getChannelTimezones(serverUrl, channelId)) : undefined;
  const timezones = zones?.channelTimezones?.length ?? 0;
  const question = membersCount
    ? buildChannelWideMentionMessage(intl, membersCount, { timezones, atHere: !callsAll })
    : '';
  return ask((yes, no) => alertChannelWideMention(intl, question, { onConfirm: yes, onCancel: no }));
}

/** Asks before a draft is sent from the list of drafts. */
export const sendMessageWithAlert = (intl: IntlShape, channelName: string, title = SEND_NOW.title) =>
  askToSend(intl, { ...SEND_NOW, title }, { channelName });

/** Asks before a message notifies people repeatedly. Refuses it if it mentions nobody, everybody or too many. */
export async function persistentNotificationsConfirmation(sending: Sending, names: string[]): Promise<boolean> {
  const { serverUrl, database, intl, value, context } = sending;
  const { persistentNotificationInterval: interval, persistentNotificationMaxRecipients: max } = context;
  if (context.channelType === General.DM_CHANNEL) {
    const partner = await getUserById(database, getUserIdFromChannelName(context.currentUserId, context.channelName));
    const username = partner?.username ?? intl.formatMessage(SOMEONE);
    return askToSend(intl, { ...PERSISTENT, text: PERSISTENT_DIRECT }, { interval, username });
  }
  if (hasSpecialMentions(value)) return refuse(intl, SPECIAL_MENTIONS);
  await unlessSlow(fetchUserOrGroupsByMentionNames(serverUrl, names));
  const count = await getUsersCountFromMentions(serverUrl, names);
  if (!count) return refuse(intl, NO_MENTIONS);
  return count > max ? refuse(intl, TOO_MANY, { count, max }) : askToSend(intl, PERSISTENT, { interval });
}

type Values = Record<string, string | number>;
type Question = Record<'title' | 'text' | 'cancel' | 'send', MessageDescriptor>;

const askToSend = ({ formatMessage }: IntlShape, { title, text, cancel, send }: Question, values: Values) =>
  ask((yes, no) =>
    Alert.alert(formatMessage(title), formatMessage(text, values), [
      { text: formatMessage(cancel), style: 'cancel', onPress: no },
      { text: formatMessage(send), onPress: yes },
    ]),
  );

interface Refusal {
  title?: MessageDescriptor;
  text: MessageDescriptor;
}

function refuse({ formatMessage }: IntlShape, { title, text }: Refusal, values?: Values) {
  Alert.alert(title ? formatMessage(title) : '', formatMessage(text, values), [
    { text: formatMessage(OKAY), style: 'cancel' },
  ]);
  return false;
}

const SEND_NOW: Question = {
  title: { id: t('send_message.confirm.title'), defaultMessage: 'Send message now' },
  text: {
    id: t('send_message.confirm.description'),
    defaultMessage: 'Are you sure you want to send this message to {channelName} now?',
  },
  cancel: { id: t('send_message.confirm.cancel'), defaultMessage: 'Cancel' },
  send: { id: t('send_message.confirm.send'), defaultMessage: 'Send' },
};
const PERSISTENT: Question = {
  title: { id: t('persistent_notifications.confirm.title'), defaultMessage: 'Send persistent notifications' },
  text: {
    id: t('persistent_notifications.confirm.description'),
    defaultMessage:
      'Mentioned recipients will be notified every {interval, plural, one {minute} other {{interval} minutes}} until they’ve acknowledged or replied to the message.',
  },
  cancel: { id: t('persistent_notifications.confirm.cancel'), defaultMessage: 'Cancel' },
  send: { id: t('persistent_notifications.confirm.send'), defaultMessage: 'Send' },
};
const PERSISTENT_DIRECT = {
  id: t('persistent_notifications.dm_channel.description'),
  defaultMessage:
    '{username} will be notified every {interval, plural, one {minute} other {{interval} minutes}} until they’ve acknowledged or replied to the message.',
};
const SPECIAL_MENTIONS: Refusal = {
  text: {
    id: t('persistent_notifications.error.special_mentions'),
    defaultMessage: 'Cannot use @channel, @all or @here to mention recipients of persistent notifications.',
  },
};
const NO_MENTIONS: Refusal = {
  title: { id: t('persistent_notifications.error.no_mentions.title'), defaultMessage: 'Recipients must be @mentioned' },
  text: {
    id: t('persistent_notifications.error.no_mentions.description'),
    defaultMessage:
      'There are no recipients mentioned in your message. You’ll need add mentions to be able to send persistent notifications.',
  },
};
const TOO_MANY: Refusal = {
  title: { id: t('persistent_notifications.error.max_recipients.title'), defaultMessage: 'Too many recipients' },
  text: {
    id: t('persistent_notifications.error.max_recipients.description'),
    defaultMessage:
      'You can send persistent notifications to a maximum of {max} recipients. There are {count} recipients mentioned in your message. You’ll need to change who you’ve mentioned before you can send.',
  },
};
const OKAY = { id: t('persistent_notifications.error.okay'), defaultMessage: 'Okay' };
const SOMEONE = { id: t('channel_loader.someone'), defaultMessage: 'Someone' };
