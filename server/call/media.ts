/** Who hears and sees whom: each feed of a participant goes to the peers of all the others. */
import type { Chat } from '@server/chat';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { Feed } from './feed';
import type { MediaPeer } from './media_peer';
import { isPresent, namesOf, type Participant, tellChannel, tellConnection, tellParticipants } from './voice_call';

/** WebRTC is loaded with the first call: most runs of the server have none. */
export function openMedia(
  chat: Chat,
  participant: Participant,
  { dcSignaling, onFailure }: { dcSignaling: boolean; onFailure: () => void },
) {
  const { CALLS_USER_VOICE_ON, CALLS_USER_VOICE_OFF } = WebsocketEvents;
  const { call } = participant;
  participant.peer = import('./media_peer').then(
    ({ MediaPeer }) =>
      new MediaPeer(
        {
          onSignal: (text) => tellConnection(participant.connection, 'signal', text),
          onFeed: (feed) => publish(participant, feed),
          onVoice: (isOn) =>
            tellParticipants(chat, call, {
              event: isOn ? CALLS_USER_VOICE_ON : CALLS_USER_VOICE_OFF,
              data: namesOf(participant),
            }),
          onFailure,
        },
        { dcSignaling },
      ),
  );
  participant.peer.catch((error) => {
    console.error(error);
    onFailure();
  });
  for (const feed of othersOf(participant).flatMap(({ feeds }) => [...feeds])) {
    withPeer(participant, (peer) => peer.forward(feed));
  }
}

export function closeMedia(participant: Participant) {
  for (const feed of participant.feeds) feed.end();
  withPeer(participant, (peer) => peer.close());
}

/** Calls `work` once the participant's peer is there. Several calls keep their order. */
export function withPeer({ peer }: Participant, work: (peer: MediaPeer) => unknown) {
  peer?.then(work).catch(console.error);
}

/** Lets the participant share a screen, unless somebody does already. Video that arrived before this is ignored. */
export function startScreen(chat: Chat, participant: Participant) {
  const { call } = participant;
  if (call.presenter || !chat.store.callSettings.AllowScreenSharing) return;
  call.presenter = participant;
  tellChannel(chat, call, { event: WebsocketEvents.CALLS_SCREEN_ON, data: namesOf(participant) });
}

export function stopScreen(chat: Chat, participant: Participant) {
  const { call, feeds } = participant;
  if (call.presenter !== participant) return;
  call.presenter = undefined;
  for (const feed of feeds) {
    if (feed.kind !== 'video') continue;
    feed.end();
    feeds.delete(feed);
  }
  tellChannel(chat, call, { event: WebsocketEvents.CALLS_SCREEN_OFF, data: namesOf(participant) });
}

function publish(participant: Participant, feed: Feed) {
  const isWanted = isPresent(participant) && (feed.kind === 'audio' || participant.call.presenter === participant);
  if (!isWanted) return feed.end();
  participant.feeds.add(feed);
  for (const other of othersOf(participant)) withPeer(other, (peer) => peer.forward(feed));
}

const othersOf = (participant: Participant) =>
  [...participant.call.participants.values()].filter((other) => other !== participant);
