/*
 * Signs in over HTTP, then sends requests with the token it got and records the events that arrive
 * over a websocket. Tests call `signIn` first and `connect` when they need live events. The
 * recorded events are also the client's memory: a second `connect` reads from them where the
 * earlier connection stopped.
 */
import { WebSocket } from 'ws';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost } from '@/types/post';
import type { WebsocketEventMessage } from '@/types/websocket';

/** For tests: a client that uses only fetch and a websocket, and none of the app's code. */
export class PlainClient {
  /**
   * Kept in order of arrival. `connect` takes the last greeting and the last `seq` from here, so
   * removing or reordering entries changes where it resumes.
   */
  readonly events: WebsocketEventMessage[] = [];
  readonly id: string;
  /**
   * Called after the message was added to `events`, so a handler finds it there.
   */
  onEvent?: (message: WebsocketEventMessage) => void;
  readonly #url: string;
  readonly #token: string;
  #socket?: WebSocket;

  static async signIn(url: string, name: string, password = 'secret') {
    const body = JSON.stringify({ login_id: name, password });
    const answer = await fetch(`${url}/api/v4/users/login`, { method: 'POST', body });
    const { id }: { id: string } = await answer.json();
    return new PlainClient(url, answer.headers.get('token') ?? '', id);
  }

  private constructor(url: string, token: string, id: string) {
    this.#url = url;
    this.#token = token;
    this.id = id;
  }

  fetch(
    method: string,
    path: string,
    { body, headers = {} }: { body?: unknown; headers?: Record<string, string> } = {},
  ) {
    // A form goes through untouched because fetch must write its multipart boundary itself. Other
    // bodies become JSON, and undefined sends none.
    const content = body === undefined || body instanceof FormData ? body : JSON.stringify(body);
    const authorization = `BEARER ${this.#token}`;
    // Plug-in paths start at the server's root, others below the API: '/posts' becomes
    // '/api/v4/posts'.
    const base = path.startsWith('/plugins/com.') ? this.#url : `${this.#url}/api/v4`;
    // The bare name is the global fetch, not this method. Headers given by the caller come last
    // and can replace the authorization.
    return fetch(base + path, { method, headers: { authorization, ...headers }, body: content });
  }

  /**
   * Throws on any status outside 200 to 299. A test that expects a refusal should use `fetch` and
   * look at the status.
   */
  async ask<Body>(method: string, path: string, body?: unknown): Promise<Body> {
    const answer = await this.fetch(method, path, { body });
    if (!answer.ok) throw new Error(`${method} ${path}: ${answer.status} ${await answer.text()}`);
    return answer.json();
  }

  async channel(name: string) {
    const channels = await this.ask<ApiChannel[]>('GET', '/users/me/channels');
    const channel = channels.find((one) => one.name === name);
    if (!channel) throw new Error(`No channel ${name}`);
    return channel;
  }

  post = (channel_id: string, message: string, more: Partial<ApiPost> = {}) =>
    this.ask<ApiPost>('POST', '/posts', { channel_id, message, ...more });

  /** Opens a websocket. If there was one before, it continues where that was lost. */
  async connect() {
    // The sequence number asked for is the next one due: after an event with `seq` 7 it is 8, and
    // with no events it is -1 + 1 = 0.
    const hello = this.events.findLast(({ event }) => event === WebsocketEvents.HELLO);
    const place = new URLSearchParams({
      connection_id: String(hello?.data.connection_id ?? ''),
      sequence_number: String((this.events.at(-1)?.seq ?? -1) + 1),
    });
    // Replaces the first 'http' only, so 'https' turns into 'wss'.
    const socket = new WebSocket(`${this.#url.replace('http', 'ws')}/api/v4/websocket?${place}`);
    this.#socket = socket;
    socket.on('message', (text) => {
      const message = JSON.parse(text.toString());
      if (!message.event) return;
      this.events.push(message);
      this.onEvent?.(message);
    });
    socket.on('open', () => {
      const data = { token: this.#token };
      socket.send(JSON.stringify({ action: 'authentication_challenge', seq: 1, data }));
    });
    // Listeners run in the order they were added, so if this first message is an event, it is
    // already in `events` when `connect` resolves.
    await new Promise((resolve) => socket.once('message', resolve));
  }

  /** Sends a text or bytes over the websocket. */
  send(frame: string | Uint8Array) {
    this.#socket?.send(frame);
  }

  /** Resolves when the websocket is closed. */
  get closed() {
    // Read this while the socket is still open. The close event fires once, so a promise made
    // afterwards, or before `connect`, never resolves.
    return new Promise((resolve) => this.#socket?.once('close', resolve));
  }

  async disconnect() {
    // Reading the getter first puts its listener in place before the socket is cut.
    const { closed } = this;
    this.#socket?.terminate();
    await closed;
  }

  /** The names of the events, without the greetings and one's own status. */
  get heard() {
    const aside: string[] = [WebsocketEvents.HELLO, WebsocketEvents.STATUS_CHANGED];
    return this.events.map(({ event }) => event).filter((event) => !aside.includes(event));
  }
}
