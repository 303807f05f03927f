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
  /** A session description that is to be sent over the websocket. */
  onSignal(text: string): void;
  onFeed(feed: Feed): void;
  onVoice(isOn: boolean): void;
  onFailure(): void;
}

const ADDRESS = '127.0.0.1';
/** How often a shared screen is asked for a key frame: someone who joins later sees nothing before the next one. */
const KEY_FRAME_MS = 1000;
/** How long a client may hold the lock, in milliseconds. */
const LOCK_MS = 10_000;
/**
 * The header extension with a packet's audio level, in decibels below the loudest:
 * https://www.rfc-editor.org/rfc/rfc6464
 */
const LEVEL_URI = RTP_EXTENSION_URI.audioLevelIndication;
const VOICE_LEVEL = 45;
/** Someone who is silent for so many milliseconds has stopped talking. */
const PAUSE_MS = 700;

/**
 * The server's end of one session's peer connection.
 *
 * Both ends may send offers, but not at the same time: a lock on the data channel prevents that. If a client's offer
 * crosses the server's all the same, the client's is ignored.
 */
export class MediaPeer {
  readonly #events: PeerEvents;
  readonly #dcSignaling: boolean;
  // With `iceLite` the server only answers checks at its own address: it needs neither a STUN server nor the client's
  // candidates. https://www.rfc-editor.org/rfc/rfc8445#section-2.5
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
  /** The feeds that are sent to the client, each with the function that removes its listener. */
  readonly #forwarded = new Map<Feed, () => void>();
  /** Changes to the tracks. They are made when the server may send an offer. */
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

  /** Sends another participant's feed to the client until it ends. */
  forward(feed: Feed) {
    const track = new MediaStreamTrack({ kind: feed.kind });
    let transceiver: RTCRtpTransceiver | undefined;
    // A browser may send its microphone over an audio transceiver that is there already, so this one must work both
    // ways: https://developer.mozilla.org/en-US/docs/Web/API/RTCPeerConnection/addTrack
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

  /** Sends a session description. It includes the server's only candidate, so that needn't be sent separately. */
  async #describe(type: Description['type']) {
    await this.#connection.setLocalDescription();
    const description = { type, sdp: this.#connection.localDescription?.sdp ?? '' };
    if (this.#dcSignaling && this.#isChannelOpen) this.#say(ChannelMessage.SDP, packDescription(description));
    else this.#events.onSignal(JSON.stringify(description));
  }

  get #isChannelOpen() {
    return this.#channel?.readyState === 'open';
  }

  /** Runs the steps of the negotiation one after the other. If one fails, `onFailure` ends the session. */
  #step(step: () => Promise<void>) {
    this.#steps = this.#steps.then(() => (this.#isClosed ? undefined : step())).catch(() => this.#events.onFailure());
  }

  #receive(track: MediaStreamTrack, { direction, receiver }: RTCRtpTransceiver) {
    // Clients answer "sendrecv" for a screen that they only watch. They send nothing there.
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

/** The names in these candidates would be looked up on the local network. */
const withoutCandidates = (sdp: string) => sdp.replace(/^a=(candidate:.*|end-of-candidates)\r?\n/gm, '');
