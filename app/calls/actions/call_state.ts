/**
 * Records the calls of a server as it tells of them, and keeps the current call in step. What is about a call or a
 * session that isn't known changes nothing. The stores are written before anything is waited for, so in the order of
 * the calls to these functions.
 */
import { DeviceEventEmitter } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { updateThreadFollowing } from '@/actions/remote/thread';
import { getChannelsWithCalls, setChannelsWithCalls } from '@/calls/state/channels_with_calls';
import { needsRecordingAlert } from '@/calls/state/notices';
import { getCallsConfig, getCallsState, getCurrentCall, setCallsConfig, setCallsState } from '@/calls/state/stores';
import type { Call, CallJobState, CallSession, CallsConfig, CallsState } from '@/calls/utils/records';
import { idsAreEqual } from '@/calls/utils/sessions';
import { WebsocketEvents } from '@/constants/websocket_events';
import { getChannelById } from '@/database/queries/channel';
import { getThreadById } from '@/database/queries/thread';
import { secureGetFromRecord, withoutKey } from '@/utils/values';
import { changeCurrentCallIn, myselfLeftCall, withChangedSession } from './current_call';
import { processIncomingCalls, removeIncomingCall, withdrawIncomingCall } from './incoming_calls';

/** Replaces all that is known of a server's calls. A current call that isn't among them stays as it is. */
export async function setCalls(
  serverUrl: string,
  myUserId: string,
  { calls, enabled }: { calls: CallsState['calls']; enabled: CallsState['enabled'] },
): Promise<void> {
  changeState(serverUrl, { myUserId, calls, enabled });
  for (const call of Object.values(calls)) {
    followInCurrentCall(call);
    changeCurrentCallIn(call.channelId, () => ({ voiceOn: {} }));
  }
  await processIncomingCalls(serverUrl, Object.values(calls), { keepExisting: false });
}

/** Without a call the channel has none. Without `enabled` its switch stays as it is. */
export function setCallForChannel(
  serverUrl: string,
  channelId: string,
  { call, enabled }: { call?: Call; enabled?: boolean } = {},
): void {
  if (enabled !== undefined) setChannelEnabled(serverUrl, channelId, enabled);
  if (call) {
    storeCall(serverUrl, channelId, call);
    followInCurrentCall(call);
  } else if (getCall(serverUrl, channelId)) {
    callEnded(serverUrl, channelId);
  }
}

export async function callStarted(serverUrl: string, call: Call): Promise<void> {
  setCallForChannel(serverUrl, call.channelId, { call });
  await processIncomingCalls(serverUrl, [call]);
  if (getCurrentCall()?.id === call.id) await followCallThread(serverUrl, call.channelId);
}

/** Leaves the current call to its connection. */
export function callEnded(serverUrl: string, channelId: string): void {
  const callId = getCall(serverUrl, channelId)?.id ?? '';
  changeState(serverUrl, { calls: withoutKey(getCallsState(serverUrl).calls, channelId) });
  removeIncomingCall(serverUrl, callId, channelId);
}

/** Follows the thread of a channel's call, if it is stored and not followed yet. */
export const followCallThread = (serverUrl: string, channelId: string) =>
  attemptLocally('error on followCallThread', serverUrl, async ({ database }) => {
    const threadId = getCall(serverUrl, channelId)?.threadId ?? '';
    const [thread, channel] = await Promise.all([
      getThreadById(database, threadId),
      getChannelById(database, channelId),
    ]);
    if (thread && !thread.isFollowing)
      void updateThreadFollowing(serverUrl, channel?.teamId, { threadId, following: true, showSnackBar: false });
    return {};
  });

export function userJoinedCall(
  serverUrl: string,
  channelId: string,
  { userId, sessionId }: { userId: string; sessionId: string },
): void {
  const call = getCall(serverUrl, channelId);
  if (!call) return;
  const joined = { [sessionId]: { userId, sessionId, muted: true, raisedHand: 0 } };
  storeCall(serverUrl, channelId, { ...call, sessions: { ...call.sessions, ...joined } });
  changeCurrentCallIn(channelId, ({ sessions, voiceOn, connected, myUserId }) => ({
    sessions: { ...sessions, ...joined },
    voiceOn: withoutKey(voiceOn, sessionId),
    ...(!connected && userId === myUserId && { connected: true, mySessionId: sessionId }),
  }));
  if (userId === getCallsState(serverUrl).myUserId) withdrawIncomingCall(serverUrl, call.id);
}

/** A call ends with its last session. When it is this device's session, its connection ends too. */
export function userLeftCall(serverUrl: string, channelId: string, sessionId: string): void {
  const withoutSession = ({ sessions, screenOn }: Call) => ({
    sessions: withoutKey(sessions, sessionId),
    screenOn: screenOn === sessionId ? '' : screenOn,
  });
  const call = getCall(serverUrl, channelId);
  if (call && Object.hasOwn(call.sessions, sessionId)) {
    if (Object.keys(call.sessions).length === 1) callEnded(serverUrl, channelId);
    else storeCall(serverUrl, channelId, { ...call, ...withoutSession(call) });
  }

  const current = getCurrentCall();
  if (current?.channelId !== channelId || !Object.hasOwn(current.sessions, sessionId)) return;
  if (current.mySessionId === sessionId) {
    endConnectionIn(channelId);
    myselfLeftCall();
  } else {
    changeCurrentCallIn(channelId, () => ({
      ...withoutSession(current),
      voiceOn: withoutKey(current.voiceOn, sessionId),
    }));
  }
}

/** The connection hears this, and closes if it is that channel's. */
export function endConnectionIn(channelId: string): void {
  DeviceEventEmitter.emit(WebsocketEvents.CALLS_CALL_END, { channelId });
}

export const setUserMuted = (
  serverUrl: string,
  channelId: string,
  { sessionId, muted }: { sessionId: string; muted: boolean },
): void => changeSession(serverUrl, channelId, { sessionId, change: { muted } });

/** `raisedHand` is since when; 0 lowers the hand. */
export const setRaisedHand = (
  serverUrl: string,
  channelId: string,
  { sessionId, raisedHand }: { sessionId: string; raisedHand: number },
): void => changeSession(serverUrl, channelId, { sessionId, change: { raisedHand } });

export function setCallScreenOn(serverUrl: string, channelId: string, sessionId: string): void {
  if (!secureGetFromRecord(getCall(serverUrl, channelId)?.sessions, sessionId)) return;
  changeCall(serverUrl, channelId, { screenOn: sessionId });
}

export function setCallScreenOff(serverUrl: string, channelId: string, sessionId: string): void {
  if (getCall(serverUrl, channelId)?.screenOn === sessionId) changeCall(serverUrl, channelId, { screenOn: '' });
}

/** Each further recording of the current call is announced anew. */
export function setRecordingState(serverUrl: string, channelId: string, recState: CallJobState): void {
  const earlier = getCurrentCallIn(serverUrl, channelId)?.recState;
  if (earlier && recState.start_at > earlier.start_at) needsRecordingAlert();
  changeCall(serverUrl, channelId, { recState });
}

export const setCaptioningState = (serverUrl: string, channelId: string, capState: CallJobState): void =>
  changeCall(serverUrl, channelId, { capState });

/** Who becomes the host is told of a recording once more, since it is theirs now. */
export function setHost(serverUrl: string, channelId: string, hostId: string): void {
  if (getCurrentCallIn(serverUrl, channelId)?.myUserId === hostId) needsRecordingAlert();
  changeCall(serverUrl, channelId, { hostId });
}

export const setChannelEnabled = (serverUrl: string, channelId: string, isEnabled: boolean): void =>
  changeState(serverUrl, { enabled: { ...getCallsState(serverUrl).enabled, [channelId]: isEnabled } });

/** Fields that aren't given stay. */
export function setConfig(serverUrl: string, config: Partial<CallsConfig>): void {
  const earlier = getCallsConfig(serverUrl);
  setCallsConfig(serverUrl, { ...earlier, ...config });
  // The calls are loaded beside the configuration, and may have come before it was known that they ring.
  if (config.EnableRinging && !earlier.EnableRinging) {
    void processIncomingCalls(serverUrl, Object.values(getCallsState(serverUrl).calls));
  }
}

export const setPluginEnabled = (serverUrl: string, pluginEnabled: boolean): void =>
  setConfig(serverUrl, { pluginEnabled });

/**
 * The current call takes over what the server tells of it. The event about this device's session is missed while the
 * websocket is down, so a session of the user that is new since the join began connects the call too. An answer may
 * also be older than that event: this device's session stays until the server says that it has left.
 */
const followInCurrentCall = (call: Call) =>
  changeCurrentCallIn(call.channelId, ({ connected, sessions, myUserId, mySessionId }) => {
    const own = sessions[mySessionId];
    if (connected) return { ...call, sessions: { ...(own && { [mySessionId]: own }), ...call.sessions } };
    const joined = Object.values(call.sessions).find(
      ({ userId, sessionId }) => userId === myUserId && !sessions[sessionId],
    );
    return { ...call, ...(joined && { connected: true, mySessionId: joined.sessionId }) };
  });

function changeSession(
  serverUrl: string,
  channelId: string,
  { sessionId, change }: { sessionId: string; change: Partial<CallSession> },
) {
  const changed = ({ sessions }: Call) => ({ sessions: withChangedSession(sessions, sessionId, change) });
  const call = getCall(serverUrl, channelId);
  if (call) storeCall(serverUrl, channelId, { ...call, ...changed(call) });
  changeCurrentCallIn(channelId, changed);
}

function changeCall(serverUrl: string, channelId: string, change: Partial<Call>) {
  const call = getCall(serverUrl, channelId);
  if (!call) return;
  storeCall(serverUrl, channelId, { ...call, ...change });
  changeCurrentCallIn(channelId, () => change);
}

const storeCall = (serverUrl: string, channelId: string, call: Call) =>
  changeState(serverUrl, { calls: { ...getCallsState(serverUrl).calls, [channelId]: call } });

/** The channel lists hear of it only when a call has come or gone. */
function changeState(serverUrl: string, change: Partial<CallsState>) {
  setCallsState(serverUrl, { ...getCallsState(serverUrl), ...change });
  const channelIds = Object.keys(getCallsState(serverUrl).calls);
  if (idsAreEqual(channelIds, Object.keys(getChannelsWithCalls(serverUrl)))) return;
  setChannelsWithCalls(serverUrl, Object.fromEntries(channelIds.map((id) => [id, true])));
}

const getCall = (serverUrl: string, channelId: string) =>
  secureGetFromRecord(getCallsState(serverUrl).calls, channelId);

function getCurrentCallIn(serverUrl: string, channelId: string) {
  const current = getCurrentCall();
  return current?.channelId === channelId && getCall(serverUrl, channelId) ? current : undefined;
}
