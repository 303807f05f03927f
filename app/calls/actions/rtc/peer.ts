import { Decoder, Encoder } from '@msgpack/msgpack';
import { isFirefox } from '@/calls/utils/browser';
import { Emitter } from '@/utils/emitter';
import { ensureString, fieldsOf } from '@/utils/values';
import { type DCMessage, DCMessageType, decodeDCMsg, encodeDCMsg } from './dc_message';
import type { Logger } from './logger';
import { SignalingLock } from './signaling_lock';

const CONNECT_TIMEOUT = 15_000;
const PING_INTERVAL = 1000;
const LOCK_WAIT = 5000;
const DESTROYED = 'peer has been destroyed';

const SIMULCAST_ENCODINGS: RTCRtpEncodingParameters[] = [
  { rid: 'l', maxBitrate: 500_000, maxFramerate: 5, scaleResolutionDownBy: 1 },
  { rid: 'h', maxBitrate: 2_500_000, maxFramerate: 20, scaleResolutionDownBy: 1 },
];
const SINGLE_ENCODING: RTCRtpEncodingParameters[] = [
  { maxBitrate: 1_000_000, maxFramerate: 10, scaleResolutionDownBy: 1 },
];

export interface PeerConfig {
  iceServers: RTCIceServer[];
  logger: Logger;
  /** Whether session descriptions are sent over the data channel once it is open. */
  dcSignaling: boolean;
  /** Whether to take the server's signaling lock before the sent tracks change. */
  dcLocking: boolean;
  connTimeoutMs?: number;
  /** Whether to send video in two qualities. */
  simulcast?: boolean;
}

interface TrackOptions {
  /** The preferred video codec. */
  codec?: RTCRtpCodec;
}

interface PeerEvents {
  /** The listener must send candidates, offers and answers to the server over the websocket. */
  candidate: [RTCIceCandidate];
  offer: [RTCSessionDescription];
  answer: [RTCSessionDescription];
  /** Emitted only for the first connection. */
  connect: [];
  close: [error?: Error];
  error: [unknown];
  /** Holds one remote track. */
  stream: [MediaStream];
  /** The server has stopped sending the stream. Its track isn't ended, and may return in another stream. */
  streamEnd: [MediaStream];
}

/**
 * A call's connection to the media server. The first offer is made right after construction, so add the listeners
 * before the next `await`. Never log whole descriptions, candidates or TURN servers: they contain passwords.
 */
export class RTCPeer extends Emitter<PeerEvents> {
  connected = false;
  readonly #config: PeerConfig;
  readonly #log: Logger;
  /** Undefined after `destroy`. */
  #pc?: RTCPeerConnection;
  readonly #dc: RTCDataChannel;
  readonly #enc = new Encoder();
  readonly #dec = new Decoder();
  readonly #lock: SignalingLock;
  /** The keys are the ids of the local tracks. */
  readonly #senders = new Map<string, RTCRtpSender[]>();
  readonly #received = new Map<RTCRtpTransceiver, MediaStream>();
  /** Candidates that arrived before the first remote description. They are added after it. */
  #candidates: RTCIceCandidateInit[] = [];
  #makingOffer = false;
  /** Whether the first answer was applied. It sets up the data channel. */
  #dcNegotiated = false;
  #rtt = 0;
  #lastPingTS = 0;
  readonly #connTimeoutID: ReturnType<typeof setTimeout>;
  readonly #pingIntervalID: ReturnType<typeof setInterval>;

  static async getVideoCodec(mimeType: string) {
    const codecs = globalThis.RTCRtpReceiver?.getCapabilities?.('video')?.codecs;
    return codecs?.find((codec) => codec.mimeType === mimeType) ?? null;
  }

  constructor(config: PeerConfig) {
    super();
    const { iceServers, logger, dcSignaling, dcLocking, connTimeoutMs } = config;
    this.#config = config;
    this.#log = logger;
    this.#pc = new RTCPeerConnection({ iceServers });
    this.#listen(this.#pc);
    this.#dc = this.#pc.createDataChannel('calls-dc');
    this.#dc.binaryType = 'arraybuffer';
    this.#dc.onmessage = ({ data }) => this.#dcHandler(data);
    this.#lock = new SignalingLock(
      {
        isReady: () => this.#dcNegotiated && this.#isOpen,
        isClosed: () => ['closing', 'closed'].includes(this.#dc.readyState),
        send: (type) => this.#send(type),
      },
      logger,
    );
    this.#connTimeoutID = setTimeout(
      () => this.emit('error', 'timed out waiting for rtc connection'),
      connTimeoutMs || CONNECT_TIMEOUT,
    );
    this.#pingIntervalID = setInterval(() => this.#ping(), PING_INTERVAL);
    const addresses = iceServers.flatMap(({ urls }) => urls);
    logger.logDebug('RTCPeer: created new client', { iceServers: addresses, dcSignaling, dcLocking });
  }

  /** The round trip time in seconds, or 0 before it was measured. */
  getRTT() {
    this.#alive();
    return this.#rtt;
  }

  getStats() {
    return this.#alive().getStats();
  }

  /** Applies an offer, an answer or a candidate from the server. `text` is its JSON. */
  async signal(text: string) {
    const pc = this.#alive();
    const { type, sdp, candidate } = fieldsOf(JSON.parse(text));
    this.#log.logDebug('RTCPeer.signal: handling remote signaling data', type);
    if (type === 'candidate') return this.#takeCandidate(pc, fieldsOf(candidate));
    if (type === 'offer') return this.#takeOffer(pc, { type, sdp: ensureString(sdp) });
    if (type === 'answer') return this.#takeAnswer(pc, { type, sdp: ensureString(sdp) });
    throw new Error('invalid signaling data received');
  }

  addTrack(track: MediaStreamTrack, stream: MediaStream, options: TrackOptions = {}) {
    return this.#changeTracks((pc) => {
      const sender =
        track.kind === 'video' ? this.#addVideo(pc, track, { stream, ...options }) : pc.addTrack(track, stream);
      this.#senders.set(track.id, [...(this.#senders.get(track.id) ?? []), sender]);
    });
  }

  /** `options` belong to the stream's tracks in their order. */
  async addStream(stream: MediaStream, options: TrackOptions[] = []) {
    for (const [index, track] of stream.getTracks().entries()) await this.addTrack(track, stream, options[index]);
  }

  /** Replaces a track that is being sent, or stops sending for `null`. That needs no new offer. */
  replaceTrack(trackId: string, track: MediaStreamTrack | null) {
    this.#alive();
    const senders = this.#sendersOf(trackId);
    if (track) {
      this.#senders.delete(trackId);
      this.#senders.set(track.id, senders);
    }
    for (const sender of senders) {
      sender.replaceTrack(track).catch((error) => this.#log.logErr('RTCPeer.replaceTrack: failed', error));
    }
  }

  removeTrack(trackId: string) {
    return this.#changeTracks((pc) => {
      for (const sender of this.#sendersOf(trackId)) pc.removeTrack(sender);
      this.#senders.delete(trackId);
    });
  }

  /** Reports the call's quality to the server. `jitter` is in seconds. */
  handleMetrics(lossRate: number, jitter: number) {
    if (lossRate >= 0) this.#send(DCMessageType.LossRate, lossRate);
    if (this.#rtt > 0) this.#send(DCMessageType.RoundTripTime, this.#rtt);
    if (jitter > 0) this.#send(DCMessageType.Jitter, jitter);
  }

  async grabSignalingLock(timeoutMs: number) {
    if (this.#config.dcLocking) await this.#lock.grab(timeoutMs);
  }

  /** Closes the connection without emitting an event. */
  destroy() {
    const pc = this.#pc;
    if (!pc) throw new Error(`${DESTROYED} already`);
    this.#pc = undefined;
    this.connected = false;
    this.#candidates = [];
    this.removeAllListeners();
    clearInterval(this.#pingIntervalID);
    clearTimeout(this.#connTimeoutID);
    this.#lock.cancel(new Error(DESTROYED));
    this.#dc.onmessage = null;
    pc.onnegotiationneeded = null;
    pc.onicecandidate = null;
    pc.oniceconnectionstatechange = null;
    pc.onconnectionstatechange = null;
    pc.ontrack = null;
    pc.close();
  }

  #listen(pc: RTCPeerConnection) {
    pc.onnegotiationneeded = () => this.#makeOffer(pc);
    pc.onicecandidate = ({ candidate }) => {
      if (!candidate) return;
      this.#log.logDebug('RTCPeer.onICECandidate: local candidate', candidate.type, candidate.protocol);
      this.emit('candidate', candidate);
    };
    pc.oniceconnectionstatechange = () =>
      this.#log.logDebug(`RTCPeer: ICE connection state change -> ${pc.iceConnectionState}`);
    pc.onconnectionstatechange = () => this.#onConnectionStateChange(pc.connectionState);
    pc.ontrack = ({ track, transceiver }) => {
      if (track.kind === 'video' && transceiver.direction !== 'sendrecv') transceiver.direction = 'sendrecv';
      const stream = new MediaStream([track]);
      this.#endStream(transceiver);
      this.#received.set(transceiver, stream);
      this.emit('stream', stream);
    };
  }

  #endStream(transceiver: RTCRtpTransceiver) {
    const stream = this.#received.get(transceiver);
    this.#received.delete(transceiver);
    if (stream) this.emit('streamEnd', stream);
  }

  #onConnectionStateChange(state: RTCPeerConnectionState) {
    this.#log.logDebug(`RTCPeer: connection state change -> ${state}`);
    if (state === 'closed') this.emit('close');
    if (state === 'failed') this.emit('close', new Error('rtc connection failed'));
    if (state === 'connected' && !this.connected) {
      clearTimeout(this.#connTimeoutID);
      this.connected = true;
      this.emit('connect');
    }
  }

  async #makeOffer(pc: RTCPeerConnection) {
    this.#makingOffer = true;
    try {
      await this.#describe(pc, 'offer');
    } catch (error) {
      this.emit('error', error);
      this.#unlock();
    } finally {
      this.#makingOffer = false;
    }
  }

  /**
   * Accepts an offer even if this device has just made one. The browser rolls its own offer back and makes it again
   * later: https://developer.mozilla.org/en-US/docs/Web/API/WebRTC_API/Perfect_negotiation
   */
  async #takeOffer(pc: RTCPeerConnection, offer: RTCSessionDescriptionInit) {
    if (this.#makingOffer || pc.signalingState !== 'stable') {
      this.#log.logDebug('RTCPeer.signal: signaling conflict, we are polite, proceeding...');
    }
    await this.#setRemoteDescription(pc, offer);
    await this.#describe(pc, 'answer');
    for (const transceiver of this.#received.keys()) {
      if (!transceiver.currentDirection?.includes('recv')) this.#endStream(transceiver);
    }
  }

  /**
   * Applies an answer and releases the lock under which the offer was made, even if the answer is invalid. The first
   * offer was made without the lock.
   */
  async #takeAnswer(pc: RTCPeerConnection, answer: RTCSessionDescriptionInit) {
    try {
      await this.#setRemoteDescription(pc, answer);
    } finally {
      this.#unlock();
    }
    this.#dcNegotiated = true;
  }

  async #setRemoteDescription(pc: RTCPeerConnection, description: RTCSessionDescriptionInit) {
    await pc.setRemoteDescription(description);
    for (const candidate of this.#candidates.splice(0)) this.#takeCandidate(pc, candidate);
  }

  #takeCandidate(pc: RTCPeerConnection, candidate: RTCIceCandidateInit) {
    if (!pc.remoteDescription?.type) {
      this.#candidates.push(candidate);
      return;
    }
    pc.addIceCandidate(candidate).catch((error) => this.#log.logErr('RTCPeer.signal: failed to add candidate', error));
  }

  /** Creates the local description, and sends it over the data channel or emits it for the websocket. */
  async #describe(pc: RTCPeerConnection, type: 'answer' | 'offer') {
    await pc.setLocalDescription();
    const description = pc.localDescription;
    if (!description) throw new Error(`no local ${type}`);
    this.#log.logDebug(`RTCPeer: generated local ${description.type}`);
    if (this.#config.dcSignaling && this.#isOpen) this.#send(DCMessageType.SDP, description);
    else this.emit(type, description);
  }

  /**
   * Takes the lock and changes the sent tracks. The change causes an offer, and `#takeAnswer` then releases the lock.
   * If the change fails there is no offer, so the lock is released here.
   */
  async #changeTracks(change: (pc: RTCPeerConnection) => void) {
    this.#alive();
    await this.grabSignalingLock(LOCK_WAIT);
    try {
      change(this.#alive());
    } catch (error) {
      this.#unlock();
      throw error;
    }
  }

  #addVideo(pc: RTCPeerConnection, track: MediaStreamTrack, { stream, codec }: { stream: MediaStream } & TrackOptions) {
    const sendEncodings = this.#config.simulcast && !isFirefox() ? SIMULCAST_ENCODINGS : SINGLE_ENCODING;
    const transceiver = pc.addTransceiver(track, { direction: 'sendonly', sendEncodings, streams: [stream] });
    if (codec) transceiver.setCodecPreferences?.([codec]);
    return transceiver.sender;
  }

  #unlock() {
    if (this.#config.dcLocking) this.#lock.release();
  }

  #ping() {
    if (!this.#isOpen) return;
    this.#lastPingTS = performance.now();
    this.#send(DCMessageType.Ping);
  }

  #dcHandler(data: ArrayBuffer) {
    try {
      this.#takeMessage(decodeDCMsg(this.#dec, data));
    } catch (error) {
      this.#log.logErr('failed to decode dc message', error);
    }
  }

  #takeMessage({ mt, payload }: DCMessage) {
    switch (mt) {
      case DCMessageType.Pong:
        if (this.#lastPingTS > 0) this.#rtt = (performance.now() - this.#lastPingTS) / 1000;
        break;
      case DCMessageType.SDP:
        this.signal(ensureString(payload)).catch((error) =>
          this.#log.logErr('RTCPeer.dcHandler: failed to signal sdp', error),
        );
        break;
      case DCMessageType.Lock:
        this.#lock.handleAnswer(payload === true);
        break;
      default:
        this.#log.logWarn(`RTCPeer.dcHandler: unexpected dc message type ${mt}`);
    }
  }

  #send(type: DCMessageType, payload?: unknown) {
    try {
      this.#dc.send(encodeDCMsg(this.#enc, type, payload));
    } catch (error) {
      this.#log.logErr('RTCPeer: failed to send on datachannel', type, error);
    }
  }

  get #isOpen() {
    return this.#dc.readyState === 'open';
  }

  #sendersOf(trackId: string) {
    const senders = this.#senders.get(trackId);
    if (!senders) throw new Error('senders for track not found');
    return senders;
  }

  #alive() {
    if (!this.#pc) throw new Error(DESTROYED);
    return this.#pc;
  }
}
