import { Platform } from '@platform/react_native/platform';
import {
  type WebSocketConnection as Connection,
  getOrCreateWebSocketClient,
  ReadyState,
} from '@platform/websocket/websocket_connection';
import { API_PATH } from '@/constants/api';
import { BuildConfig } from '@/constants/build_config';
import { toMilliseconds } from '@/constants/duration';
import { WebsocketEvents } from '@/constants/websocket_events';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getConfigValue } from '@/database/queries/config';
import type { WebSocketData, WebSocketReply, WebSocketRequest, WebsocketEventMessage } from '@/types/websocket';
import { logDebug, logError, logInfo, logWarning } from '@/utils/log';
import { isMinimumServerVersion } from '@/utils/server/version';
import { ensureString, isRecord } from '@/utils/values';
import { chooseAddress } from './address';

export const RETRY_DELAY = toMilliseconds({ seconds: 3 });
export const MAX_RETRY_DELAY = toMilliseconds({ minutes: 5 });
/** After this many failed connections in a row, the delay before the next try grows. */
const PATIENT_CLOSES = 7;
const CONNECTION_TIMEOUT = toMilliseconds({ seconds: 30 });
const PING_INTERVAL = toMilliseconds({ seconds: 30 });
/** How long `probe` waits for an answer. */
const PONG_PATIENCE = toMilliseconds({ seconds: 5 });
const TLS_FAILED = 1015;

interface Handlers {
  /** Called once for each event of the server, in order. */
  event(message: WebsocketEventMessage): void;
  /** The first connection is open. */
  firstConnect(): void;
  /** A new connection is open, and events may have been missed. */
  reconnect(): void;
  /**
   * A new connection to a server that can resume is open. If the server can't send the missed events, `reconnect` is
   * called too.
   */
  reliableReconnect(): void;
  /**
   * `count` is how often the connection was closed, or failed, since one was last open. `isCut` tells that this device
   * hasn't closed it.
   */
  close(count: number, options?: { isCut: boolean }): void;
}

/** The websocket to one server. After `initialize`, it reconnects by itself until `close`. */
export class ServerWebSocket {
  readonly #serverUrl: string;
  readonly #token: string;
  readonly #handlers: Handlers;
  #url = '';
  #connection?: Connection;
  #connecting?: Promise<void>;
  /** The server's id for the connection, by which it can be resumed. */
  #connectionId = '';
  #isReliable = false;
  /** The number that the next event should have. */
  #serverSequence = 0;
  /** The number of the next message to the server. */
  #responseSequence = 1;
  #closes = 0;
  #openedAt = 0;
  #isFirst = false;
  #isStopped = false;
  #waitsForPong = false;
  /** The time that the last ping has for its answer. */
  #patience = PING_INTERVAL;
  #retryTimer?: ReturnType<typeof setTimeout>;
  #pingTimer?: ReturnType<typeof setTimeout>;

  constructor(serverUrl: string, token: string, handlers: Handlers) {
    this.#serverUrl = serverUrl;
    this.#token = token;
    this.#handlers = handlers;
  }

  isConnected = () => this.#connection?.readyState === ReadyState.OPEN;

  /** Whether the connection stands and was opened after `time`, which is one of `Date.now()`. */
  hasOpenedSince = (time: number) => this.isConnected() && this.#openedAt > time;

  getConnectionId = () => this.#connectionId;

  /** The number that the server's next message should have. */
  getServerSequence = () => this.#serverSequence;

  /** Connects, unless there is a connection already or one is being made. */
  initialize(isFirst = false): Promise<void> {
    this.#isStopped = false;
    if (this.#connection) return Promise.resolve();
    this.#connecting ??= this.#connect(isFirst).finally(() => {
      this.#connecting = undefined;
    });
    return this.#connecting;
  }

  /** Closes the connection. It stays closed until `initialize`. */
  close(): void {
    this.#isStopped = true;
    const wasInUse = this.#connection !== undefined;
    this.#closes = 0;
    this.#drop();
    if (wasInUse) this.#handlers.close(1);
  }

  /**
   * Replaces the connection with a new one that can't be resumed, so that `reconnect` is called. Does nothing after
   * `close`.
   */
  restart(delay = RETRY_DELAY): void {
    this.#connectionId = '';
    if (!this.#isStopped) this.#replace(delay);
  }

  /**
   * Checks with a ping whether the connection still works: after the device has slept, it may only look open. A probe
   * that still waits for its answer isn't put off by the next.
   */
  probe(): void {
    if (!this.isConnected() || (this.#waitsForPong && this.#patience === PONG_PATIENCE)) return;
    this.#startPing(PONG_PATIENCE);
    this.ping();
  }

  sendUserTypingEvent = (channel_id: string, parent_id: string) =>
    this.sendMessage('user_typing', { channel_id, parent_id });

  async #connect(isFirst: boolean): Promise<void> {
    try {
      const connection = await this.#prepare();
      if (!connection || this.#isStopped) return;
      this.#connection = connection;
      this.#isFirst = isFirst;
      if (!this.#closes) logInfo('websocket connecting to', this.#url);
      this.#listen(connection);
      connection.open();
    } catch (error) {
      logDebug('websocket could not be made', this.#serverUrl, error);
    }
  }

  async #prepare(): Promise<Connection | undefined> {
    const database = DatabaseManagerSingleton.serverDatabases[this.#serverUrl]?.database;
    if (!database) return undefined;
    const [address, version, setting] = await Promise.all(
      ['WebsocketURL', 'Version', 'EnableReliableWebSockets'].map((key) => getConfigValue(database, key)),
    );
    const url = `${chooseAddress(address, this.#serverUrl)}${API_PATH}/websocket`;
    const { origin } = new URL(url);
    this.#isReliable = isMinimumServerVersion(version, 6, 5) || setting === 'true';
    const place = `?connection_id=${this.#connectionId}&sequence_number=${this.#serverSequence}`;
    this.#url = (this.#isReliable ? url + place : url).replace(/^http/, 'ws');
    const headers: Record<string, string> = { origin, ...BuildConfig.CustomRequestHeaders };
    if (Platform.OS === 'android') headers.Authorization = `Bearer ${this.#token}`;
    const { client } = await getOrCreateWebSocketClient(this.#url, { headers, timeoutInterval: CONNECTION_TIMEOUT });
    return client;
  }

  /** Ignores what a connection reports after it was dropped or replaced. */
  #listen(connection: Connection): void {
    const whileInUse =
      <Event extends unknown[]>(handle: (...event: Event) => void) =>
      (...event: Event) => {
        if (this.#connection === connection) handle(...event);
      };
    connection.onOpen(whileInUse(() => this.#onOpen()));
    connection.onClose(whileInUse(({ message }) => this.#onClose(message)));
    connection.onError(whileInUse((event) => this.#onError(event)));
    connection.onMessage(whileInUse(({ message }) => this.#onMessage(message)));
  }

  #onOpen(): void {
    this.#stopTimers();
    this.#closes = 0;
    this.#openedAt = Date.now();
    if (!this.#isReliable) this.#serverSequence = 0;
    if (this.#token) this.sendMessage('authentication_challenge', { token: this.#token });
    this.#startPing(PING_INTERVAL);
    logInfo(this.#isFirst ? 'websocket connected to' : 'websocket re-established connection to', this.#url);
    if (this.#isFirst) this.#handlers.firstConnect();
    else if (this.#isReliable) this.#handlers.reliableReconnect();
    else this.#handlers.reconnect();
  }

  #onClose({ code, reason }: { code: number; reason: string }): void {
    this.#drop();
    if (code === TLS_FAILED) {
      logDebug('websocket did not connect', this.#url, reason);
      this.#handlers.close(this.#closes);
      return;
    }
    if (!this.#closes) logInfo('websocket closed', this.#url);
    this.#closes += 1;
    const delay = this.#closes > PATIENT_CLOSES ? RETRY_DELAY * this.#closes : RETRY_DELAY;
    this.#retryIn(Math.min(delay, MAX_RETRY_DELAY));
    this.#handlers.close(this.#closes, { isCut: true });
  }

  /** Only logs the error, since `#onClose` is always called too. */
  #onError(event: { url: string }): void {
    if (this.#closes <= 1) logError('websocket error', event.url);
  }

  #onMessage(message: unknown): void {
    if (isReply(message)) this.#onReply(message);
    else if (isEvent(message)) {
      const { data, broadcast } = message;
      this.#onEvent({ ...message, data: isRecord(data) ? data : {}, broadcast: isRecord(broadcast) ? broadcast : {} });
    }
  }

  #onReply(reply: WebSocketReply): void {
    if (reply.error) logWarning('websocket request failed', reply);
    if (reply.data?.text === WebsocketEvents.PONG) this.#waitsForPong = false;
  }

  #onEvent(message: WebsocketEventMessage): void {
    if (this.#isReliable && message.event === WebsocketEvents.HELLO)
      this.#onHello(ensureString(message.data.connection_id));
    if (message.seq !== this.#serverSequence) {
      const numbers = `act_seq=${message.seq} exp_seq=${this.#serverSequence}`;
      logInfo(this.#url, `missed websocket event, ${numbers}`);
      if (this.#isReliable) {
        this.restart();
        return;
      }
      this.#handlers.reconnect();
    }
    this.#serverSequence = message.seq + 1;
    this.#handlers.event(message);
  }

  /** A new id means that the server can't resume the connection, and that events were missed. */
  #onHello(connectionId: string): void {
    logInfo(this.#url, 'got connection id', connectionId);
    if (connectionId === this.#connectionId) return;
    this.#connectionId = connectionId;
    this.#serverSequence = 0;
    if (!this.#isFirst) this.#handlers.reconnect();
  }

  /**
   * Sends a ping every `PING_INTERVAL`, and replaces the connection when one isn't answered before the next. That
   * happens at once, since the user has missed messages meanwhile. `patience` is the time until the first check.
   */
  #startPing(patience: number): void {
    clearTimeout(this.#pingTimer);
    this.#waitsForPong = false;
    this.#patience = patience;
    this.#pingTimer = setTimeout(() => {
      if (this.#waitsForPong) return this.#replace(0);
      this.#startPing(PING_INTERVAL);
      this.ping();
    }, patience);
  }

  /** The connection is replaced if the server doesn’t answer this before the next check. */
  ping(): void {
    this.#waitsForPong = true;
    this.sendMessage(WebsocketEvents.PING);
  }

  /** Without an open connection the message is dropped. */
  sendMessage(action: string, data?: WebSocketData): void {
    const request: WebSocketRequest = { action, seq: this.#responseSequence++, ...(data && { data }) };
    if (this.isConnected()) this.#connection?.send(JSON.stringify(request));
  }

  #replace(delay: number): void {
    const wasInUse = this.#connection !== undefined;
    this.#closes = wasInUse ? 1 : 0;
    this.#drop();
    this.#retryIn(delay);
    if (wasInUse) this.#handlers.close(1);
  }

  #retryIn(delay: number): void {
    clearTimeout(this.#retryTimer);
    this.#retryTimer = setTimeout(() => void this.initialize(), delay);
  }

  #drop(): void {
    this.#stopTimers();
    this.#connection?.close();
    this.#connection = undefined;
    this.#responseSequence = 1;
  }

  #stopTimers(): void {
    clearTimeout(this.#retryTimer);
    clearTimeout(this.#pingTimer);
  }
}

const isReply = (message: unknown): message is WebSocketReply => isRecord(message) && Boolean(message.seq_reply);

const isEvent = (message: unknown): message is WebsocketEventMessage =>
  isRecord(message) && typeof message.event === 'string';
