/**
 * Writes what a server tells of its calls into the stores, and the same into the current call. Ignores calls and
 * sessions that aren't known. Each function writes before it awaits anything, so events take effect in the order in
 * which they are handled.
 */

import { attemptLocally } from '@/actions/attempt';
import { updateThreadFollowing } from '@/actions/remote/thread_following';
import { getChannelsWithCalls, setChannelsWithCalls } from '@/calls/state/channels_with_calls';
import { needsRecordingAlert } from '@/calls/state/notices';
import { getCallsConfig, getCallsState, getCurrentCallIn, setCallsConfig, setCallsState } from '@/calls/state/stores';
import type { Call, CallJobState, CallPlace, CallSession, CallsConfig, CallsState } from '@/calls/utils/records';
import { idsAreEqual } from '@/calls/utils/sessions';
import { WebsocketEvents } from '@/constants/websocket_events';
import { getThreadById } from '@/database/queries/thread';
import { DeviceEvents } from '@/utils/device_events';
import { secureGetFromRecord, withoutKey } from '@/utils/values';
import { changeCurrentCallIn, myselfLeftCall, withChangedSession } from './current_call';
import { processIncomingCalls, withdrawIncomingCall } from './incoming_calls';

/** Replaces all calls that are known of a server. If the current call isn't among the new ones, it stays as it is. */
export async function setCalls(
  serverUrl: string,
  myUserId: string,
  { calls, enabled }: { calls: CallsState['calls']; enabled: CallsState['enabled'] },
): Promise<void> {
  changeState(serverUrl, { myUserId, calls, enabled });
  for (const call of Object.values(calls)) {
    const place = { serverUrl, channelId: call.channelId };
    followInCurrentCall(place, call);
    changeCurrentCallIn(place, () => ({ voiceOn: {} }));
  }
  await processIncomingCalls(serverUrl, Object.values(calls), { keepExisting: false });
}

/**
 * Stores the channel's call, or removes it if `call` is undefined. `enabled` says whether the channel allows calls;
 * undefined leaves that as it is.
 */
export function setCallForChannel(place: CallPlace, { call, enabled }: { call?: Call; enabled?: boolean } = {}): void {
  if (enabled !== undefined) setChannelEnabled(place, enabled);
  if (call) {
    storeCall(place, call);
    followInCurrentCall(place, call);
  } else if (getCall(place)) {
    callEnded(place);
  }
}

export async function callStarted(place: CallPlace, call: Call): Promise<void> {
  setCallForChannel(place, { call });
  await processIncomingCalls(place.serverUrl, [call]);
  if (getCurrentCallIn(place)) await followCallThread(place);
}

/** Removes the channel's call from the store. If it is the current call, its `CallConnection` ends that one. */
export function callEnded(place: CallPlace): void {
  const { serverUrl, channelId } = place;
  changeState(serverUrl, { calls: withoutKey(getCallsState(serverUrl).calls, channelId) });
  withdrawIncomingCall(place);
}

/** Follows the thread of a channel's call, if the thread is stored and not followed yet. */
export const followCallThread = (place: CallPlace) =>
  attemptLocally('error on followCallThread', place.serverUrl, async ({ database }) => {
    const threadId = getCall(place)?.threadId ?? '';
    const thread = await getThreadById(database, threadId);
    if (thread && !thread.isFollowing) void updateThreadFollowing(place.serverUrl, threadId, { following: true });
    return {};
  });

export function userJoinedCall(place: CallPlace, { userId, sessionId }: { userId: string; sessionId: string }): void {
  const { serverUrl } = place;
  const call = getCall(place);
  if (!call) {
    // A first load may be under way, whose answer lacks this person. It sees by the new object that it has to ask again.
    changeState(serverUrl, { calls: { ...getCallsState(serverUrl).calls } });
    return;
  }
  const joined = { [sessionId]: { userId, sessionId, muted: true, raisedHand: 0 } };
  storeCall(place, { ...call, sessions: { ...call.sessions, ...joined } });
  changeCurrentCallIn(place, ({ sessions, voiceOn, connected, myUserId }) => ({
    sessions: { ...sessions, ...joined },
    voiceOn: withoutKey(voiceOn, sessionId),
    ...(!connected && userId === myUserId && { connected: true, mySessionId: sessionId }),
  }));
  if (userId === getCallsState(serverUrl).myUserId) withdrawIncomingCall(place);
}

/** Removes a session from a call. The last one ends the call, and this device's own one ends its connection too. */
export function userLeftCall(place: CallPlace, sessionId: string): void {
  const withoutSession = ({ sessions, screenOn }: Call) => ({
    sessions: withoutKey(sessions, sessionId),
    screenOn: screenOn === sessionId ? '' : screenOn,
  });
  const call = getCall(place);
  if (call && Object.hasOwn(call.sessions, sessionId)) {
    if (Object.keys(call.sessions).length === 1) callEnded(place);
    else storeCall(place, { ...call, ...withoutSession(call) });
  }

  const current = getCurrentCallIn(place);
  if (current?.mySessionId === sessionId && Object.hasOwn(current.sessions, sessionId)) {
    endConnectionIn(place);
    myselfLeftCall();
  } else {
    // A load may have removed the session before, but not its voice.
    changeCurrentCallIn(place, (call) => ({
      ...withoutSession(call),
      voiceOn: withoutKey(call.voiceOn, sessionId),
    }));
  }
}

/** Tells the `CallConnection` of the channel's call, if there is one, to disconnect. */
export function endConnectionIn(place: CallPlace): void {
  DeviceEvents.emit(WebsocketEvents.CALLS_CALL_END, place);
}

/** Who is muted no longer talks, though the server may say so later, or never while the line is down. */
export function setUserMuted(place: CallPlace, { sessionId, muted }: { sessionId: string; muted: boolean }): void {
  changeSession(place, { sessionId, change: { muted } });
  if (muted) changeCurrentCallIn(place, ({ voiceOn }) => ({ voiceOn: withoutKey(voiceOn, sessionId) }));
}

/** `raisedHand` is the time at which the hand went up, or 0 to lower it. */
export const setRaisedHand = (
  place: CallPlace,
  { sessionId, raisedHand }: { sessionId: string; raisedHand: number },
): void => changeSession(place, { sessionId, change: { raisedHand } });

export function setCallScreenOn(place: CallPlace, sessionId: string): void {
  if (!secureGetFromRecord(getCall(place)?.sessions, sessionId)) return;
  changeCall(place, { screenOn: sessionId });
}

export function setCallScreenOff(place: CallPlace, sessionId: string): void {
  if (getCall(place)?.screenOn === sessionId) changeCall(place, { screenOn: '' });
}

export function setRecordingState(place: CallPlace, recState: CallJobState): void {
  noticeFurtherRecording(place, recState);
  changeCall(place, { recState });
}

/** When another recording has started in the current call, its notice becomes due again. */
function noticeFurtherRecording(place: CallPlace, recState?: CallJobState) {
  const earlier = getCurrentCallIn(place)?.recState;
  if (earlier && recState && recState.start_at > earlier.start_at) needsRecordingAlert();
}

export const setCaptioningState = (place: CallPlace, capState: CallJobState): void => changeCall(place, { capState });

/** Stores who the host is. A new host gets the notice about a running recording again, with another text. */
export function setHost(place: CallPlace, hostId: string): void {
  if (getCurrentCallIn(place)?.myUserId === hostId) needsRecordingAlert();
  changeCall(place, { hostId });
}

export const setChannelEnabled = ({ serverUrl, channelId }: CallPlace, isEnabled: boolean): void =>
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
function followInCurrentCall(place: CallPlace, call: Call) {
  noticeFurtherRecording(place, call.recState);
  changeCurrentCallIn(place, ({ connected, sessions, myUserId, mySessionId }) => {
    const own = sessions[mySessionId];
    if (connected) return { ...call, sessions: { ...(own && { [mySessionId]: own }), ...call.sessions } };
    const joined = Object.values(call.sessions).find(
      ({ userId, sessionId }) => userId === myUserId && !sessions[sessionId],
    );
    return { ...call, ...(joined && { connected: true, mySessionId: joined.sessionId }) };
  });
}

function changeSession(place: CallPlace, { sessionId, change }: { sessionId: string; change: Partial<CallSession> }) {
  const changed = ({ sessions }: Call) => ({ sessions: withChangedSession(sessions, sessionId, change) });
  const call = getCall(place);
  if (call) storeCall(place, { ...call, ...changed(call) });
  changeCurrentCallIn(place, changed);
}

function changeCall(place: CallPlace, change: Partial<Call>) {
  const call = getCall(place);
  if (!call) return;
  storeCall(place, { ...call, ...change });
  changeCurrentCallIn(place, () => change);
}

const storeCall = ({ serverUrl, channelId }: CallPlace, call: Call) =>
  changeState(serverUrl, { calls: { ...getCallsState(serverUrl).calls, [channelId]: call } });

/** Sets the store of channels with calls, which the channel lists read, only when a call has started or ended. */
function changeState(serverUrl: string, change: Partial<CallsState>) {
  setCallsState(serverUrl, { ...getCallsState(serverUrl), ...change });
  const channelIds = Object.keys(getCallsState(serverUrl).calls);
  if (idsAreEqual(channelIds, Object.keys(getChannelsWithCalls(serverUrl)))) return;
  setChannelsWithCalls(serverUrl, Object.fromEntries(channelIds.map((id) => [id, true])));
}

const getCall = ({ serverUrl, channelId }: CallPlace) => secureGetFromRecord(getCallsState(serverUrl).calls, channelId);
