/**
 * Handles the events of the calls plugin. The stores change before a handler awaits anything, so events take effect in
 * their order. A field of the wrong type counts as absent.
 */
import { attemptLocally } from '@/actions/attempt';
import { fetchUsersByIds } from '@/actions/remote/user';
import { getCallsConfig, getCurrentCall } from '@/calls/state/stores';
import { showErrorAlertOnClose } from '@/calls/utils/alerts';
import { isMultiSessionSupported } from '@/calls/utils/config';
import { hostRemovedErr } from '@/calls/utils/errors';
import { DefaultCall } from '@/calls/utils/records';
import { Calls } from '@/constants/calls';
import { WebsocketEvents as E } from '@/constants/websocket_events';
import { getCurrentUserId } from '@/database/queries/system';
import { getCurrentUser } from '@/database/queries/user';
import { getIntlShape } from '@/i18n/messages';
import type { WebSocketMessage } from '@/types/websocket';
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
import { leaveCall, muteMyself, unraiseHand } from './join';
import { createCallAndAddToIds, readJob } from './plugin_call';

type Handler = (serverUrl: string, message: WebSocketMessage) => unknown;

export const handleCallEvent: Handler = (serverUrl, message) => handlers.get(message.event)?.(serverUrl, message);

const handleCallChannelEnabled: Handler = (serverUrl, message) =>
  setChannelEnabled(serverUrl, channelOf(message), true);

const handleCallChannelDisabled: Handler = (serverUrl, message) =>
  setChannelEnabled(serverUrl, channelOf(message), false);

const handleCallStarted: Handler = (serverUrl, { data }) => {
  const call = {
    ...DefaultCall,
    id: ensureString(data.id),
    channelId: ensureString(data.channelID),
    startTime: ensureNumber(data.start_at),
    threadId: ensureString(data.thread_id),
    ownerId: ensureString(data.owner_id),
    hostId: ensureString(data.host_id),
  };
  return call.channelId && callStarted(serverUrl, call);
};

const handleCallEnded: Handler = (serverUrl, message) => {
  endConnectionIn(channelOf(message));
  callEnded(serverUrl, channelOf(message));
};

const handleCallState: Handler = (serverUrl, { data }) => {
  const channelId = ensureString(data.channel_id);
  const call = fieldsOf(safeParseJSON(data.call));
  if (!channelId || !call.sessions) return;
  const userIds = new Set<string>();
  setCallForChannel(serverUrl, channelId, { call: createCallAndAddToIds(channelId, call, userIds) });
  void fetchUsersByIds(serverUrl, [...userIds]);
  const captioning = readJob(call.live_captions);
  if (captioning) setCaptioningState(serverUrl, channelId, captioning);
};

const handleCallUserJoined: Handler = (serverUrl, message) =>
  addSession(serverUrl, message, {
    userId: ensureString(message.data.user_id),
    sessionId: ensureString(message.data.session_id),
  });

const handleCallUserLeft: Handler = (serverUrl, message) =>
  userLeftCall(serverUrl, channelOf(message), ensureString(message.data.session_id));

/**
 * Newer plugins send "user connected" and "user disconnected" in addition to the events that name the session, so they
 * are only used for older ones.
 */
const handleCallUserConnected: Handler = (serverUrl, message) => {
  const userId = ensureString(message.data.userID);
  if (!hasSessions(serverUrl)) addSession(serverUrl, message, { userId, sessionId: userId });
};

const handleCallUserDisconnected: Handler = (serverUrl, message) => {
  if (!hasSessions(serverUrl)) userLeftCall(serverUrl, channelOf(message), ensureString(message.data.userID));
};

function addSession(
  serverUrl: string,
  message: WebSocketMessage,
  { userId, sessionId }: { userId: string; sessionId: string },
) {
  if (!userId || !sessionId) return;
  void fetchUsersByIds(serverUrl, [userId]);
  userJoinedCall(serverUrl, channelOf(message), { userId, sessionId });
}

const handleCallUserMuted: Handler = (serverUrl, message) => {
  const [channelId, sessionId] = placeOf(message);
  setUserMuted(serverUrl, channelId, { sessionId, muted: true });
};

const handleCallUserUnmuted: Handler = (serverUrl, message) => {
  const [channelId, sessionId] = placeOf(message);
  setUserMuted(serverUrl, channelId, { sessionId, muted: false });
};

const handleCallUserVoiceOn: Handler = (_serverUrl, message) => setUserVoiceOn(...placeOf(message), true);

const handleCallUserVoiceOff: Handler = (_serverUrl, message) => setUserVoiceOn(...placeOf(message), false);

const handleCallScreenOn: Handler = (serverUrl, message) => setCallScreenOn(serverUrl, ...placeOf(message));

const handleCallScreenOff: Handler = (serverUrl, message) => setCallScreenOff(serverUrl, ...placeOf(message));

/** Handles both raising and lowering a hand, for which `raised_hand` is 0. */
const handleCallUserRaiseHand: Handler = (serverUrl, message) => {
  const [channelId, sessionId] = placeOf(message);
  setRaisedHand(serverUrl, channelId, { sessionId, raisedHand: ensureNumber(message.data.raised_hand) });
};

const handleCallUserReacted: Handler = (serverUrl, message) => {
  const { user_id, session_id, emoji, timestamp } = message.data;
  const name = ensureString(fieldsOf(emoji).name);
  if (!name) return;
  userReacted(serverUrl, channelOf(message), {
    user_id: ensureString(user_id),
    session_id: ensureString(hasSessions(serverUrl) ? session_id : user_id),
    emoji: { name, literal: ensureString(fieldsOf(emoji).literal) || undefined },
    timestamp: ensureNumber(timestamp),
  });
};

const handleCallCaption: Handler = (serverUrl, { data }) =>
  receivedCaption(serverUrl, {
    channel_id: ensureString(data.channel_id),
    session_id: ensureString(data.session_id),
    user_id: ensureString(data.user_id),
    text: ensureString(data.text),
  });

const handleCallRecordingState: Handler = (serverUrl, message) => {
  const job = readJob(message.data.recState);
  if (job) setRecordingState(serverUrl, channelOf(message), { ...job, type: job.type ?? Calls.JOB_TYPE_RECORDING });
};

const handleCallJobState: Handler = (serverUrl, message) => {
  const job = readJob(message.data.jobState);
  if (job?.type === Calls.JOB_TYPE_RECORDING) setRecordingState(serverUrl, channelOf(message), job);
  if (job?.type === Calls.JOB_TYPE_CAPTIONING) setCaptioningState(serverUrl, channelOf(message), job);
};

const handleCallHostChanged: Handler = (serverUrl, message) =>
  setHost(serverUrl, channelOf(message), ensureString(message.data.hostID));

const handleUserDismissedNotification: Handler = (serverUrl, { data }) =>
  attemptLocally('error on handleUserDismissedNotification', serverUrl, async ({ database }) => {
    if (data.userID === (await getCurrentUserId(database))) removeIncomingCall(serverUrl, ensureString(data.callID));
    return {};
  });

const handleHostMute: Handler = (serverUrl, message) => isAimedAt(getCurrentCall(), serverUrl, message) && muteMyself();

const handleHostLowerHand: Handler = (serverUrl, message) =>
  isAimedAt(getCurrentCall(), serverUrl, message) && unraiseHand();

/** The event may arrive after the call was closed because of the removal. The user is then still told the reason. */
const handleHostRemoved: Handler = (serverUrl, message) => {
  if (isAimedAt(getCurrentCall(), serverUrl, message)) return leaveCall(hostRemovedErr);
  if (!isAimedAt(getEndedSession(), serverUrl, message)) return;
  return attemptLocally('error on handleHostRemoved', serverUrl, async ({ database }) => {
    showErrorAlertOnClose(hostRemovedErr, getIntlShape((await getCurrentUser(database))?.locale));
    return {};
  });
};

const isAimedAt = (own: OwnSession | null | undefined, serverUrl: string, { data }: WebSocketMessage) =>
  own?.serverUrl === serverUrl && own.channelId === data.channel_id && own.mySessionId === data.session_id;

const channelOf = ({ broadcast }: WebSocketMessage) => ensureString(broadcast.channel_id);

/** Older plugins send the user's id in place of the session's. */
const placeOf = (message: WebSocketMessage): [channelId: string, sessionId: string] => [
  channelOf(message),
  ensureString(message.data.session_id) || ensureString(message.data.userID),
];

/** Only older plugins lack sessions. While the version is unknown, because the request for it failed, expects them. */
function hasSessions(serverUrl: string) {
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
  [E.CALLS_USER_UNRAISE_HAND, handleCallUserRaiseHand],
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
