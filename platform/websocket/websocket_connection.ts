import { parseJson } from '@platform/http/client_response';
import { NOT_CONNECTED, REFUSED, relaySocket } from './relay_socket';

export const ReadyState = { CONNECTING: 0, OPEN: 1, CLOSING: 2, CLOSED: 3 } as const;

const CONNECTION_TIMEOUT = 30_000;
const FAREWELL_TIMEOUT = 1000;

const NORMAL = 1000;
const LOST = 1006;
const TLS_FAILED = 1015;

interface WebSocketOptions {
  headers?: Record<string, string>;
  /** Milliseconds within which the connection has to open. */
  timeoutInterval?: number;
}

interface Handlers {
  open?: () => void;
  close?: (event: { message: { code: number; reason: string } }) => void;
  error?: (event: { url: string }) => void;
  message?: (event: { message: unknown }) => void;
}

/** Gives a new client each time, so that what an old one still reports can't be taken for news of the new one. */
export async function getOrCreateWebSocketClient(url: string, options: WebSocketOptions = {}) {
  return { client: new WebSocketConnection(url, options) };
}

/** A connection with JSON messages. Each event has one handler, the one set last. */
export class WebSocketConnection {
  readonly #url: string;
  readonly #options: WebSocketOptions;
  readonly #handlers: Handlers = {};
  /** Set from `open` until the close event. */
  #socket?: WebSocket;

  constructor(url: string, options: WebSocketOptions) {
    this.#url = url;
    this.#options = options;
  }

  get readyState(): number {
    return this.#socket?.readyState ?? ReadyState.CLOSED;
  }

  /**
   * Opens the connection, unless it is open already. Exactly one close event follows, even if the connection never
   * opens.
   */
  open() {
    if (this.#socket) return;
    const { headers, timeoutInterval = CONNECTION_TIMEOUT } = this.#options;
    const socket = relaySocket(this.#url, headers);
    this.#socket = socket;
    const timer = setTimeout(() => {
      socket.close();
      this.#end(socket, LOST, 'The server does not answer');
    }, timeoutInterval);
    socket.addEventListener('open', () => {
      if (socket.protocol === REFUSED) return;
      clearTimeout(timer);
      if (this.#socket === socket) this.#handlers.open?.();
    });
    socket.addEventListener('message', ({ data }) => {
      // A message that isn't JSON is dropped. Whoever counts the messages notices the gap.
      const message = parseJson(data);
      if (message !== undefined) this.#handlers.message?.({ message });
    });
    socket.addEventListener('close', ({ code, reason }) => {
      clearTimeout(timer);
      this.#end(socket, code === NOT_CONNECTED ? codeFor(reason) : code, reason);
    });
  }

  close() {
    const socket = this.#socket;
    if (!socket) return;
    socket.close(NORMAL);
    // Without a network the browser would wait for the server's closing frame for minutes.
    setTimeout(() => this.#end(socket, LOST, 'The server does not answer'), FAREWELL_TIMEOUT);
  }

  /** Closes the connection. The close event still comes. */
  invalidate() {
    this.close();
  }

  send(text: string) {
    if (this.readyState === ReadyState.OPEN) this.#socket?.send(text);
  }

  onOpen(handler: Handlers['open']) {
    this.#handlers.open = handler;
  }

  /** Code 1015: the server's certificate or encryption isn't right. */
  onClose(handler: Handlers['close']) {
    this.#handlers.close = handler;
  }

  onError(handler: Handlers['error']) {
    this.#handlers.error = handler;
  }

  onMessage(handler: Handlers['message']) {
    this.#handlers.message = handler;
  }

  #end(socket: WebSocket, code: number, reason: string) {
    if (this.#socket !== socket) return;
    this.#socket = undefined;
    if (code === LOST || code === TLS_FAILED) this.#handlers.error?.({ url: this.#url });
    this.#handlers.close?.({ message: { code, reason } });
  }
}

const codeFor = (reason: string) => (reason.startsWith('tls:') ? TLS_FAILED : LOST);
