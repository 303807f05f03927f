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
  /** Whether descriptions go over the data channel once it is open. */
  dcSignaling: boolean;
  /** Whether the server's lock is taken before the sent tracks change. */
  dcLocking: boolean;
  connTimeoutMs?: number;
  /** Whether video is sent in two qualities. */
  simulcast?: boolean;
}

interface TrackOptions {
  /** The video codec to prefer. */
  codec?: RTCRtpCodec;
}

interface PeerEvents {
  /** These three must reach the server through the websocket. */
  candidate: [RTCIceCandidate];
  offer: [RTCSessionDescription];
  answer: [RTCSessionDescription];
  /** Only the first time. */
  connect: [];
  close: [error?: Error];
  error: [unknown];
  /** Holds one remote track. */
  stream: [MediaStream];
  /** The server no longer sends it. Its track lives on, and may come again in another stream. */
  streamEnd: [MediaStream];
}

/**
 * A call's connection to the media server. Its first offer leaves right after construction: listen before the next
 * wait. Descriptions, candidates and TURN servers hold passwords, so none of them is logged whole.
 */
export class RTCPeer extends Emitter<PeerEvents> {
  connected = false;
  readonly #config: PeerConfig;
  readonly #log: Logger;
  /** Until it is destroyed. */
  #pc?: RTCPeerConnection;
  readonly #dc: RTCDataChannel;
  readonly #enc = new Encoder();
  readonly #dec = new Decoder();
  readonly #lock: SignalingLock;
  /** By the id of the local track. */
  readonly #senders = new Map<string, RTCRtpSender[]>();
  readonly #received = new Map<RTCRtpTransceiver, MediaStream>();
  /** Those that came before any remote description. */
  #candidates: RTCIceCandidateInit[] = [];
  #makingOffer = false;
  /** Whether the first answer, which is about the data channel itself, has been applied. */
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

  /** In seconds; 0 until it is measured. */
  getRTT() {
    this.#alive();
    return this.#rtt;
  }

  getStats() {
    return this.#alive().getStats();
  }

  /** Applies an offer, an answer or a candidate of the server, given as JSON. */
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

  /** The options are those of the stream's tracks, in their order. */
  async addStream(stream: MediaStream, options: TrackOptions[] = []) {
    for (const [index, track] of stream.getTracks().entries()) await this.addTrack(track, stream, options[index]);
  }

  /** Sends another track in its place, or nothing, without a new offer. */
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

  /** Tells the server of the call's quality. The jitter is in seconds. */
  handleMetrics(lossRate: number, jitter: number) {
    if (lossRate >= 0) this.#send(DCMessageType.LossRate, lossRate);
    if (this.#rtt > 0) this.#send(DCMessageType.RoundTripTime, this.#rtt);
    if (jitter > 0) this.#send(DCMessageType.Jitter, jitter);
  }

  async grabSignalingLock(timeoutMs: number) {
    if (this.#config.dcLocking) await this.#lock.grab(timeoutMs);
  }

  /** No event follows. */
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

  /** When offers cross, the server's wins: the browser takes its own back, and makes it again afterwards. */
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

  /** The first offer was made without the lock. Every later answer ends what it was taken for, even a bad one. */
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

  /** Makes the local description that is due, and sends it or has it sent. */
  async #describe(pc: RTCPeerConnection, type: 'answer' | 'offer') {
    await pc.setLocalDescription();
    const description = pc.localDescription;
    if (!description) throw new Error(`no local ${type}`);
    this.#log.logDebug(`RTCPeer: generated local ${description.type}`);
    if (this.#config.dcSignaling && this.#isOpen) this.#send(DCMessageType.SDP, description);
    else this.emit(type, description);
  }

  /** The lock stays held until the answer to the offer that the change causes. A change that fails causes none. */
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
