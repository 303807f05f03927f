/** Changes what only the current call has: who speaks, reactions, captions, and the quality of the connection. */

import { isRecent } from '@platform/device/clock';
import {
  getCallsState,
  getCurrentCall,
  getCurrentCallIn,
  getGlobalCallsState,
  setCurrentCall,
  setGlobalCallsState,
} from '@/calls/state/stores';
import { settleCallAlerts } from '@/calls/utils/alerts';
import {
  type AudioDeviceInfo,
  type CallPlace,
  type CallReaction,
  type CallSession,
  type CallSessions,
  type CurrentCall,
  DefaultCurrentCall,
  isAt,
  type LiveCaption,
} from '@/calls/utils/records';
import { Calls, Screens } from '@/constants';
import { toMilliseconds } from '@/constants/duration';
import { popTopScreen } from '@/navigation/navigation';
import { generateId } from '@/utils/identifier';
import { secureGetFromRecord, withoutKey } from '@/utils/values';
import { ringForWaitingCalls, stopIncomingCallsRinging } from './incoming_calls';

/** Below this mean opinion score the user is told that the call's quality is poor. */
export const mosThreshold = 3.5;

export type OwnSession = CallPlace & Pick<CurrentCall, 'mySessionId'>;

let endedSession: (OwnSession & { endedAt: number }) | undefined;

/** The server may say this much later why it has ended a call. */
const REASON_WITHIN = toMilliseconds({ seconds: 10 });

/**
 * Sets the current call when a join begins, and silences the others. `connected` stays false until the server names this
 * device's session.
 */
export function newCurrentCall({ serverUrl, channelId }: CallPlace, myUserId: string): void {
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
 * With `byChoice` the user has left by themselves, and needn't hear later why the call is over.
 */
export function myselfLeftCall({ byChoice = false }: { byChoice?: boolean } = {}): void {
  const call = getCurrentCall();
  if (!call) return;
  endedSession = byChoice ? undefined : { ...call, endedAt: performance.now() };
  setCurrentCall(null);
  settleCallAlerts();
  void popTopScreen(Screens.CALL);
  ringForWaitingCalls();
}

/** The last session, if others ended it. The server may say only afterwards that the host removed the user. */
export const getEndedSession = (): OwnSession | undefined => endedSession;

/** Whether others ended this device's session in the channel's call a moment ago. */
export const hasJustEnded = (place: CallPlace): boolean =>
  endedSession !== undefined && isAt(endedSession, place) && performance.now() - endedSession.endedAt < REASON_WITHIN;

export const setUserVoiceOn = (place: CallPlace, sessionId: string, isOn: boolean): void =>
  changeCurrentCallIn(place, ({ voiceOn }) => ({
    voiceOn: isOn ? { ...voiceOn, [sessionId]: true } : withoutKey(voiceOn, sessionId),
  }));

/** Shows a reaction for a while, both in the list of reactions and at the participant. */
export function userReacted(place: CallPlace, reaction: CallReaction): void {
  if (!getCurrentCallIn(place)) return;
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
  setTimeout(() => hideReaction(place, reaction), Calls.REACTION_TIMEOUT);
}

/** Hides a reaction, unless a newer one has taken its place. */
const hideReaction = (place: CallPlace, { session_id, timestamp }: CallReaction) =>
  changeCurrentCallIn(place, ({ reactionStream, sessions }) => ({
    reactionStream: reactionStream.filter(({ latestTimestamp }) => latestTimestamp !== timestamp),
    sessions:
      sessions[session_id]?.reaction?.timestamp === timestamp
        ? withChangedSession(sessions, session_id, { reaction: undefined })
        : sessions,
  }));

type Caption = Pick<LiveCaption, 'sessionId' | 'userId' | 'text'>;

/** Shows a caption for a while. It replaces the last caption of the same session. */
export function receivedCaption(place: CallPlace, heard: Caption): void {
  const { sessionId } = heard;
  const caption = { captionId: generateId(), ...heard };
  changeCurrentCallIn(place, ({ captions }) => ({ captions: { ...captions, [sessionId]: caption } }));
  setTimeout(() => {
    if (getCurrentCall()?.captions[sessionId] !== caption) return;
    changeCurrentCall(({ captions }) => ({ captions: withoutKey(captions, sessionId) }));
  }, Calls.CAPTION_TIMEOUT);
}

export const processMeanOpinionScore = (score: number): void => setCallQualityAlert(score < mosThreshold);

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

export const setJoining = (joining: CallPlace | null): void =>
  setGlobalCallsState({ ...getGlobalCallsState(), joining });

export const setMicPermissionsGranted = (micPermissionsGranted: boolean): void =>
  setGlobalCallsState({ ...getGlobalCallsState(), micPermissionsGranted });

type Change = (call: CurrentCall) => Partial<CurrentCall>;

/** Does nothing unless this device is in the channel's call. */
export function changeCurrentCallIn(place: CallPlace, change: Change): void {
  if (getCurrentCallIn(place)) changeCurrentCall(change);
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
