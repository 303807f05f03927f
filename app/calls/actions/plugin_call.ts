// Converts the plugin's records of calls to those of the stores. A value of the wrong type counts as absent.

import type { Call, CallJobState, CallSession } from '@/calls/utils/records';
import type { ApiCall } from '@/types/call';
import { isFlag } from '@/utils/shape';
import { ensureNumber, ensureString, fieldsOf, isRecord, isRecordOf, isStringArray } from '@/utils/values';

type Unchecked<Shape> = Partial<Record<keyof Shape, unknown>>;

/** Converts the record of an older plugin, which lists users. Each becomes a session whose id is the user's id. */
export function convertOldCallToNew(call: ApiCall): ApiCall {
  if (call.sessions) return call;
  const sessions = (isStringArray(call.users) ? call.users : []).map((userId, index) => ({
    session_id: userId,
    user_id: userId,
    unmuted: call.states?.[index]?.unmuted ?? false,
    raised_hand: call.states?.[index]?.raised_hand ?? 0,
  }));
  return { ...call, sessions, screen_sharing_session_id: call.screen_sharing_id };
}

/** Converts a call, and adds the ids of its participants to `userIds`. */
export function createCallAndAddToIds(channelId: string, call: Unchecked<ApiCall>, userIds?: Set<string>): Call {
  const sessions = Object.values(call.sessions ?? {})
    .map(readSession)
    .filter(({ sessionId, userId }) => sessionId && userId);
  const capState = readJob(call.live_captions);
  for (const { userId } of sessions) userIds?.add(userId);
  return {
    id: ensureString(call.id),
    sessions: Object.fromEntries(sessions.map((session) => [session.sessionId, session])),
    channelId,
    startTime: ensureNumber(call.start_at),
    screenOn: ensureString(call.screen_sharing_session_id),
    threadId: ensureString(call.thread_id),
    ownerId: ensureString(call.owner_id),
    hostId: ensureString(call.host_id),
    recState: readJob(call.recording),
    ...(capState && { capState }), // without it, the current call keeps what an event has told
    dismissed: isRecordOf(call.dismissed_notification, isFlag) ? call.dismissed_notification : {},
  };
}

/** Reads the state of a recording or of live captions. Returns undefined for anything that isn't an object. */
export function readJob(job: unknown): CallJobState | undefined {
  if (!isRecord(job)) return undefined;
  return {
    type: ensureString(job.type) || undefined,
    init_at: ensureNumber(job.init_at),
    start_at: ensureNumber(job.start_at),
    end_at: ensureNumber(job.end_at),
    err: ensureString(job.err) || undefined,
  };
}

function readSession(session: unknown): CallSession {
  const { session_id, user_id, raised_hand, unmuted } = fieldsOf(session);
  return {
    sessionId: ensureString(session_id),
    userId: ensureString(user_id),
    raisedHand: ensureNumber(raised_hand),
    muted: !unmuted,
  };
}
