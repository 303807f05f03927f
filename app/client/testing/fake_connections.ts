// Connections that tests open, feed and end by hand:
//
//   vi.mock('@platform/websocket/websocket_connection', async () => (await import('@/client/testing/fake_connections')).platform);

const ReadyState = { CONNECTING: 0, OPEN: 1, CLOSING: 2, CLOSED: 3 };

type Handler = (event: object) => void;

class FakeConnection {
  readyState = ReadyState.CLOSED;
  /**
   * What the client sent, parsed back from JSON, oldest first.
   */
  readonly sent: { action: string; seq: number; data?: unknown }[] = [];
  /**
   * Holds one handler for each kind of event; setting a second one replaces the first.
   */
  #handlers: Record<string, Handler> = {};

  constructor(
    readonly url: string,
    readonly headers: Record<string, string>,
  ) {}

  onOpen = (handler: Handler) => this.#on('open', handler);
  onClose = (handler: Handler) => this.#on('close', handler);
  onError = (handler: Handler) => this.#on('error', handler);
  onMessage = (handler: Handler) => this.#on('message', handler);

  /**
   * Only begins the attempt. No handler runs until the test calls `accept` or `end`.
   */
  open() {
    this.readyState = ReadyState.CONNECTING;
  }

  /** As in a browser, `onClose` isn't called at once: the test calls it. */
  close() {
    // A connection that has already ended stays CLOSED instead of going back to CLOSING.
    if (this.readyState !== ReadyState.CLOSED) this.readyState = ReadyState.CLOSING;
  }

  send(text: string) {
    this.sent.push(JSON.parse(text));
  }

  // What the server does.

  accept() {
    // Must come before the handler: `ServerWebSocket` sends its token from there, and
    // `sendMessage` drops whatever is sent while the state isn't OPEN.
    this.readyState = ReadyState.OPEN;
    this.#handlers.open?.({});
  }

  /**
   * By default 1006, the code for a connection that broke off without a closing handshake.
   */
  end(code = 1006) {
    this.readyState = ReadyState.CLOSED;
    this.#handlers.close?.({ message: { code, reason: '' } });
  }

  hello(connection_id: string, seq = 0) {
    this.tell('hello', seq, { connection_id });
  }

  tell(event: string, seq: number, data: object | null = {}) {
    this.#handlers.message?.({ message: { event, seq, data, broadcast: {} } });
  }

  /**
   * The non-zero `seq_reply` makes the client take this for a reply and not for an event.
   */
  pong() {
    this.#handlers.message?.({ message: { status: 'OK', seq_reply: 1, data: { text: 'pong' } } });
  }

  #on(event: string, handler: Handler) {
    this.#handlers[event] = handler;
  }
}

/** All connections that the app has asked for, oldest first. */
export const connections: FakeConnection[] = [];

export function lastConnection(): FakeConnection {
  const last = connections.at(-1);
  if (!last) throw new Error('Nobody has connected');
  return last;
}

export const platform = {
  ReadyState,
  // Makes a new connection even for a known URL, so the length of `connections` counts the
  // attempts.
  async getOrCreateWebSocketClient(url: string, { headers = {} }: { headers?: Record<string, string> }) {
    const client = new FakeConnection(url, headers);
    connections.push(client);
    return { client };
  },
};
