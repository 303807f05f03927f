/**
 * Handles the events of the calls plugin. The stores change before a handler awaits anything, so events take effect in
 * their order. A field of the wrong type counts as absent.
 */
import { attemptLocally } from '@/actions/attempt';
import { fetchUsersByIds } from '@/actions/remote/user';
import { getCallsConfig, getCallsState, getCurrentCall } from '@/calls/state/stores';
import { showErrorAlertOnClose } from '@/calls/utils/alerts';
import { isMultiSessionSupported } from '@/calls/utils/config';
import { hostRemovedErr } from '@/calls/utils/errors';
import { type CallPlace, DefaultCall, isAt } from '@/calls/utils/records';
import { Calls } from '@/constants/calls';
import { WebsocketEvents as E } from '@/constants/websocket_events';
import { getCurrentUserId } from '@/database/queries/system';
import { getCurrentUser } from '@/database/queries/user';
import { getIntlShape } from '@/i18n/messages';
import type { WebsocketEventMessage } from '@/types/websocket';
import { ensureNumber, ensureString, fieldsOf, safeParseJSON } from '@/utils/values';
import {
  callEnded,
  callStarted,
  endConnectionIn,
  setCallForChannel,
  setCallScreenOff,
  setCallScreenOn,
  setCaptioningState,
  setChannelEnabled,
  setHost,
  setRaisedHand,
  setRecordingState,
  setUserMuted,
  userJoinedCall,
  userLeftCall,
} from './call_state';
import { getEndedSession, type OwnSession, receivedCaption, setUserVoiceOn, userReacted } from './current_call';
import { removeIncomingCall } from './incoming_calls';
import { leaveCall, muteForHost, unraiseHand } from './join';
import { createCallAndAddToIds, readJob } from './plugin_call';

type Handler = (place: CallPlace, message: WebsocketEventMessage) => unknown;

export const handleCallEvent = (serverUrl: string, message: WebsocketEventMessage): unknown =>
  handlers.get(message.event)?.(callPlaceOf(serverUrl, message), message);

export const handleCallChannelEnabled: Handler = (place) => setChannelEnabled(place, true);

export const handleCallChannelDisabled: Handler = (place) => setChannelEnabled(place, false);

export const handleCallStarted: Handler = (place, { data }) =>
  place.channelId &&
  callStarted(place, {
    ...DefaultCall,
    id: ensureString(data.id),
    channelId: place.channelId,
    startTime: ensureNumber(data.start_at),
    threadId: ensureString(data.thread_id),
    ownerId: ensureString(data.owner_id),
    hostId: ensureString(data.host_id),
  });

export const handleCallEnded: Handler = (place) => {
  endConnectionIn(place);
  callEnded(place);
};

export const handleCallState: Handler = (place, { data }) => {
  const { serverUrl, channelId } = place;
  const call = fieldsOf(safeParseJSON(data.call));
  if (!channelId || !call.sessions) return;
  const userIds = new Set<string>();
  setCallForChannel(place, { call: createCallAndAddToIds(channelId, call, userIds) });
  void fetchUsersByIds(serverUrl, [...userIds]);
};

export const handleCallUserJoined: Handler = (place, { data }) =>
  addSession(place, { userId: ensureString(data.user_id), sessionId: ensureString(data.session_id) });

export const handleCallUserLeft: Handler = (place, { data }) => userLeftCall(place, ensureString(data.session_id));

/**
 * Newer plugins send "user connected" and "user disconnected" in addition to the events that name the session, so they
 * are only used for older ones.
 */
export const handleCallUserConnected: Handler = (place, { data }) => {
  const userId = ensureString(data.userID);
  if (!hasSessions(place)) addSession(place, { userId, sessionId: userId });
};

export const handleCallUserDisconnected: Handler = (place, { data }) => {
  if (!hasSessions(place)) userLeftCall(place, ensureString(data.userID));
};

function addSession(place: CallPlace, { userId, sessionId }: { userId: string; sessionId: string }) {
  if (!userId || !sessionId) return;
  void fetchUsersByIds(place.serverUrl, [userId]);
  userJoinedCall(place, { userId, sessionId });
}

export const handleCallUserMuted: Handler = (place, message) =>
  setUserMuted(place, { sessionId: sessionOf(message), muted: true });

export const handleCallUserUnmuted: Handler = (place, message) =>
  setUserMuted(place, { sessionId: sessionOf(message), muted: false });

export const handleCallUserVoiceOn: Handler = (place, message) => setUserVoiceOn(place, sessionOf(message), true);

export const handleCallUserVoiceOff: Handler = (place, message) => setUserVoiceOn(place, sessionOf(message), false);

export const handleCallScreenOn: Handler = (place, message) => setCallScreenOn(place, sessionOf(message));

export const handleCallScreenOff: Handler = (place, message) => setCallScreenOff(place, sessionOf(message));

/** When the hand is lowered, `raised_hand` is 0. */
export const handleCallUserRaiseHand: Handler = (place, message) =>
  setRaisedHand(place, { sessionId: sessionOf(message), raisedHand: ensureNumber(message.data.raised_hand) });

export const handleCallUserUnraiseHand: Handler = (place, message) => handleCallUserRaiseHand(place, message);

export const handleCallUserReacted: Handler = (place, { data }) => {
  const { user_id, session_id, emoji, timestamp } = data;
  const name = ensureString(fieldsOf(emoji).name);
  if (!name) return;
  userReacted(place, {
    user_id: ensureString(user_id),
    session_id: ensureString(hasSessions(place) ? session_id : user_id),
    emoji: { name, literal: ensureString(fieldsOf(emoji).literal) || undefined },
    timestamp: ensureNumber(timestamp),
  });
};

export const handleCallCaption: Handler = (place, { data }) =>
  receivedCaption(place, {
    sessionId: ensureString(data.session_id),
    userId: ensureString(data.user_id),
    text: ensureString(data.text),
  });

export const handleCallRecordingState: Handler = (place, { data }) => {
  const job = readJob(data.recState);
  if (job) setRecordingState(place, { ...job, type: job.type ?? Calls.JOB_TYPE_RECORDING });
};

export const handleCallJobState: Handler = (place, { data }) => {
  const job = readJob(data.jobState);
  if (job?.type === Calls.JOB_TYPE_RECORDING) setRecordingState(place, job);
  if (job?.type === Calls.JOB_TYPE_CAPTIONING) setCaptioningState(place, job);
};

export const handleCallHostChanged: Handler = (place, { data }) => setHost(place, ensureString(data.hostID));

/** Names the call but not its channel. */
export const handleUserDismissedNotification: Handler = ({ serverUrl }, { data }) =>
  attemptLocally('error on handleUserDismissedNotification', serverUrl, async ({ database }) => {
    if (data.userID !== (await getCurrentUserId(database))) return {};
    const call = Object.values(getCallsState(serverUrl).calls).find(({ id }) => id === data.callID);
    if (call) removeIncomingCall({ serverUrl, channelId: call.channelId });
    return {};
  });

export const handleHostMute: Handler = (place, message) => isOwn(getCurrentCall(), place, message) && muteForHost();

export const handleHostLowerHand: Handler = (place, message) =>
  isOwn(getCurrentCall(), place, message) && unraiseHand();

/** The event may arrive after the call was closed because of the removal. The user is then still told the reason. */
export const handleHostRemoved: Handler = (place, message) => {
  if (isOwn(getCurrentCall(), place, message)) return leaveCall(hostRemovedErr);
  if (!isOwn(getEndedSession(), place, message)) return;
  return attemptLocally('error on handleHostRemoved', place.serverUrl, async ({ database }) => {
    showErrorAlertOnClose(hostRemovedErr, getIntlShape((await getCurrentUser(database))?.locale));
    return {};
  });
};

const isOwn = (own: OwnSession | null | undefined, place: CallPlace, { data }: WebsocketEventMessage) =>
  isAt(own, place) && own?.mySessionId === data.session_id;

/** What is sent to one person alone has the channel among its data. */
export const callPlaceOf = (serverUrl: string, { data, broadcast }: WebsocketEventMessage): CallPlace => ({
  serverUrl,
  channelId: ensureString(data.channel_id) || ensureString(data.channelID) || ensureString(broadcast.channel_id),
});

/** Older plugins send the user's id in place of the session's. */
const sessionOf = ({ data }: WebsocketEventMessage) => ensureString(data.session_id) || ensureString(data.userID);

/** Only older plugins lack sessions. While the version is unknown, because the request for it failed, expects them. */
function hasSessions({ serverUrl }: CallPlace) {
  const { version } = getCallsConfig(serverUrl);
  return !version.version || isMultiSessionSupported(version);
}

const handlers = new Map<string, Handler>([
  [E.CALLS_CHANNEL_ENABLED, handleCallChannelEnabled],
  [E.CALLS_CHANNEL_DISABLED, handleCallChannelDisabled],
  [E.CALLS_CALL_START, handleCallStarted],
  [E.CALLS_CALL_END, handleCallEnded],
  [E.CALLS_CALL_STATE, handleCallState],
  [E.CALLS_USER_JOINED, handleCallUserJoined],
  [E.CALLS_USER_LEFT, handleCallUserLeft],
  [E.CALLS_USER_CONNECTED, handleCallUserConnected],
  [E.CALLS_USER_DISCONNECTED, handleCallUserDisconnected],
  [E.CALLS_USER_MUTED, handleCallUserMuted],
  [E.CALLS_USER_UNMUTED, handleCallUserUnmuted],
  [E.CALLS_USER_VOICE_ON, handleCallUserVoiceOn],
  [E.CALLS_USER_VOICE_OFF, handleCallUserVoiceOff],
  [E.CALLS_SCREEN_ON, handleCallScreenOn],
  [E.CALLS_SCREEN_OFF, handleCallScreenOff],
  [E.CALLS_USER_RAISE_HAND, handleCallUserRaiseHand],
  [E.CALLS_USER_UNRAISE_HAND, handleCallUserUnraiseHand],
  [E.CALLS_USER_REACTED, handleCallUserReacted],
  [E.CALLS_CAPTION, handleCallCaption],
  [E.CALLS_RECORDING_STATE, handleCallRecordingState],
  [E.CALLS_JOB_STATE, handleCallJobState],
  [E.CALLS_HOST_CHANGED, handleCallHostChanged],
  [E.CALLS_USER_DISMISSED_NOTIFICATION, handleUserDismissedNotification],
  [E.CALLS_HOST_MUTE, handleHostMute],
  [E.CALLS_HOST_LOWER_HAND, handleHostLowerHand],
  [E.CALLS_HOST_REMOVED, handleHostRemoved],
]);
