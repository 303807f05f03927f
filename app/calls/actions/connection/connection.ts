/*
 * Joins a call and keeps this device in it until it is disconnected. `fetchPlugin` and
 * `newConnection` gather configuration and open the websocket, then `CallConnection` sends the
 * join message and waits for its acknowledgement before it creates the peer and starts the sound.
 * From then on, the websocket carries signals between the server and the peer, while mute and hand
 * changes go to the server and the local stores together. Cleanup is registered with `#atClose` as
 * things are created, and the single abort signal behind it both runs that work and marks the
 * connection as closed.
 */
import { InCallAudio } from '@platform/calls/in_call_audio';
import { releaseStream, streamURL } from '@platform/calls/streams';
import { startCallAudio } from '@/calls/actions/audio';
import { setRaisedHand, setUserMuted } from '@/calls/actions/call_state';
import { processMeanOpinionScore, setIsHeard } from '@/calls/actions/current_call';
import { compressDescription } from '@/calls/actions/rtc/dc_message';
import type { Logger } from '@/calls/actions/rtc/logger';
import { RTCMonitor } from '@/calls/actions/rtc/monitor';
import { RTCPeer } from '@/calls/actions/rtc/peer';
import { getCurrentCall } from '@/calls/state/stores';
import { getICEServersConfigs } from '@/calls/utils/config';
import { callLostErr, JoinRefusal } from '@/calls/utils/errors';
import { type CallPlace, isAt } from '@/calls/utils/records';
import { hasDCSignalingLockSupport } from '@/calls/utils/version';
import type { Client } from '@/client/rest/client';
import { getWebSocketUrl } from '@/client/rest/paths';
import { WebsocketEvents } from '@/constants/websocket_events';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { getServerCredentials } from '@/managers/server_credentials';
import type { ApiCallsConfig, ApiCallsVersion } from '@/types/call';
import { DeviceEvents } from '@/utils/device_events';
import { logDebug, logError, logInfo, logWarning } from '@/utils/log';
import { getErrorMessage, getFullErrorMessage } from '@/utils/server/client_error';
import { ensureString, fieldsOf, safeParseJSON } from '@/utils/values';
import { collectICEStats } from './ice_stats';
import { Voice } from './voice';
import { WebSocketClient, wsReconnectionTimeoutErr } from './websocket_client';

/**
 * Milliseconds, so a join has 5 seconds unless the caller gives another limit.
 */
const PEER_WAIT = 5000;
const MONITOR_INTERVAL = 10_000;

const logger: Logger = { logDebug, logErr: logError, logWarn: logWarning, logInfo };

export interface ConnectionOptions extends CallPlace {
  /** Called once, after everything is closed, with the error that was passed to `disconnect`. */
  onClose?: (error?: Error) => void;
  /**
   * Called for each remote stream that has a video track; streams with sound alone are only
   * played.
   */
  onScreenShare: (streamURL: string) => void;
  /**
   * If false, the microphone isn't set up with the connection, but only when
   * `initializeVoiceTrack` is called.
   */
  hasMicPermission: boolean;
  title?: string;
  rootId?: string;
  /** What `fetchPlugin` gives. On a slow line it is asked for early, beside other requests. */
  plugin: Promise<Plugin>;
  /** Stops `newConnection` before it has created the `CallConnection`. */
  signal?: AbortSignal;
}

export interface ReactionEmoji {
  name: string;
  /** The emoji's code points. */
  unified: string;
}

/**
 * These values are themselves the names of the websocket messages, so renaming one changes what is
 * sent.
 */
type HandMove = 'raise_hand' | 'unraise_hand';

/** The plugin's configuration, and what this device can do with it. */
interface Plugin {
  /**
   * Kept beyond the first requests, because the TURN credentials are fetched with it after the
   * acknowledgement.
   */
  client: Client;
  config: ApiCallsConfig;
  version: ApiCallsVersion;
  av1Support: boolean;
}

/** Begins to join a channel's call. Only `waitForPeerConnection` tells whether the join succeeds. */
export async function newConnection(options: ConnectionOptions) {
  const { serverUrl, signal } = options;
  const [plugin, credentials] = await Promise.all([options.plugin, getServerCredentials(serverUrl)]);
  // The signal may have been aborted while the requests ran. Stopping here means that no websocket
  // is created.
  signal?.throwIfAborted();
  const ws = new WebSocketClient(serverUrl, getWebSocketUrl(), credentials?.token);
  await ws.initialize();
  // No `CallConnection` owns the socket yet, so nothing else would close it when the join is given
  // up at this point.
  if (signal?.aborted) ws.close();
  signal?.throwIfAborted();
  return new CallConnection(options, plugin, ws);
}

export async function fetchPlugin(serverUrl: string): Promise<Plugin> {
  const client = NetworkManagerSingleton.getClient(serverUrl);
  // If either request fails, both count as failed, and the error thrown instead says which step
  // went wrong.
  const [config, version] = await Promise.all([client.getCallsConfig(), client.getVersion()]).catch((cause) => {
    throw new Error(`calls: fetching calls config and version info: ${getFullErrorMessage(cause)}`);
  });
  return { client, config, version, av1Support: await supportsAV1(config) };
}

async function supportsAV1({ EnableAV1, EnableSimulcast }: ApiCallsConfig) {
  try {
    // The device is asked for its codec only if the server wants AV1 and doesn't use simulcast.
    // The `await` has to stay inside the `try`, or a rejection would pass by the `catch`.
    return Boolean(EnableAV1 && !EnableSimulcast && (await RTCPeer.getVideoCodec('video/AV1')));
  } catch (error) {
    throw new Error(`calls: failed to check AV1 support: ${getErrorMessage(error)}`);
  }
}

/** This device's part in a call: websocket, `RTCPeer`, microphone and sound. `disconnect` ends them all. */
export class CallConnection {
  readonly #options: ConnectionOptions;
  readonly #plugin: Plugin;
  readonly #ws: WebSocketClient;
  readonly #voice: Voice;
  /**
   * Aborted once, by `disconnect`. Code that resumes after an `await` looks at its signal to see
   * whether the connection still exists.
   */
  readonly #closing = new AbortController();
  /**
   * Set by the first acknowledgement and never reset. Until then, an error from the websocket can
   * be a refusal.
   */
  #isAcknowledged = false;
  /** Why the plugin refused to let the user join. */
  #refusal = '';
  /**
   * Undefined before the join is acknowledged and again after `disconnect`.
   */
  #peer?: RTCPeer;
  #monitor?: RTCMonitor;
  /**
   * Holds one waiter, so `waitForPeerConnection` should be pending only once at a time.
   */
  #onPeerConnected?: () => void;
  /** How the user moved the hand last, during an outage. */
  #untoldHand?: HandMove;

  constructor(options: ConnectionOptions, plugin: Plugin, ws: WebSocketClient) {
    this.#options = options;
    this.#plugin = plugin;
    this.#ws = ws;
    // The voice gets functions instead of values, because the peer doesn't exist yet and the state
    // of the socket changes during the call.
    this.#voice = new Voice({
      getPeer: () => this.#peer,
      isOpen: () => ws.isOpen(),
      announce: (muted) => this.#announce(muted),
    });
    if (options.hasMicPermission) void this.#voice.initialize();
    // The event is sent for any channel's call, so the place has to be compared. Ending this way
    // passes no error to `onClose`.
    const callEnd = DeviceEvents.addListener(WebsocketEvents.CALLS_CALL_END, (call) => {
      if (isAt(call, options)) this.disconnect();
    });
    this.#atClose(() => callEnd.remove());
    this.#listenToSocket();
  }

  /** Fails after `timeoutMs`, or when the connection is closed first. */
  waitForPeerConnection(timeoutMs = PEER_WAIT) {
    // Settles by whichever comes first: the peer's connection, the timeout or the closing. A
    // timeout only rejects the promise and leaves the connection open, so the caller has to
    // disconnect it.
    return new Promise<void>((resolve, reject) => {
      if (this.#peer?.connected) return resolve();
      const timeout = setTimeout(() => reject(new Error('timed out waiting for peer connection')), timeoutMs);
      this.#onPeerConnected = () => {
        clearTimeout(timeout);
        resolve();
      };
      // If the connection has closed already, `#atClose` runs this at once, so the caller doesn't
      // wait for the timeout. After a successful join, the later `reject` has no effect on the
      // settled promise.
      this.#atClose(() => {
        clearTimeout(timeout);
        reject(this.#refusal ? new JoinRefusal(this.#refusal) : new Error('connection closed'));
      });
    });
  }

  initializeVoiceTrack = () => this.#voice.initialize();

  mute = () => this.#voice.mute();

  unmute() {
    this.#monitor?.clearCache();
    return this.#voice.unmute();
  }

  raiseHand = () => this.#moveHand('raise_hand');

  unraiseHand = () => this.#moveHand('unraise_hand');

  /**
   * The emoji travels as a JSON string inside the `data` field, not as a nested object.
   */
  sendReaction = (emoji: ReactionEmoji) => this.#ws.send('react', { data: { data: JSON.stringify(emoji) } });

  /** Does nothing after the first call. */
  disconnect(error?: Error) {
    if (this.#closing.signal.aborted) return;
    // Comes first, so that a peer event caused by the steps below finds the connection closed and
    // can't run them again. The work given to `#atClose` runs within this call, in the order in
    // which it was added.
    this.#closing.abort();
    this.#voice.close();
    // Has to go out before the socket is closed on the next line.
    this.#ws.send('leave');
    this.#ws.close();
    this.#monitor?.stop();
    this.#peer?.destroy();
    this.#peer = undefined;
    this.#options.onClose?.(error);
  }

  /**
   * Runs `work` when the connection closes. A listener added to a signal that is already aborted
   * would never be called, hence the direct call in that case.
   */
  #atClose(work: () => void) {
    const { signal } = this.#closing;
    if (signal.aborted) work();
    else signal.addEventListener('abort', work);
  }

  #listenToSocket() {
    this.#ws.on('open', (originalConnID, prevConnID, isReconnect) =>
      isReconnect ? this.#resume(originalConnID, prevConnID) : this.#join(),
    );
    this.#ws.on('join', () => this.#takeAcknowledgement().catch((error) => this.#fail(error)));
    this.#ws.on('message', ({ data }) => this.#takeSignal(ensureString(data)));
    // Only logged, since an outage doesn't end the call: the socket may open again, which leads to
    // `#resume`.
    this.#ws.on('close', ({ code, reason }) => logDebug('calls: ws close, code:', code, 'reason:', reason));
    this.#ws.on('error', (error) => {
      logDebug('calls: ws error', error);
      // Stored before the connection is ended, because a pending `waitForPeerConnection` reads it
      // while closing to choose its error.
      if (!this.#isAcknowledged) this.#refusal = ensureString(fieldsOf(error).data);
      // After the acknowledgement, only the end of the reconnection attempts closes the call here;
      // other socket errors are just logged.
      if (error === wsReconnectionTimeoutErr || this.#refusal) this.#endByItself();
    });
  }

  #join() {
    logDebug('calls: ws open, sending join msg');
    const { channelId: channelID, title, rootId: threadID } = this.#options;
    const { av1Support, config } = this.#plugin;
    // `dcSignaling` is computed from the same setting as the peer's option in
    // `#takeAcknowledgement`, and the two have to agree.
    this.#ws.send('join', {
      data: { channelID, title, threadID, av1Support, dcSignaling: Boolean(config.EnableDCSignaling) },
    });
  }

  /** Joins again after an outage, and repeats what the others may have missed of this user. */
  #resume(originalConnID: string, prevConnID: string) {
    logDebug('calls: ws reconnect, sending reconnect msg');
    this.#ws.send('reconnect', { data: { channelID: this.#options.channelId, originalConnID, prevConnID } });
    this.#announce(this.#voice.isMuted);
    if (this.#untoldHand) this.#moveHand(this.#untoldHand);
  }

  /** Shows on the own screen at once, as `#announce` does. */
  #moveHand(move: HandMove) {
    // Only the last move is kept. Someone who raises and lowers the hand during an outage has just
    // `unraise_hand` repeated afterwards. Once the socket is open, the next move clears it.
    this.#untoldHand = this.#ws.isOpen() ? undefined : move;
    this.#ws.send(move);
    const raisedHand = move === 'raise_hand' ? Date.now() : 0;
    setRaisedHand(this.#options, { sessionId: getCurrentCall()?.mySessionId ?? '', raisedHand });
  }

  /**
   * Tells the others whether this device is muted. Updates the own screen at once: the server's event comes over the
   * main websocket, which may be down.
   */
  #announce(muted: boolean) {
    this.#ws.send(muted ? 'mute' : 'unmute');
    setIsHeard(!muted);
    setUserMuted(this.#options, { sessionId: getCurrentCall()?.mySessionId ?? '', muted });
  }

  async #takeAcknowledgement() {
    if (this.#isAcknowledged) return;
    // Set before the first `await`, so a second acknowledgement during the TURN request can't
    // create another peer.
    this.#isAcknowledged = true;
    logDebug('calls: join ack received, initializing connection');
    const { config, version } = this.#plugin;
    const iceServers = [...getICEServersConfigs(config), ...(await this.#fetchTURNServers())];
    // The user may have left during the request. Going on would create a peer that `disconnect`,
    // which works only once, could no longer destroy.
    if (this.#closing.signal.aborted) return;

    // `startCallAudio` starts the sound right here and returns the function that stops it, which
    // is what gets registered.
    this.#atClose(startCallAudio());
    const dcSignaling = Boolean(config.EnableDCSignaling);
    const peer = new RTCPeer({ iceServers, logger, dcSignaling, dcLocking: hasDCSignalingLockSupport(version) });
    this.#peer = peer;
    this.#listenToPeer(peer);
    this.#monitor = new RTCMonitor({ peer, logger, monitorInterval: MONITOR_INTERVAL });
    this.#monitor.on('mos', processMeanOpinionScore);
    collectICEStats(peer, (metric) => this.#ws.send('metric', { data: metric }), this.#closing.signal);
  }

  async #fetchTURNServers() {
    const { client, config } = this.#plugin;
    try {
      // Awaited inside the `try`, so that a failed request ends in the `catch` and the join goes
      // on with the configured servers alone.
      return config.NeedsTURNCredentials ? [...(await client.genTURNCredentials())] : [];
    } catch (error) {
      logWarning('calls: failed to fetch TURN credentials:', getFullErrorMessage(error));
      return [];
    }
  }

  #listenToPeer(peer: RTCPeer) {
    const sendDescription = (description: RTCSessionDescription) =>
      this.#ws.send('sdp', { data: { data: compressDescription(description) }, binary: true });
    peer.on('offer', sendDescription);
    peer.on('answer', sendDescription);
    peer.on('candidate', (candidate) => this.#ws.send('ice', { data: { data: JSON.stringify(candidate) } }));
    peer.on('stream', (stream) => this.#takeStream(stream));
    peer.on('streamEnd', (stream) => InCallAudio.drop(stream));
    peer.on('error', (error) => this.#fail(error));
    // The monitor was created with the peer but is started only now. The same event lets
    // `waitForPeerConnection` resolve.
    peer.on('connect', () => {
      this.#monitor?.start();
      this.#onPeerConnected?.();
    });
    peer.on('close', () => {
      logDebug('calls: peer closed');
      this.#endByItself();
    });
  }

  /**
   * The JSON is parsed only to check its type; the peer gets the original text. Without a peer the
   * signal is dropped, and one that the peer can't process is logged without ending the call.
   */
  #takeSignal(text: string) {
    const { type } = fieldsOf(safeParseJSON(text));
    if (type !== 'offer' && type !== 'answer' && type !== 'candidate') return logDebug('calls: unknown signal dropped');
    this.#peer?.signal(text).catch((error) => logError('calls: failed to signal', type, error));
  }

  #takeStream(stream: MediaStream) {
    logDebug('calls: new remote stream received', stream.id);
    // Registered before the stream is used, so it is released at closing even if playing it
    // throws.
    this.#atClose(() => releaseStream(stream));
    InCallAudio.play(stream);
    if (stream.getVideoTracks().length) this.#options.onScreenShare(streamURL(stream));
  }

  /**
   * Also takes errors from setting up the connection after the acknowledgement, such as a peer
   * that can't be created.
   */
  #fail(error: unknown) {
    logError('calls: peer error:', error);
    this.#endByItself();
  }

  /** Whoever was in the call is told that it has ended. A join says itself why it failed. */
  #endByItself = () => this.disconnect(this.#peer?.connected ? callLostErr : undefined);
}
