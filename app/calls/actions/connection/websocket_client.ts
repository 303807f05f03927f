import { encode } from '@msgpack/msgpack';
import { REFUSED, relaySocket } from '@platform/websocket/relay_socket';
import { ReadyState } from '@platform/websocket/websocket_connection';
import { chooseAddress } from '@/client/websocket/address';
import { BuildConfig } from '@/constants/build_config';
import { Calls } from '@/constants/calls';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getConfigValue } from '@/database/queries/config';
import { Emitter } from '@/utils/emitter';
import { logDebug, logError } from '@/utils/log';
import { ensureString, fieldsOf, isRecord, safeParseJSON } from '@/utils/values';

/** After this many milliseconds without a connection the client gives up. */
export const wsReconnectionTimeout = 30_000;
export const wsReconnectionTimeoutErr = new Error('max disconnected time reached');

const FIRST_RETRY_DELAY = 1000;
const RETRY_DELAY_STEP = 500;
const EVENT_PREFIX = `custom_${Calls.PluginId}`;

type Fields = Readonly<Record<string, unknown>>;

interface SocketEvents {
  /** Emitted once for each socket. After a reconnection, `connID` is the id of the previous socket. */
  open: [originalConnID: string, connID: string, isReconnect: boolean];
  join: [];
  /** Holds an error of the socket or of the plugin, or `wsReconnectionTimeoutErr` when the client gives up. */
  error: [unknown];
  /** Holds a signal of the media server. */
  message: [Fields];
  close: [CloseEvent];
}

/** A call's own websocket to the plugin. After an outage it resumes the same session. */
export class WebSocketClient extends Emitter<SocketEvents> {
  readonly #serverUrl: string;
  readonly #wsPath: string;
  readonly #authToken: string;
  #ws?: WebSocket;
  /** The number of the next message to the server. */
  #seqNo = 1;
  /** The number of the next message from the server. */
  #serverSeqNo = 0;
  #connID = '';
  /** The id of the first connection, by which the plugin knows the session. */
  #originalConnID = '';
  /** When the outage began, or 0 while there is none. */
  #lastDisconnect = 0;
  #reconnectRetryTime = FIRST_RETRY_DELAY;
  #retryTimer?: ReturnType<typeof setTimeout>;
  #closed = false;

  constructor(serverUrl: string, wsPath: string, authToken = '') {
    super();
    this.#serverUrl = serverUrl;
    this.#wsPath = wsPath;
    this.#authToken = authToken;
  }

  /** Resolves once the socket is created, not when it opens. Does nothing if the server has no database. */
  async initialize() {
    const database = DatabaseManagerSingleton.serverDatabases[this.#serverUrl]?.database;
    if (!database) return;
    const configured = await getConfigValue(database, 'WebsocketURL');
    if (this.#closed) return;
    const address = `${chooseAddress(configured, this.#serverUrl)}${this.#wsPath}`.replace(/^http/, 'ws');
    const place = `?connection_id=${encodeURIComponent(this.#connID)}&sequence_number=${this.#serverSeqNo}`;
    this.#ws = relaySocket(address + place, {
      ...BuildConfig.CustomRequestHeaders,
      authorization: `Bearer ${this.#authToken}`,
    });
    this.#listen(this.#ws);
  }

  state(): number {
    return this.#closed || !this.#ws || this.#ws.protocol === REFUSED ? ReadyState.CLOSED : this.#ws.readyState;
  }

  isOpen = () => this.state() === ReadyState.OPEN;

  /** Drops the message if the socket isn't open. */
  send(name: string, { data, binary = false }: { data?: object; binary?: boolean } = {}) {
    const message = { action: `${EVENT_PREFIX}_${name}`, seq: this.#seqNo++, ...(data && { data }) };
    if (this.isOpen()) this.#ws?.send(binary ? encode(message) : JSON.stringify(message));
  }

  /** Closes the socket and doesn't reconnect. The "close" event is still emitted. */
  close() {
    this.#closed = true;
    clearTimeout(this.#retryTimer);
    this.#ws?.close();
    this.#ws = undefined;
  }

  #listen(ws: WebSocket) {
    // Before the server's first "hello" there is no session to resume, even if earlier sockets have failed.
    const isReconnect = this.#originalConnID !== '';
    ws.onopen = () => {
      if (isReconnect && ws.protocol !== REFUSED) this.#opened(true);
    };
    ws.onerror = (event) => this.emit('error', event);
    ws.onmessage = ({ data }) => {
      if (data && !this.#closed) this.#receive(data);
    };
    ws.onclose = (event) => {
      this.emit('close', event);
      if (!this.#closed) this.#reconnect();
    };
  }

  #opened(isReconnect: boolean) {
    this.#lastDisconnect = 0;
    this.#reconnectRetryTime = FIRST_RETRY_DELAY;
    this.emit('open', this.#originalConnID, this.#connID, isReconnect);
  }

  #receive(text: unknown) {
    const message = safeParseJSON(text);
    if (!isRecord(message)) return logError('calls: ws msg parse error');
    const { seq, event, data } = message;
    if (typeof seq === 'number') this.#serverSeqNo = seq + 1;
    if (!event || !data) return;
    if (event === 'hello') this.#takeHello(ensureString(fieldsOf(data).connection_id));
    else this.#handOn(event, fieldsOf(data));
  }

  #takeHello(connID: string) {
    if (!connID || connID === this.#connID) return;
    logDebug('calls: ws new conn id from server');
    this.#connID = connID;
    this.#serverSeqNo = 0;
    if (this.#originalConnID) return;
    logDebug('calls: ws setting original conn id');
    this.#originalConnID = connID;
    this.#opened(false);
  }

  /** Emits the plugin's messages for this connection. The socket also receives those for other devices. */
  #handOn(event: unknown, data: Fields) {
    if (!this.#connID) return logDebug('calls: ws message received while waiting for hello');
    if (data.connID !== this.#connID && data.connID !== this.#originalConnID) return;
    if (event === `${EVENT_PREFIX}_join`) this.emit('join');
    if (event === `${EVENT_PREFIX}_error`) this.emit('error', data);
    if (event === `${EVENT_PREFIX}_signal`) this.emit('message', data);
  }

  #reconnect() {
    this.#lastDisconnect ||= Date.now();
    if (Date.now() - this.#lastDisconnect >= wsReconnectionTimeout) {
      this.#closed = true;
      this.emit('error', wsReconnectionTimeoutErr);
      return;
    }
    this.#retryTimer = setTimeout(() => {
      logDebug(`calls: attempting ws reconnection to ${this.#serverUrl}${this.#wsPath}`);
      this.initialize().catch((error) => {
        this.emit('error', error);
        if (!this.#closed) this.#reconnect();
      });
    }, this.#reconnectRetryTime);
    this.#reconnectRetryTime += RETRY_DELAY_STEP;
  }
}
