/*
 * Drives `WebSocketClient` through greetings, outages and its end, with fake sockets and a fake
 * clock. Every socket the client asks for lands in `sockets`, and `socket()` returns the newest,
 * which the test uses to play the server. What the client emits is collected in `news`, except for
 * `close` events, which aren't recorded.
 */
import { decode } from '@msgpack/msgpack';
import { REFUSED, relaySocket } from '@platform/websocket/relay_socket';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { openTestOperator } from '@/database/testing/test_database';
import { WebSocketClient, wsReconnectionTimeoutErr } from './websocket_client';

// Vitest moves this call above the imports. That works because `FakeSocket` is looked up only when
// `relaySocket` is called, after the class exists.
vi.mock('@platform/websocket/relay_socket', () => ({
  REFUSED: 'relay-refused',
  relaySocket: vi.fn((address: string) => new FakeSocket(address)),
}));
vi.mock('@/database/queries/config');
vi.mock('@/utils/log');

const serverUrl = 'https://chat.example';
const PREFIX = 'custom_com.vorlinde.calls_';
let sockets: FakeSocket[];
let news: unknown[];
let client: WebSocketClient;

class FakeSocket {
  readyState = 0;
  protocol = '';
  readonly sent: (string | Uint8Array)[] = [];
  onopen?: () => void;
  onclose?: (event: object) => void;
  onmessage?: (event: { data: string }) => void;

  constructor(readonly address: string) {
    sockets.push(this);
  }

  send = (frame: string | Uint8Array) => this.sent.push(frame);
  /**
   * Without `seq`, `JSON.stringify` leaves the field out, and the client's count of server
   * messages stays as it is.
   */
  tell = (event: string, data: object, seq?: number) =>
    this.onmessage?.({ data: JSON.stringify({ event, data, seq }) });

  accept(protocol = 'relay') {
    // The protocol must be set before `onopen` runs, since the client's handler reads it to detect
    // a refused socket.
    Object.assign(this, { protocol, readyState: 1 });
    this.onopen?.();
  }

  greet(connection_id: string) {
    this.accept();
    this.tell('hello', { connection_id }, 0);
  }

  close() {
    this.readyState = 3;
    this.onclose?.({});
  }
}

function socket() {
  const last = sockets.at(-1);
  if (!last) throw new Error('No socket was made');
  return last;
}

/** Closes the socket and returns how many milliseconds the client waited before it opened the next one. */
async function drop() {
  const before = Date.now();
  socket().close();
  // Also lets the awaits inside `initialize` finish, so the next socket exists when this returns.
  await vi.advanceTimersToNextTimerAsync();
  return Date.now() - before;
}

beforeEach(async () => {
  // Without a database for this server, `initialize` would return before making a socket.
  DatabaseManagerSingleton.serverDatabases[serverUrl] = await openTestOperator();
  vi.useFakeTimers({ toFake: ['Date', 'clearTimeout', 'setTimeout'] });
  [sockets, news] = [[], []];
  client = new WebSocketClient(serverUrl, '/api/v4/websocket', 'secret');
  for (const name of ['open', 'join', 'message', 'error'] as const) {
    client.on(name, (...values: unknown[]) => news.push([name, ...values]));
  }
  await client.initialize();
});

afterEach(() => {
  // Comes before the real timers return, so that a pending retry is cleared by the same fake clock
  // that set it.
  client.close();
  vi.useRealTimers();
  DatabaseManagerSingleton.serverDatabases = {};
});

test('messages are numbered, also those that are dropped, and go as text or as bytes', () => {
  expect(relaySocket).toHaveBeenLastCalledWith('wss://chat.example/api/v4/websocket?connection_id=&sequence_number=0', {
    authorization: 'Bearer secret',
  });
  // The socket isn't open yet, so this message is lost but still uses up number 1. The next two
  // are therefore 2 and 3.
  client.send('unmute');
  socket().greet('one');
  client.send('mute');
  client.send('sdp', { data: { data: Uint8Array.of(7) }, binary: true });
  expect(socket().sent.map((frame) => (typeof frame === 'string' ? frame : decode(frame)))).toEqual([
    `{"action":"${PREFIX}mute","seq":2}`,
    { action: `${PREFIX}sdp`, seq: 3, data: { data: Uint8Array.of(7) } },
  ]);
});

test('the next socket resumes the session, and only events for that are handed on', async () => {
  // Before the hello the client's own id is empty too, so this event would match if the client
  // didn't drop everything that comes so early.
  socket().tell(`${PREFIX}join`, { connID: '' });
  socket().greet('a&b');
  // Meant for another connection, so it isn't handed on, but its number counts: the next address
  // asks for 4 + 1 = 5.
  socket().tell(`${PREFIX}join`, { connID: 'other' }, 4);
  socket().onmessage?.({ data: '{"seq_reply":1}' });
  socket().onmessage?.({ data: 'not JSON' });
  await drop();
  expect(socket().address).toMatch(/\?connection_id=a%26b&sequence_number=5$/);
  socket().greet('two');
  // The plugin may still use the first id after the server has given a new one, so both must be
  // let through.
  socket().tell(`${PREFIX}signal`, { connID: 'a&b' });
  socket().tell(`${PREFIX}join`, { connID: 'two' });
  await drop();
  socket().accept();
  expect(news).toEqual([
    ['open', 'a&b', 'a&b', false],
    ['open', 'a&b', 'a&b', true],
    ['message', { connID: 'a&b' }],
    ['join'],
    ['open', 'a&b', 'two', true],
  ]);
});

test('after a socket that dropped before its hello, the next one is a first one', async () => {
  socket().accept();
  await drop();
  socket().greet('one');
  // A repeated hello with the same id must not emit a second `open`.
  socket().tell('hello', { connection_id: 'one' });
  expect(news).toEqual([['open', 'one', 'one', false]]);
});

test('it waits longer each time and gives up after 30 s; a socket that the host refuses ends no outage', async () => {
  socket().greet('one');
  expect([await drop(), await drop()]).toEqual([1000, 1500]);
  // An accepted socket ends the outage, so the waits begin again at 1000 ms.
  socket().accept();
  news = [];
  const waits = [];
  // The tenth drop comes 27 s after the outage began, which still allows a retry of 5.5 s. The
  // next close comes at 32.5 s, past the limit of 30 s, and ends the client.
  for (let tries = 0; tries < 10; tries++) {
    waits.push(await drop());
    socket().accept(REFUSED);
    expect(client.isOpen()).toBe(false);
  }
  expect(waits).toEqual([1000, 1500, 2000, 2500, 3000, 3500, 4000, 4500, 5000, 5500]);
  expect(news).toEqual([]);
  socket().close();
  expect(news).toEqual([['error', wsReconnectionTimeoutErr]]);
  expect(vi.getTimerCount()).toBe(0);
});

test('no socket follows the end, not even one that was about to be made', async () => {
  // `initialize` is now waiting for the configured address. It must notice the `close` afterwards,
  // so the only socket is the one from `beforeEach`.
  const making = client.initialize();
  client.close();
  await making;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sockets).toHaveLength(1);
});
