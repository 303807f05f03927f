// Replaces the browser's peer connection and microphone in tests on Node. The test plays the media server.
import { Decoder, Encoder } from '@msgpack/msgpack';
import { afterEach, beforeEach, vi } from 'vitest';
import { type DCMessage, DCMessageType, decodeDCMsg, encodeDCMsg } from '@/calls/actions/rtc/dc_message';

/**
 * `enabled` stands for muting, which can be undone, and `readyState` for stopping, which can't. As
 * in browsers, `stop` doesn't call `onended`; a test that wants to unplug the microphone calls it
 * itself.
 */
class FakeTrack {
  readonly id = crypto.randomUUID();
  readonly kind = 'audio';
  enabled = true;
  readyState = 'live';
  onended?: () => void;

  stop() {
    this.readyState = 'ended';
  }
}

class FakeStream {
  readonly id = crypto.randomUUID();

  constructor(readonly tracks: FakeTrack[]) {}

  getTracks = () => this.tracks;
  getAudioTracks = () => this.tracks;
}

/**
 * Taking the track away with null leaves the sender in the connection's list, so `isHeard` has to
 * cope with senders without a track.
 */
class FakeSender {
  constructor(public track: FakeTrack | null) {}

  async replaceTrack(track: FakeTrack | null) {
    this.track = track;
  }
}

class FakeDataChannel {
  /**
   * Nothing in this class opens the channel, so a test sets the state when the code under test
   * should see it open.
   */
  readyState = 'connecting';
  onmessage?: (event: { data: Uint8Array }) => void;
  readonly sent: DCMessage[] = [];

  /**
   * Runs the real decoder over the bytes, as `receive` runs the real encoder, so tests cover the
   * wire format too.
   */
  send(bytes: Uint8Array) {
    this.sent.push(decodeDCMsg(new Decoder(), bytes));
  }

  receive(type: DCMessageType, payload?: unknown) {
    this.onmessage?.({ data: encodeDCMsg(new Encoder(), type, payload) });
  }

  /** Returns the names of the messages that were sent since the last call, without pings. */
  takeSent() {
    const names = new Map<number, string>(Object.entries(DCMessageType).map(([name, mt]) => [mt, name]));
    return this.sent.splice(0).flatMap(({ mt }) => (mt === DCMessageType.Ping ? [] : names.get(mt)));
  }
}

class FakePeerConnection {
  readonly channel = new FakeDataChannel();
  readonly senders: FakeSender[] = [];
  readonly candidates: unknown[] = [];
  connectionState = 'new';
  localDescription?: RTCSessionDescriptionInit;
  remoteDescription?: RTCSessionDescriptionInit;
  onnegotiationneeded?: () => Promise<void>;
  onconnectionstatechange?: () => void;
  onicecandidate?: (event: { candidate: object }) => void;
  /**
   * True between receiving an offer and answering it. After a remote offer the next
   * `setLocalDescription` makes an answer and clears this, and the one after that makes an offer
   * again.
   */
  #hasOffer = false;

  constructor(readonly config: RTCConfiguration) {
    media.peers.push(this);
  }

  createDataChannel = () => this.channel;
  getStats = async () => new Map();
  addIceCandidate = async (candidate: unknown) => void this.candidates.push(candidate);
  close = () => this.become('closed');

  addTrack(track: FakeTrack) {
    this.senders.push(new FakeSender(track));
    return this.senders.at(-1);
  }

  async setLocalDescription() {
    this.localDescription = { type: this.#hasOffer ? 'answer' : 'offer', sdp: 'a=ice-pwd:hush' };
    this.#hasOffer = false;
  }

  async setRemoteDescription(description: RTCSessionDescriptionInit) {
    if (!description.sdp) throw new Error('Not a description');
    this.remoteDescription = description;
    this.#hasOffer = description.type === 'offer';
  }

  become(state: RTCPeerConnectionState) {
    this.connectionState = state;
    this.onconnectionstatechange?.();
  }
}

/**
 * Shared by the fakes and the test. It is reset in place, because tests keep the object that
 * `openFakeMedia` returned; a new object would leave them with the old lists.
 */
const media = {
  peers: [] as FakePeerConnection[],
  /** Every microphone that was opened. */
  microphones: [] as FakeTrack[],
  /** A microphone is opened once this promise resolves. */
  permission: Promise.resolve(),

  lastPeer() {
    const peer = media.peers.at(-1);
    if (!peer) throw new Error('No peer connection was made');
    return peer;
  },

  /** Whether any sound would leave the device. */
  isHeard: () =>
    media.peers.some(({ senders }) => senders.some(({ track }) => track?.enabled && track.readyState === 'live')),
};

/** Installs the fakes, and resets them before each test. */
export function openFakeMedia() {
  beforeEach(() => {
    Object.assign(media, { peers: [], microphones: [], permission: Promise.resolve() });
    vi.stubGlobal('RTCPeerConnection', FakePeerConnection);
    vi.stubGlobal('navigator', { mediaDevices: { getUserMedia, addEventListener() {} } });
  });
  afterEach(() => {
    vi.unstubAllGlobals();
  });
  return media;
}

/**
 * A test can put the promise of a `closedGate` into `permission` to hold this up, or reject it to
 * refuse the microphone. In that case no track is recorded.
 */
async function getUserMedia() {
  await media.permission;
  const track = new FakeTrack();
  media.microphones.push(track);
  return new FakeStream([track]);
}

/** Returns a promise together with the functions that settle it. */
export function closedGate() {
  // Placeholders for the type checker. A promise runs its executor at once, so both are replaced
  // before they are returned.
  let resolve = () => {};
  let reject = (_error: Error) => {};
  const promise = new Promise<void>((...settle) => {
    [resolve, reject] = settle;
  });
  return { promise, resolve, reject };
}
