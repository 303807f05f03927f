import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { getCallsState } from '@/calls/state/stores';
import { END_CALL } from '@/calls/utils/texts';
import { General } from '@/constants';
import { getChannelById } from '@/database/queries/channel';
import { getCurrentUserId } from '@/database/queries/system';
import { getCurrentUser, getTeammateNameDisplay, getUserById } from '@/database/queries/user';
import { t } from '@/i18n/messages';
import { alertFailedChange } from '@/utils/alerts';
import { displayUsername, getUserIdFromChannelName, isSystemAdmin } from '@/utils/user/user';
import { endCall } from './requests';

/** Asks whether to end the channel's call for everyone. The user doesn't have to be in the call. */
export async function handleEndCall(serverUrl: string, channelId: string, intl: IntlShape): Promise<void> {
  const { formatMessage } = intl;
  if (!(await canEndCall(serverUrl, channelId))) {
    Alert.alert(formatMessage(REFUSAL_TITLE), formatMessage(REFUSAL));
    return;
  }
  const end = async () => alertFailedChange(intl, await endCall(serverUrl, channelId), END_CALL);
  Alert.alert(formatMessage(END_CALL), await getEndCallMessage(serverUrl, channelId, intl), [
    { text: formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' }), style: 'cancel' },
    { text: formatMessage(END_CALL), style: 'destructive', onPress: end },
  ]);
}

export async function canEndCall(serverUrl: string, channelId: string) {
  const { user } = await attemptLocally('error on canEndCall', serverUrl, async ({ database }) => ({
    user: await getCurrentUser(database),
  }));
  const call = getCallsState(serverUrl).calls[channelId];
  return Boolean(user && call && (isSystemAdmin(user.roles) || call.hostId === user.id));
}

export async function getEndCallMessage(serverUrl: string, channelId: string, { formatMessage, locale }: IntlShape) {
  const { question } = await attemptLocally('error on getEndCallMessage', serverUrl, async ({ database }) => {
    const channel = await getChannelById(database, channelId);
    const call = getCallsState(serverUrl).calls[channelId];
    if (!channel || !call) return { question: undefined };
    if (channel.type !== General.DM_CHANNEL) {
      const numSessions = Object.keys(call.sessions).length;
      return { question: formatMessage(END_IN_CHANNEL, { numSessions, displayName: channel.displayName }) };
    }
    const other = await getUserById(database, getUserIdFromChannelName(await getCurrentUserId(database), channel.name));
    const displayName = displayUsername(other, { locale, teammateNameDisplay: await getTeammateNameDisplay(database) });
    return { question: formatMessage(END_WITH_PERSON, { displayName }) };
  });
  return question ?? formatMessage(END_ANY);
}

const REFUSAL_TITLE = { id: t('mobile.calls_end_permission_title'), defaultMessage: 'Error' };
const REFUSAL = {
  id: t('mobile.calls_end_permission_msg'),
  defaultMessage: "You don't have permission to end the call. Please ask the call creator to end the call.",
};
const END_IN_CHANNEL = {
  id: t('mobile.calls_end_msg_channel'),
  defaultMessage: 'Are you sure you want to end a call with {numSessions} participants in {displayName}?',
};
const END_WITH_PERSON = {
  id: t('mobile.calls_end_msg_dm'),
  defaultMessage: 'Are you sure you want to end a call with {displayName}?',
};
const END_ANY = {
  id: t('mobile.calls_end_msg_channel_default'),
  defaultMessage: 'Are you sure you want to end the call?',
};
