import { Fields } from '@server/http/fields';
import {
  MediaStreamTrack,
  type RTCDataChannel,
  RTCPeerConnection,
  RTCRtpHeaderExtensionParameters,
  type RTCRtpTransceiver,
  RTP_EXTENSION_URI,
} from 'werift';
import { Feed } from './feed';
import {
  ChannelMessage,
  type Description,
  packDescription,
  readChannelMessage,
  unpackDescription,
  writeChannelMessage,
} from './wire';

interface PeerEvents {
  /** A description that has to go over the websocket. */
  onSignal(text: string): void;
  onFeed(feed: Feed): void;
  onVoice(isOn: boolean): void;
  onFailure(): void;
}

const ADDRESS = '127.0.0.1';
/** Someone who comes late can't draw a screen before its next whole picture. */
const KEY_FRAME_MS = 1000;
/** So long a client may hold the lock. */
const LOCK_MS = 10_000;
/** Packets tell their level in decibels below the loudest. */
const LEVEL_URI = RTP_EXTENSION_URI.audioLevelIndication;
const VOICE_LEVEL = 45;
/** A pause that is shorter isn't the end of talking. */
const PAUSE_MS = 700;

/**
 * The server's end of one session's peer connection.
 *
 * Both ends offer, and a lock on the data channel keeps them from doing so at once. Where a client offers without it
 * and the two offers cross, the server's holds.
 */
export class MediaPeer {
  readonly #events: PeerEvents;
  readonly #dcSignaling: boolean;
  // A "lite" end only answers at the address that it names: it asks no STUN server and needs no client's candidates.
  readonly #connection = new RTCPeerConnection({
    iceLite: true,
    iceServers: [],
    iceUseIpv4: false,
    iceUseIpv6: false,
    iceAdditionalHostAddresses: [ADDRESS],
    iceInterfaceAddresses: { udp4: ADDRESS },
    bundlePolicy: 'max-bundle',
    headerExtensions: { audio: [new RTCRtpHeaderExtensionParameters({ uri: LEVEL_URI })], video: [] },
  });
  /** What it passes on, each with what ends the listening. */
  readonly #forwarded = new Map<Feed, () => void>();
  /** Changes of the tracks that wait for the server's turn to offer. */
  #changes: (() => void)[] = [];
  #channel?: RTCDataChannel;
  #steps = Promise.resolve();
  #clientLock?: NodeJS.Timeout;
  #pause?: NodeJS.Timeout;
  #isOffering = false;
  #isClosed = false;

  constructor(events: PeerEvents, { dcSignaling }: { dcSignaling: boolean }) {
    this.#events = events;
    this.#dcSignaling = dcSignaling;
    this.#connection.onDataChannel.subscribe((channel) => this.#adopt(channel));
    this.#connection.ontrack = ({ track, transceiver }) => this.#receive(track, transceiver);
    this.#connection.connectionStateChange.subscribe((state) => {
      if (state === 'failed') events.onFailure();
    });
  }

  signal({ type, sdp }: Description) {
    this.#step(async () => {
      const isDue = this.#isOffering ? type === 'answer' : type === 'offer';
      if (!isDue) return;
      await this.#connection.setRemoteDescription({ type, sdp: withoutCandidates(sdp) });
      if (type === 'offer') return this.#describe('answer');
      this.#isOffering = false;
      this.#offerWhenFree();
    });
  }

  /** Sends the client a feed of someone else for as long as that lasts. */
  forward(feed: Feed) {
    const track = new MediaStreamTrack({ kind: feed.kind });
    let transceiver: RTCRtpTransceiver | undefined;
    // A browser puts its microphone on a line of sound that it already has, so that has to be open both ways.
    const direction = feed.kind === 'audio' ? 'sendrecv' : 'sendonly';
    this.#change(() => {
      transceiver = this.#connection.addTransceiver(track, { direction });
    });
    const onEnd = () => {
      this.#forwarded.delete(feed);
      this.#change(() => transceiver && this.#connection.removeTrack(transceiver.sender));
    };
    this.#forwarded.set(feed, feed.listen({ onPacket: track.writeRtp, onEnd }));
  }

  async close() {
    this.#isClosed = true;
    clearTimeout(this.#clientLock);
    clearTimeout(this.#pause);
    for (const stopListening of this.#forwarded.values()) stopListening();
    await this.#steps;
    await this.#connection.close();
  }

  #adopt(channel: RTCDataChannel) {
    this.#channel = channel;
    channel.onMessage.subscribe((message) => this.#hear(Buffer.from(message)));
    channel.stateChanged.subscribe(() => this.#offerWhenFree());
    this.#offerWhenFree();
  }

  #hear(bytes: Buffer) {
    try {
      const { type, payload } = readChannelMessage(bytes);
      if (type === ChannelMessage.PING) this.#say(ChannelMessage.PONG);
      if (type === ChannelMessage.SDP) this.signal(unpackDescription(payload));
      if (type === ChannelMessage.LOCK) this.#say(ChannelMessage.LOCK, this.#lock());
      if (type === ChannelMessage.UNLOCK) this.#unlock();
    } catch {
      // A message that can't be read is dropped.
    }
  }

  #say(...message: Parameters<typeof writeChannelMessage>) {
    this.#channel?.send(writeChannelMessage(...message));
  }

  #lock() {
    if (this.#isOffering || this.#clientLock) return false;
    this.#clientLock = setTimeout(() => this.#unlock(), LOCK_MS).unref();
    return true;
  }

  #unlock() {
    clearTimeout(this.#clientLock);
    this.#clientLock = undefined;
    this.#offerWhenFree();
  }

  #change(change: () => void) {
    this.#changes.push(change);
    this.#offerWhenFree();
  }

  #offerWhenFree() {
    this.#step(async () => {
      if (!this.#changes.length || this.#isOffering || this.#clientLock || !this.#isChannelOpen) return;
      this.#isOffering = true;
      for (const change of this.#changes.splice(0)) change();
      await this.#describe('offer');
    });
  }

  /** The description holds the server's one candidate, so none is sent apart. */
  async #describe(type: Description['type']) {
    await this.#connection.setLocalDescription();
    const description = { type, sdp: this.#connection.localDescription?.sdp ?? '' };
    if (this.#dcSignaling && this.#isChannelOpen) this.#say(ChannelMessage.SDP, packDescription(description));
    else this.#events.onSignal(JSON.stringify(description));
  }

  get #isChannelOpen() {
    return this.#channel?.readyState === 'open';
  }

  /** The steps of negotiating run one after the other. One that fails ends the session. */
  #step(step: () => Promise<void>) {
    this.#steps = this.#steps.then(() => (this.#isClosed ? undefined : step())).catch(() => this.#events.onFailure());
  }

  #receive(track: MediaStreamTrack, { direction, receiver }: RTCRtpTransceiver) {
    // Clients name the line on which they watch a screen as open both ways.
    if (direction === 'sendonly' || direction === 'inactive') return;
    const feed = new Feed(track.kind === 'video' ? 'video' : 'audio');
    track.onReceiveRtp.subscribe((packet, extensions) => {
      feed.write(packet);
      const level = new Fields(extensions).fields(LEVEL_URI).number('level', Infinity);
      if (level <= VOICE_LEVEL) this.#noteVoice();
    });
    if (feed.kind === 'video') {
      const asking = setInterval(() => track.ssrc && receiver.sendRtcpPLI(track.ssrc), KEY_FRAME_MS).unref();
      feed.listen({ onEnd: () => clearInterval(asking) });
    }
    this.#events.onFeed(feed);
  }

  #noteVoice() {
    if (this.#isClosed) return;
    if (this.#pause) return void this.#pause.refresh();
    this.#events.onVoice(true);
    this.#pause = setTimeout(() => {
      this.#pause = undefined;
      this.#events.onVoice(false);
    }, PAUSE_MS).unref();
  }
}

/** Left in, their names would be looked up on the local network. */
const withoutCandidates = (sdp: string) => sdp.replace(/^a=(candidate:.*|end-of-candidates)\r?\n/gm, '');
