/** Changes what only the current call has: who speaks, reactions, captions, and the quality of the connection. */

import { isRecent } from '@platform/device/clock';
import {
  getCallsState,
  getCurrentCall,
  getGlobalCallsState,
  setCurrentCall,
  setGlobalCallsState,
} from '@/calls/state/stores';
import {
  type AudioDeviceInfo,
  type CallReaction,
  type CallSession,
  type CallSessions,
  type CurrentCall,
  DefaultCurrentCall,
} from '@/calls/utils/records';
import { Calls, Screens } from '@/constants';
import { popTopScreen } from '@/navigation/navigation';
import { generateId } from '@/utils/identifier';
import { secureGetFromRecord, withoutKey } from '@/utils/values';
import { ringForWaitingCalls, stopIncomingCallsRinging } from './incoming_calls';

/** Below this mean opinion score the user is told that the call's quality is poor. */
const MOS_THRESHOLD = 3.5;

export type OwnSession = Pick<CurrentCall, 'serverUrl' | 'channelId' | 'mySessionId'>;

let endedSession: OwnSession | undefined;

/**
 * Sets the current call when a join begins, and silences the others. `connected` stays false until the server names this
 * device's session.
 */
export function newCurrentCall(serverUrl: string, channelId: string, myUserId: string): void {
  setCurrentCall({
    ...DefaultCurrentCall,
    ...getCallsState(serverUrl).calls[channelId],
    serverUrl,
    channelId,
    myUserId,
  });
  stopIncomingCallsRinging();
}

/**
 * Clears the current call and closes its screen. Whoever has called meanwhile rings now. Doesn't close the connection.
 */
export function myselfLeftCall(): void {
  const call = getCurrentCall();
  if (!call) return;
  endedSession = { serverUrl: call.serverUrl, channelId: call.channelId, mySessionId: call.mySessionId };
  setCurrentCall(null);
  void popTopScreen(Screens.CALL);
  ringForWaitingCalls();
}

/** The last session of this device. The server may say only after its end that the host removed the user. */
export const getEndedSession = (): OwnSession | undefined => endedSession;

export const setUserVoiceOn = (channelId: string, sessionId: string, isOn: boolean): void =>
  changeCurrentCallIn(channelId, ({ voiceOn }) => ({
    voiceOn: isOn ? { ...voiceOn, [sessionId]: true } : withoutKey(voiceOn, sessionId),
  }));

/** Shows a reaction for a while, both in the list of reactions and at the participant. */
export function userReacted(_serverUrl: string, channelId: string, reaction: CallReaction): void {
  if (getCurrentCall()?.channelId !== channelId) return;
  const { name, literal } = reaction.emoji;
  changeCurrentCall(({ reactionStream, sessions }) => {
    const { count, ...emoji } = reactionStream.find((shown) => shown.name === name) ?? { name, literal, count: 0 };
    const newest = { ...emoji, count: count + 1, latestTimestamp: reaction.timestamp };
    const others = reactionStream.filter((shown) => shown.name !== name);
    return {
      reactionStream: [newest, ...others].slice(0, Calls.REACTION_LIMIT),
      sessions: withChangedSession(sessions, reaction.session_id, { reaction }),
    };
  });
  setTimeout(() => hideReaction(channelId, reaction), Calls.REACTION_TIMEOUT);
}

/** Hides a reaction, unless a newer one has taken its place. */
const hideReaction = (channelId: string, { session_id, timestamp }: CallReaction) =>
  changeCurrentCallIn(channelId, ({ reactionStream, sessions }) => ({
    reactionStream: reactionStream.filter(({ latestTimestamp }) => latestTimestamp !== timestamp),
    sessions:
      sessions[session_id]?.reaction?.timestamp === timestamp
        ? withChangedSession(sessions, session_id, { reaction: undefined })
        : sessions,
  }));

type Caption = Record<'channel_id' | 'session_id' | 'user_id' | 'text', string>;

/** Shows a caption for a while. It replaces the last caption of the same session. */
export function receivedCaption(_serverUrl: string, { channel_id, session_id, user_id, text }: Caption): void {
  if (getCurrentCall()?.channelId !== channel_id) return;
  const caption = { captionId: generateId(), sessionId: session_id, userId: user_id, text };
  changeCurrentCall(({ captions }) => ({ captions: { ...captions, [session_id]: caption } }));
  setTimeout(() => {
    if (getCurrentCall()?.captions[session_id] !== caption) return;
    changeCurrentCall(({ captions }) => ({ captions: withoutKey(captions, session_id) }));
  }, Calls.CAPTION_TIMEOUT);
}

export const processMeanOpinionScore = (score: number): void => setCallQualityAlert(score < MOS_THRESHOLD);

/**
 * Shows or hides the bar about poor quality. After the user has closed the bar, it stays hidden for
 * `CALL_QUALITY_RESET_MS`.
 */
export function setCallQualityAlert(callQualityAlert: boolean): void {
  const call = getCurrentCall();
  if (!call || call.callQualityAlert === callQualityAlert) return;
  if (callQualityAlert && isRecent(call.callQualityAlertDismissed, Calls.CALL_QUALITY_RESET_MS)) return;
  setCurrentCall({ ...call, callQualityAlert });
}

export const setCallQualityAlertDismissed = (): void =>
  changeCurrentCall(() => ({ callQualityAlert: false, callQualityAlertDismissed: Date.now() }));

export const setIsHeard = (isHeard: boolean): void => changeCurrentCall(() => ({ isHeard }));

export const setScreenShareURL = (screenShareURL: string): void => changeCurrentCall(() => ({ screenShareURL }));

export const setSpeakerPhone = (speakerphoneOn: boolean): void => changeCurrentCall(() => ({ speakerphoneOn }));

export const setAudioDeviceInfo = (audioDeviceInfo: AudioDeviceInfo): void =>
  changeCurrentCall(() => ({ audioDeviceInfo }));

export const setMicPermissionsErrorDismissed = (): void =>
  changeCurrentCall(() => ({ micPermissionsErrorDismissed: true }));

export const setJoiningChannelId = (joiningChannelId: string | null): void =>
  setGlobalCallsState({ ...getGlobalCallsState(), joiningChannelId });

export const setMicPermissionsGranted = (micPermissionsGranted: boolean): void =>
  setGlobalCallsState({ ...getGlobalCallsState(), micPermissionsGranted });

type Change = (call: CurrentCall) => Partial<CurrentCall>;

/** Does nothing unless this device is in the channel's call. */
export function changeCurrentCallIn(channelId: string, change: Change): void {
  if (getCurrentCall()?.channelId === channelId) changeCurrentCall(change);
}

function changeCurrentCall(change: Change) {
  const call = getCurrentCall();
  if (call) setCurrentCall(withTrueMuteState({ ...call, ...change(call) }));
}

/**
 * Marks this device's session as unmuted while its microphone is heard, even if an old answer of the server says
 * otherwise: the user must never wrongly believe to be muted.
 */
function withTrueMuteState(call: CurrentCall): CurrentCall {
  const { isHeard, sessions, mySessionId } = call;
  if (!isHeard || !sessions[mySessionId]?.muted) return call;
  return { ...call, sessions: withChangedSession(sessions, mySessionId, { muted: false }) };
}

/** Returns the sessions with one of them changed, or unchanged if `id` isn't among them. */
export function withChangedSession(sessions: CallSessions, id: string, change: Partial<CallSession>): CallSessions {
  const session = secureGetFromRecord(sessions, id);
  return session ? { ...sessions, [id]: { ...session, ...change } } : sessions;
}
