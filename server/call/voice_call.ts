import type { Chat } from '@server/chat';
import type { Connection } from '@server/live/connection';
import { Calls } from '@/constants/calls';
import type { ApiCall, ApiCallJob, ApiCallSession } from '@/types/call';
import type { WebSocketData } from '@/types/websocket';
import type { Feed } from './feed';
import type { MediaPeer } from './media_peer';

/** A call that runs. A channel has at most one. */
export interface VoiceCall {
  readonly id: string;
  readonly channelId: string;
  readonly postId: string;
  readonly threadId: string;
  readonly ownerId: string;
  readonly startAt: number;
  /** By the id of their session, the earliest first. */
  readonly participants: Map<string, Participant>;
  /** The users who have been in it. */
  readonly visitors: Set<string>;
  /** The users who have dismissed the call, so that it no longer rings for them. */
  readonly dismissed: Set<string>;
  hostId: string;
  presenter?: Participant;
  recording?: ApiCallJob;
}

/** One device in a call. Its session has the id of the connection over which it joined. */
export interface Participant {
  readonly call: VoiceCall;
  readonly session: ApiCallSession;
  /** What it sends to the others. */
  readonly feeds: Set<Feed>;
  connection: Connection;
  peer?: Promise<MediaPeer>;
  /** Runs while the connection has no websocket. At its end the participant leaves the call. */
  absence?: NodeJS.Timeout;
}

/** What the names of the plug-in's events and messages begin with. */
export const PREFIX = `custom_${Calls.PluginId}_`;

export const showCall = (call: VoiceCall): ApiCall => ({
  id: call.id,
  start_at: call.startAt,
  sessions: Array.from(call.participants.values(), ({ session }) => session),
  screen_sharing_session_id: call.presenter?.session.session_id ?? '',
  thread_id: call.threadId,
  owner_id: call.ownerId,
  host_id: call.hostId,
  recording: call.recording,
  dismissed_notification: Object.fromEntries(Array.from(call.dismissed, (userId) => [userId, true])),
});

/** The fields by which events name a participant. */
export const namesOf = ({ session: { session_id, user_id } }: Participant) => ({
  session_id,
  user_id,
  userID: user_id,
});

export const isPresent = (participant: Participant) =>
  participant.call.participants.get(participant.session.session_id) === participant;

export const usersIn = (call: VoiceCall) =>
  new Set(Array.from(call.participants.values(), (one) => one.session.user_id));

export function tellChannel(
  { hub }: Chat,
  { channelId }: VoiceCall,
  { event, data = {} }: { event: string; data?: WebSocketData },
) {
  hub.send(event, data, { channel_id: channelId });
}

/** Sends an event to all devices of a user. */
export function tellUser(
  { hub }: Chat,
  { channelId }: VoiceCall,
  { userId, event, data }: { userId: string; event: string; data: WebSocketData },
) {
  hub.send(event, { channel_id: channelId, ...data }, { channel_id: channelId, user_id: userId });
}

/** Sends an event only to those who are in the call. */
export function tellParticipants(chat: Chat, call: VoiceCall, { event, data }: { event: string; data: WebSocketData }) {
  for (const userId of usersIn(call)) tellUser(chat, call, { userId, event, data });
}

export function tellConnection(connection: Connection, name: 'join' | 'signal' | 'error', data?: string) {
  connection.send(PREFIX + name, { connID: connection.id, data }, { user_id: connection.userId });
}
