/**
 * Writes what a server tells of its calls into the stores, and the same into the current call. Ignores calls and
 * sessions that aren't known. Each function writes before it awaits anything, so events take effect in the order in
 * which they are handled.
 */

import { attemptLocally } from '@/actions/attempt';
import { updateThreadFollowing } from '@/actions/remote/thread';
import { getChannelsWithCalls, setChannelsWithCalls } from '@/calls/state/channels_with_calls';
import { needsRecordingAlert } from '@/calls/state/notices';
import { getCallsConfig, getCallsState, getCurrentCall, setCallsConfig, setCallsState } from '@/calls/state/stores';
import type { Call, CallJobState, CallSession, CallsConfig, CallsState } from '@/calls/utils/records';
import { idsAreEqual } from '@/calls/utils/sessions';
import { WebsocketEvents } from '@/constants/websocket_events';
import { getThreadById } from '@/database/queries/thread';
import { DeviceEvents } from '@/utils/device_events';
import { secureGetFromRecord, withoutKey } from '@/utils/values';
import { changeCurrentCallIn, myselfLeftCall, withChangedSession } from './current_call';
import { processIncomingCalls, removeIncomingCall, withdrawIncomingCall } from './incoming_calls';

/** Replaces all calls that are known of a server. If the current call isn't among the new ones, it stays as it is. */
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

/**
 * Stores the channel's call, or removes it if `call` is undefined. `enabled` says whether the channel allows calls;
 * undefined leaves that as it is.
 */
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

/** Removes the channel's call from the store. If it is the current call, its `CallConnection` ends that one. */
export function callEnded(serverUrl: string, channelId: string): void {
  const callId = getCall(serverUrl, channelId)?.id ?? '';
  changeState(serverUrl, { calls: withoutKey(getCallsState(serverUrl).calls, channelId) });
  removeIncomingCall(serverUrl, callId, channelId);
}

/** Follows the thread of a channel's call, if the thread is stored and not followed yet. */
export const followCallThread = (serverUrl: string, channelId: string) =>
  attemptLocally('error on followCallThread', serverUrl, async ({ database }) => {
    const threadId = getCall(serverUrl, channelId)?.threadId ?? '';
    const thread = await getThreadById(database, threadId);
    if (thread && !thread.isFollowing) void updateThreadFollowing(serverUrl, threadId, { following: true });
    return {};
  });

export function userJoinedCall(
  serverUrl: string,
  channelId: string,
  { userId, sessionId }: { userId: string; sessionId: string },
): void {
  const call = getCall(serverUrl, channelId);
  if (!call) {
    // A first load may be under way, whose answer lacks this person. It sees by the new object that it has to ask again.
    changeState(serverUrl, { calls: { ...getCallsState(serverUrl).calls } });
    return;
  }
  const joined = { [sessionId]: { userId, sessionId, muted: true, raisedHand: 0 } };
  storeCall(serverUrl, channelId, { ...call, sessions: { ...call.sessions, ...joined } });
  changeCurrentCallIn(channelId, ({ sessions, voiceOn, connected, myUserId }) => ({
    sessions: { ...sessions, ...joined },
    voiceOn: withoutKey(voiceOn, sessionId),
    ...(!connected && userId === myUserId && { connected: true, mySessionId: sessionId }),
  }));
  if (userId === getCallsState(serverUrl).myUserId) withdrawIncomingCall(serverUrl, call.id);
}

/** Removes a session from a call. The last one ends the call, and this device's own one ends its connection too. */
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

/** Tells the `CallConnection` of the channel's call, if there is one, to disconnect. */
export function endConnectionIn(channelId: string): void {
  DeviceEvents.emit(WebsocketEvents.CALLS_CALL_END, { channelId });
}

export const setUserMuted = (
  serverUrl: string,
  channelId: string,
  { sessionId, muted }: { sessionId: string; muted: boolean },
): void => changeSession(serverUrl, channelId, { sessionId, change: { muted } });

/** `raisedHand` is the time at which the hand went up, or 0 to lower it. */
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

/** Stores the state of a recording. When another recording starts in the current call, its notice becomes due again. */
export function setRecordingState(serverUrl: string, channelId: string, recState: CallJobState): void {
  const earlier = getCurrentCallIn(serverUrl, channelId)?.recState;
  if (earlier && recState.start_at > earlier.start_at) needsRecordingAlert();
  changeCall(serverUrl, channelId, { recState });
}

export const setCaptioningState = (serverUrl: string, channelId: string, capState: CallJobState): void =>
  changeCall(serverUrl, channelId, { capState });

/** Stores who the host is. A new host gets the notice about a running recording again, with another text. */
export function setHost(serverUrl: string, channelId: string, hostId: string): void {
  if (getCurrentCallIn(serverUrl, channelId)?.myUserId === hostId) needsRecordingAlert();
  changeCall(serverUrl, channelId, { hostId });
}

export const setChannelEnabled = (serverUrl: string, channelId: string, isEnabled: boolean): void =>
  changeState(serverUrl, { enabled: { ...getCallsState(serverUrl).enabled, [channelId]: isEnabled } });

/** Changes only the fields that are given. */
export function setConfig(serverUrl: string, config: Partial<CallsConfig>): void {
  const earlier = getCallsConfig(serverUrl);
  setCallsConfig(serverUrl, { ...earlier, ...config });
  // The calls may have been loaded before the configuration said that they ring, and are offered now.
  if (config.EnableRinging && !earlier.EnableRinging) {
    void processIncomingCalls(serverUrl, Object.values(getCallsState(serverUrl).calls));
  }
}

export const setPluginEnabled = (serverUrl: string, pluginEnabled: boolean): void =>
  setConfig(serverUrl, { pluginEnabled });

/**
 * Updates the current call from what the server says of it.
 *
 * The event that names this device's session may be missed while the websocket is down. So if the call isn't connected
 * yet, a session of this user that wasn't there when the join began is taken for it. Once connected, this device's
 * session is kept even if `call` lacks it, since `call` may be older than the session.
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

/** Sets the store of channels with calls, which the channel lists read, only when a call has started or ended. */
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
