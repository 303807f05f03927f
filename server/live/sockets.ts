/*
 * Brings a new websocket to a session's connection and answers the messages that come over it.
 * `greet` finds the session by the request's authorization or, without one, by the first message,
 * and then lets the hub connect the socket. `receive` handles a connection's messages: those for
 * calls are passed on, the others are acknowledged with their own `seq`. Both read messages
 * through `readMessage`.
 */
import { decode } from '@msgpack/msgpack';
import { receiveCallMessage } from '@server/call/call_messages';
import { PREFIX as CALLS_PREFIX } from '@server/call/voice_call';
import type { Chat } from '@server/chat';
import { Fields, parseFields } from '@server/http/fields';
import { sessionOf } from '@server/session/sessions';
import type { WebSocket } from 'ws';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { Connection, Frame } from './connection';
import type { ResumePoint } from './hub';

/** How long a new websocket has for sending its token, in milliseconds. */
const PATIENCE = 5000;

/** Connects a websocket whose token came with its request or comes with its first message. Any other is closed. */
export function greet(
  chat: Chat,
  socket: WebSocket,
  { authorization, resumeAt }: { authorization: string; resumeAt: ResumePoint },
) {
  const owner = sessionOf(chat, authorization);
  if (owner) return void chat.hub.connect(socket, owner.user.id, { token: owner.token, resumeAt });
  // A token that belongs to no session ends the attempt at once. Only a request without any may
  // still send one.
  if (authorization) return socket.close();
  const timer = setTimeout(() => socket.close(), PATIENCE).unref();
  // `once` matters: after this message, the listener that the connection attaches takes over.
  // Being added during this event, it doesn't get the token's message as well.
  socket.once('message', (text) => {
    clearTimeout(timer);
    const { action, data, seq } = readMessage(text.toString());
    const challenged = action === 'authentication_challenge' ? sessionOf(chat, data.text('token')) : undefined;
    if (!challenged) return socket.close();
    const connection = chat.hub.connect(socket, challenged.user.id, { token: challenged.token, resumeAt });
    // The hub has already sent its hello event by now, so this reply comes second.
    connection.reply({ status: 'OK', seq_reply: seq });
  });
}

export function receive(chat: Chat, connection: Connection, frame: Frame) {
  const { action, data, seq } = readMessage(frame);
  if (action.startsWith(CALLS_PREFIX))
    return receiveCallMessage(chat, connection, { name: action.slice(CALLS_PREFIX.length), data });
  if (action === WebsocketEvents.PING) {
    return connection.reply({ status: 'OK', seq_reply: seq, data: { text: WebsocketEvents.PONG } });
  }
  if (action === 'user_typing') tellTyping(chat, connection.userId, data);
  // Actions that nothing above handles are acknowledged, too.
  connection.reply({ status: 'OK', seq_reply: seq });
}

function tellTyping({ store, hub }: Chat, user_id: string, data: Fields) {
  const channel_id = data.text('channel_id');
  // Typing is announced only in channels that the user belongs to.
  if (!store.channelMembers.has(channel_id, user_id)) return;
  const omit_users = { [user_id]: true };
  hub.send(WebsocketEvents.TYPING, { user_id, parent_id: data.text('parent_id') }, { channel_id, omit_users });
}

function readMessage(frame: Frame) {
  const message = typeof frame === 'string' ? parseFields(frame) : new Fields(unpack(frame));
  return { action: message.text('action'), seq: message.number('seq'), data: message.fields('data') };
}

function unpack(bytes: Buffer): unknown {
  try {
    return decode(bytes);
  } catch {
    // Bytes that can't be decoded give `undefined`, so that no exception escapes into the
    // websocket's message event.
    return undefined;
  }
}
