import { Platform } from '@platform/react_native/platform';
import {
  type WebSocketConnection as Connection,
  getOrCreateWebSocketClient,
  ReadyState,
} from '@platform/websocket/websocket_connection';
import { API_PATH } from '@/constants/api';
import { toMilliseconds } from '@/constants/duration';
import { WebsocketEvents } from '@/constants/websocket_events';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getConfigValue } from '@/database/queries/config';
import type { WebSocketData, WebSocketMessage, WebSocketReply, WebSocketRequest } from '@/types/websocket';
import { logDebug, logError, logInfo, logWarning } from '@/utils/log';
import { isMinimumServerVersion } from '@/utils/server/version';
import { ensureString, isRecord } from '@/utils/values';
import { chooseAddress } from './address';

export const RETRY_DELAY = toMilliseconds({ seconds: 3 });
export const MAX_RETRY_DELAY = toMilliseconds({ minutes: 5 });
/** After so many closes in a row, the delay grows. */
const PATIENT_CLOSES = 7;
const CONNECTION_TIMEOUT = toMilliseconds({ seconds: 30 });
const PING_INTERVAL = toMilliseconds({ seconds: 30 });
/** For a connection that may have died unnoticed. */
const PONG_PATIENCE = toMilliseconds({ seconds: 5 });
const TLS_FAILED = 1015;

interface Handlers {
  /** Each event of the server once, in order. */
  event(message: WebSocketMessage): void;
  /** The first connection stands. */
  firstConnect(): void;
  /** Events may have been missed. */
  reconnect(): void;
  /** The server may go on where it was; if not, `reconnect` follows. */
  reliableReconnect(): void;
  /** With the number of closes since a connection last stood. */
  close(count: number): void;
}

/** One server's live connection. Once opened, it comes back by itself until it is closed. */
export class ServerWebSocket {
  readonly #serverUrl: string;
  readonly #token: string;
  readonly #handlers: Handlers;
  #url = '';
  #connection?: Connection;
  #connecting?: Promise<void>;
  /** Names the connection to a server that can resume it. */
  #connectionId = '';
  #isReliable = false;
  /** Of the next event. */
  #serverSequence = 0;
  /** Of the next message to the server. */
  #responseSequence = 1;
  #closes = 0;
  #isFirst = false;
  #isStopped = false;
  #waitsForPong = false;
  #retryTimer?: ReturnType<typeof setTimeout>;
  #pingTimer?: ReturnType<typeof setTimeout>;

  constructor(serverUrl: string, token: string, handlers: Handlers) {
    this.#serverUrl = serverUrl;
    this.#token = token;
    this.#handlers = handlers;
  }

  isConnected = () => this.#connection?.readyState === ReadyState.OPEN;

  getConnectionId = () => this.#connectionId;

  getServerSequence = () => this.#serverSequence;

  /** Connects, unless it does already. */
  initialize(isFirst = false): Promise<void> {
    this.#isStopped = false;
    if (this.#connection) return Promise.resolve();
    this.#connecting ??= this.#connect(isFirst).finally(() => {
      this.#connecting = undefined;
    });
    return this.#connecting;
  }

  /** Until it is initialized again. */
  close(): void {
    this.#isStopped = true;
    const wasInUse = this.#connection !== undefined;
    this.#closes = 0;
    this.#drop();
    if (wasInUse) this.#handlers.close(1);
  }

  /** Begins a new connection, so that `reconnect` is called, unless it was closed. */
  restart(delay = RETRY_DELAY): void {
    this.#connectionId = '';
    if (this.#isStopped) return;
    const wasInUse = this.#connection !== undefined;
    this.#closes = wasInUse ? 1 : 0;
    this.#drop();
    this.#retryIn(delay);
    if (wasInUse) this.#handlers.close(1);
  }

  /** Finds out soon whether the connection is alive: after the device slept, it may only seem so. */
  probe(): void {
    if (!this.isConnected()) return;
    this.#startPing(PONG_PATIENCE);
    this.#ping();
  }

  sendUserTypingEvent = (channel_id: string, parent_id: string) => this.#send('user_typing', { channel_id, parent_id });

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
    const headers: Record<string, string> = { origin };
    if (Platform.OS === 'android') headers.Authorization = `Bearer ${this.#token}`;
    const { client } = await getOrCreateWebSocketClient(this.#url, { headers, timeoutInterval: CONNECTION_TIMEOUT });
    return client;
  }

  /** What a connection still reports after another took its place, or none did, is no news. */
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
    if (!this.#isReliable) this.#serverSequence = 0;
    if (this.#token) this.#send('authentication_challenge', { token: this.#token });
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
    this.#handlers.close(this.#closes);
  }

  /** A close follows. */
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

  #onEvent(message: WebSocketMessage): void {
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

  /** An id other than the last one means that the server has forgotten what this device missed. */
  #onHello(connectionId: string): void {
    logInfo(this.#url, 'got connection id', connectionId);
    if (connectionId === this.#connectionId) return;
    this.#connectionId = connectionId;
    this.#serverSequence = 0;
    if (!this.#isFirst) this.#handlers.reconnect();
  }

  /** Pings, and gives the connection up once no answer comes. Waits for the first answer no longer than told. */
  #startPing(patience: number): void {
    clearTimeout(this.#pingTimer);
    this.#waitsForPong = false;
    this.#pingTimer = setTimeout(() => {
      if (this.#waitsForPong) return this.#connection?.close();
      this.#startPing(PING_INTERVAL);
      this.#ping();
    }, patience);
  }

  #ping(): void {
    this.#waitsForPong = true;
    this.#send(WebsocketEvents.PING);
  }

  /** Without a connection the message is lost, its number too. */
  #send(action: string, data?: WebSocketData): void {
    const request: WebSocketRequest = { action, seq: this.#responseSequence++, ...(data && { data }) };
    if (this.isConnected()) this.#connection?.send(JSON.stringify(request));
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

const isEvent = (message: unknown): message is WebSocketMessage =>
  isRecord(message) && typeof message.event === 'string';
