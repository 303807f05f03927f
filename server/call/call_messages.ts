/** Handles the messages that clients send to the calls plug-in over their websocket. None of them gets a reply. */
import type { Chat } from '@server/chat';
import { Refusal } from '@server/http/answer';
import { type Fields, parseFields } from '@server/http/fields';
import type { Connection } from '@server/live/connection';
import { WebsocketEvents } from '@/constants/websocket_events';
import { startScreen, stopScreen, withPeer } from './media';
import { join, leave, participantOn, rejoin } from './participants';
import { namesOf, type Participant, tellChannel, tellConnection, tellParticipants } from './voice_call';
import { unpackDescription } from './wire';

/** The messages of someone who is in a call. This server ignores "ice" and "metric". */
const IN_CALL = new Map<string, (chat: Chat, participant: Participant, data: Fields) => void>([
  ['leave', leave],
  ['mute', (chat, participant) => setUnmuted(chat, participant, false)],
  ['unmute', (chat, participant) => setUnmuted(chat, participant, true)],
  [
    'raise_hand',
    (chat, participant) => setHand(chat, participant, participant.session.raised_hand || chat.store.now()),
  ],
  ['unraise_hand', (chat, participant) => setHand(chat, participant, 0)],
  ['react', react],
  ['screen_on', startScreen],
  ['screen_off', stopScreen],
  ['sdp', signal],
]);

/**
 * "join" and "reconnect" come first because they make a participant of a connection; the other
 * messages need one already. From a connection outside a call, or with a name that `IN_CALL`
 * doesn't hold, a message is dropped without an error.
 */
export function receiveCallMessage(chat: Chat, connection: Connection, { name, data }: { name: string; data: Fields }) {
  try {
    if (name === 'join') return join(chat, connection, data);
    if (name === 'reconnect') return rejoin(chat, connection, data);
    const participant = participantOn(chat.store, connection);
    if (participant) IN_CALL.get(name)?.(chat, participant, data);
  } catch (error) {
    // A `Refusal` is an expected answer, so its message goes to the client. Other errors are
    // logged here, and the client gets a general text without the details.
    if (!(error instanceof Refusal)) console.error(error);
    tellConnection(connection, 'error', error instanceof Refusal ? error.message : 'The server failed.');
  }
}

function setUnmuted(chat: Chat, participant: Participant, unmuted: boolean) {
  participant.session.unmuted = unmuted;
  const event = unmuted ? WebsocketEvents.CALLS_USER_UNMUTED : WebsocketEvents.CALLS_USER_MUTED;
  tellChannel(chat, participant.call, { event, data: namesOf(participant) });
}

/**
 * `raised_hand` is the time at which the hand went up, and 0 means down. "raise_hand" passes on a
 * time that is already set, so raising twice keeps the first time, though the event is sent again.
 */
function setHand(chat: Chat, participant: Participant, raised_hand: number) {
  participant.session.raised_hand = raised_hand;
  const event = raised_hand ? WebsocketEvents.CALLS_USER_RAISE_HAND : WebsocketEvents.CALLS_USER_UNRAISE_HAND;
  tellChannel(chat, participant.call, { event, data: { ...namesOf(participant), raised_hand } });
}

function react(chat: Chat, participant: Participant, data: Fields) {
  // The reaction is a text of its own inside the message's data, so it has to be parsed a second
  // time.
  const sent = parseFields(data.text('data'));
  // An empty `literal` becomes undefined, which JSON leaves out.
  const emoji = { name: sent.text('name'), unified: sent.text('unified'), literal: sent.text('literal') || undefined };
  if (!emoji.name) return;
  const reaction = { ...namesOf(participant), emoji, timestamp: chat.store.now() };
  tellParticipants(chat, participant.call, { event: WebsocketEvents.CALLS_USER_REACTED, data: reaction });
}

/**
 * Unpacks before it waits for the peer: an error in the description then reaches the `catch` of
 * `receiveCallMessage` and the client hears of it. Errors inside `withPeer` are just logged.
 */
function signal(_chat: Chat, participant: Participant, data: Fields) {
  const description = unpackDescription(data.all.data);
  withPeer(participant, (peer) => peer.signal(description));
}
