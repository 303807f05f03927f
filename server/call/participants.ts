/*
 * Lets people into a channel's voice call and takes them out again. join checks the right of
 * entry, starts the call if the channel has none, and opens the media; every later exit goes
 * through release, which frees the participant's timer and media. Running calls live in
 * store.calls by channel id, and a call's participants map decides who is in it. A lost websocket
 * doesn't remove anyone at once: awaitReturn starts a timer that rejoin stops.
 */
import { findChannel } from '@server/channel/channel_access';
import type { Chat } from '@server/chat';
import { invalid, notFound, Refusal } from '@server/http/answer';
import type { Fields } from '@server/http/fields';
import type { Connection } from '@server/live/connection';
import { addPost, announceEdited } from '@server/post/posts';
import { demand, may } from '@server/role/roles';
import type { Store } from '@server/store';
import { Permissions } from '@/constants/permissions';
import { PostTypes } from '@/constants/post';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiChannel } from '@/types/channel';
import { closeMedia, openMedia, stopScreen } from './media';
import {
  isPresent,
  namesOf,
  type Participant,
  showCall,
  tellChannel,
  tellConnection,
  tellUser,
  usersIn,
  type VoiceCall,
} from './voice_call';

/** How long a session waits for its websocket to come back, in milliseconds. */
const ABSENCE = 30_000;

/** Adds someone to the channel's call. If there is none, it starts. */
export function join(chat: Chat, connection: Connection, wish: Fields) {
  const { id: session_id, userId: user_id } = connection;
  const channel = findChannel(chat, wish.text('channelID'));
  if (participantOn(chat.store, connection)) throw refused('This connection is in a call already.');
  // Entry is checked before a call is started, so a refused user leaves neither a post nor an
  // empty call behind.
  demandEntry(chat, channel, user_id);
  const call = chat.store.calls.get(channel.id) ?? startCall(chat, channel, { userId: user_id, wish });
  const session = { session_id, user_id, unmuted: false, raised_hand: 0 };
  const participant: Participant = { call, session, connection, feeds: new Set() };
  // Must come before openMedia: leave, which runs when the media fail, does nothing for someone
  // who isn't in this map.
  call.participants.set(session_id, participant);
  call.visitors.add(user_id);

  openMedia(chat, participant, { dcSignaling: wish.flag('dcSignaling'), onFailure: () => leave(chat, participant) });
  tellConnection(connection, 'join');
  tellChannel(chat, call, { event: WebsocketEvents.CALLS_USER_JOINED, data: namesOf(participant) });
}

/** Continues a session over this connection, and sends its user the call's state, since events may have been missed. */
export function rejoin(chat: Chat, connection: Connection, wish: Fields) {
  // The map's key stays the id of the connection that joined first, so a second return must name
  // that id too, not the one in between.
  const participant = chat.store.calls.get(wish.text('channelID'))?.participants.get(wish.text('originalConnID'));
  if (participant?.connection.token !== connection.token) throw notFound('session');
  clearTimeout(participant.absence);
  // participantOn compares connections, so if the old one is reported lost only now, it no longer
  // finds this participant and starts no timer.
  participant.connection = connection;
  const { call } = participant;
  tellUser(chat, call, {
    userId: connection.userId,
    event: WebsocketEvents.CALLS_CALL_STATE,
    data: { call: JSON.stringify(showCall(call)) },
  });
}

/** The last participant to leave ends the call. If the host leaves, the one who came first becomes the host. */
export function leave(chat: Chat, participant: Participant) {
  // The media's failure, the timer and a removal may each get here for the same participant; after
  // the first there is nothing left to do.
  if (!isPresent(participant)) return;
  const { call } = participant;
  stopScreen(chat, participant);
  release(participant);
  tellChannel(chat, call, { event: WebsocketEvents.CALLS_USER_LEFT, data: namesOf(participant) });
  // Counts users, not devices: a host with two devices stays host when one of them leaves.
  const users = usersIn(call);
  const [first] = users;
  if (!first) endCall(chat, call);
  else if (!users.has(call.hostId)) makeHost(chat, call, first);
}

export function endCall(chat: Chat, call: VoiceCall) {
  const { store } = chat;
  call.participants.forEach(release);
  store.calls.delete(call.channelId);
  tellChannel(chat, call, { event: WebsocketEvents.CALLS_CALL_END });
  const post = store.posts.get(call.postId);
  if (!post || post.delete_at) return;
  post.props = { ...post.props, end_at: store.now(), participants: [...call.visitors] };
  announceEdited(chat, post);
}

export function makeHost(chat: Chat, call: VoiceCall, userId: string) {
  call.hostId = userId;
  tellChannel(chat, call, { event: WebsocketEvents.CALLS_HOST_CHANGED, data: { hostID: userId, call_id: call.id } });
}

/** For a connection that has lost its websocket: its participant leaves after `ABSENCE`, or at once after a logout. */
export function awaitReturn(chat: Chat, connection: Connection) {
  const participant = participantOn(chat.store, connection);
  if (!participant) return;
  if (!chat.store.sessions.has(connection.token)) return leave(chat, participant);
  // Without this an earlier timer would run on, out of rejoin's reach, and remove someone who is
  // back.
  clearTimeout(participant.absence);
  participant.absence = setTimeout(() => leave(chat, participant), ABSENCE).unref();
}

/** Removes someone who is no longer a member of the channel. */
export function removeFromCall(chat: Chat, channelId: string, userId: string) {
  // leave deletes from the map during this loop, which a map's iterator allows. All of the user's
  // devices are removed.
  for (const participant of chat.store.calls.get(channelId)?.participants.values() ?? []) {
    if (participant.session.user_id === userId) leave(chat, participant);
  }
}

/** Frees ports and timers without sending events, because the server stops or is reset. */
export function dropCalls({ calls }: Store) {
  for (const call of calls.values()) call.participants.forEach(release);
  calls.clear();
}

export const participantOn = ({ calls }: Store, connection: Connection) =>
  [...calls.values()].flatMap((call) => [...call.participants.values()]).find((one) => one.connection === connection);

function demandEntry(chat: Chat, channel: ApiChannel, userId: string) {
  const { calls, callSettings, callSwitches } = chat.store;
  const { pluginEnabled, DefaultEnabled, GroupCallsAllowed, MaxCallParticipants } = callSettings;
  demand(chat, userId, { permission: Permissions.CREATE_POST, channel });
  if (!pluginEnabled || channel.delete_at) throw refused('Calls are not available.');
  if (!GroupCallsAllowed && channel.type !== 'D') throw refused('Calls are only available in direct messages.');

  const call = calls.get(channel.id);
  // A switch set for the channel decides alone, even against an administrator: if it is false, the
  // right side of ?? isn't looked at.
  const mayStart =
    callSwitches.get(channel.id) ?? (DefaultEnabled || may(chat, userId, { permission: Permissions.MANAGE_SYSTEM }));
  // A call that runs may be joined even where none may be started.
  if (!call && !mayStart) throw refused('Calls are disabled in this channel.');
  // Counts devices. With a maximum of 8 the eighth gets in, as 7 are there, and the ninth is
  // refused; 0 means no limit.
  const isFull = call && MaxCallParticipants > 0 && call.participants.size >= MaxCallParticipants;
  if (isFull) throw refused('This call is at capacity.');
}

/**
 * Returns the call with nobody in it; join adds the first participant afterwards. The thread is
 * checked first, so that a wrong one leaves no post.
 */
function startCall(chat: Chat, { id: channelId }: ApiChannel, { userId, wish }: { userId: string; wish: Fields }) {
  const { store } = chat;
  const rootId = wish.text('threadID');
  const root = store.posts.get(rootId);
  if (rootId && (root?.channel_id !== channelId || root.root_id || root.delete_at)) throw invalid('threadID');
  const startAt = store.now();
  const post = addPost(chat, {
    channel_id: channelId,
    root_id: rootId,
    user_id: userId,
    type: PostTypes.CUSTOM_CALLS,
    message: `${store.users.get(userId)?.username} started a call`,
    props: { title: wish.text('title'), start_at: startAt },
  });
  const call: VoiceCall = {
    id: store.newId(),
    channelId,
    postId: post.id,
    threadId: rootId || post.id,
    ownerId: userId,
    hostId: userId,
    startAt,
    participants: new Map(),
    visitors: new Set(),
    dismissed: new Set(),
  };
  store.calls.set(channelId, call);
  const { id, start_at, thread_id, owner_id, host_id } = showCall(call);
  const data = { id, channelID: channelId, post_id: post.id, start_at, thread_id, owner_id, host_id };
  tellChannel(chat, call, { event: WebsocketEvents.CALLS_CALL_START, data });
  return call;
}

/**
 * Sends no events; that is up to the callers. Once the participant is out of the map, a later
 * leave finds them absent and stops.
 */
function release(participant: Participant) {
  participant.call.participants.delete(participant.session.session_id);
  clearTimeout(participant.absence);
  closeMedia(participant);
}

const refused = (message: string) => new Refusal(403, 'plugin.calls.join.app_error', message);
