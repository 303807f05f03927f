/*
 * Runs `ServerWebSocket` against fake connections and a test database. A test stores the server's
 * configuration, calls `initialize`, then plays the server through `lastConnection()`. Each
 * handler that the client calls leaves a line in `news`, and `takeNews` reads and empties that
 * list, so an expectation covers what happened since the last reading. Retries and pings hang on
 * faked timers and happen only when `pass` moves the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { connections, lastConnection } from '@/client/testing/fake_connections';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { openTestOperator } from '@/database/testing/test_database';
import { ServerWebSocket } from './server_websocket';

vi.mock('@/constants/build_config', () => ({ BuildConfig: { CustomRequestHeaders: { 'X-Gate': 'open' } } }));
// Vitest lifts `vi.mock` above the imports, so the factory has to import the fakes itself.
vi.mock(
  '@platform/websocket/websocket_connection',
  async () => (await import('@/client/testing/fake_connections')).platform,
);
vi.mock('@/utils/log');

const serverUrl = 'https://chat.example';
const second = 1000;
/** The handlers that the client has called. */
const news: string[] = [];

let client: ServerWebSocket;

beforeEach(async () => {
  // The client reads its configuration from here; without a database for this URL it makes no
  // connection.
  DatabaseManagerSingleton.serverDatabases[serverUrl] = await openTestOperator();
  client = new ServerWebSocket(serverUrl, 'secret', {
    event: ({ event, seq }) => news.push(`${event} ${seq}`),
    firstConnect: () => news.push('first connect'),
    reconnect: () => news.push('reconnect'),
    reliableReconnect: () => news.push('resumed perhaps'),
    close: (count) => news.push(`closed ${count}`),
  });
  // `setImmediate` stays real, since `pass` needs it to let pending work finish.
  vi.useFakeTimers({ toFake: ['Date', 'clearTimeout', 'setTimeout'] });
});

afterEach(() => {
  // Comes before `news` is emptied, because closing a connection in use reports one more `closed
  // 1`.
  client.close();
  vi.useRealTimers();
  DatabaseManagerSingleton.serverDatabases = {};
  // Emptied in place, as the fakes push to this same array.
  connections.length = 0;
  news.length = 0;
});

async function configure(config: Record<string, string>) {
  const configs = Object.entries(config).map(([id, value]) => ({ id, value }));
  await DatabaseManagerSingleton.serverDatabases[serverUrl]?.operator.handleConfigs({
    configs,
    prepareRecordsOnly: false,
  });
}

/** Advances the timers, then lets the database answer. */
async function pass(milliseconds: number) {
  await vi.advanceTimersByTimeAsync(milliseconds);
  // A retry first awaits its configuration from the database, so the new connection appears some
  // turns after its timer has fired.
  for (let turns = 0; turns < 5; turns++) await new Promise((resolve) => setImmediate(resolve));
}

const takeNews = () => news.splice(0);

/** Opens the first connection to a server that can resume connections. */
async function connect() {
  await configure({ Version: '10.5.0' });
  await client.initialize(true);
  lastConnection().accept();
  // The hello has number 0, so the client then knows the id `a` and expects event 1.
  lastConnection().hello('a');
  expect(takeNews()).toEqual(['first connect', 'hello 0']);
  return lastConnection();
}

const RESUMABLE = '?connection_id=&sequence_number=0';

// Version 6.5.0 suffices even where the setting is `false`, and the setting `true` suffices
// without a version. The scheme changes from `http` to `ws`, and port and path of a configured
// address are kept.
test.each([
  [{ Version: '6.5.0', EnableReliableWebSockets: 'false' }, `wss://chat.example/api/v4/websocket${RESUMABLE}`],
  [{ Version: '6.4.9' }, 'wss://chat.example/api/v4/websocket'],
  [{ EnableReliableWebSockets: 'true' }, `wss://chat.example/api/v4/websocket${RESUMABLE}`],
  [{ WebsocketURL: 'http://ws.example:8065/sub' }, 'ws://ws.example:8065/sub/api/v4/websocket'],
])('with the configuration %j it connects to %s', async (config, url) => {
  await configure(config);
  await client.initialize();
  // The origin is taken before the scheme changes, so it keeps `http` and loses the path `/sub`.
  const origin = 'WebsocketURL' in config ? 'http://ws.example:8065' : serverUrl;
  expect(lastConnection()).toMatchObject({
    url,
    headers: { origin, 'X-Gate': 'open', Authorization: 'Bearer secret' },
  });
});

test('an address without a scheme gives way to the server’s own, and a hello needs no data', async () => {
  await configure({ WebsocketURL: 'ws.example', Version: '9.0.0' });
  await client.initialize();
  expect(lastConnection().url).toMatch(/^wss:\/\/chat.example\//);
  lastConnection().accept();
  // The client replaces null data with an empty object before it looks for the connection's id.
  lastConnection().tell('hello', 0, null);
  expect(takeNews()).toContain('hello 0');
});

test('a server that resumes is asked for what was missed; only what it has forgotten is news', async () => {
  const first = await connect();
  first.tell('posted', 1);
  first.end();
  await pass(3 * second);
  const resumed = lastConnection();
  // Event 1 was the last to arrive, so the client asks for 2 onwards.
  expect(resumed.url).toContain('?connection_id=a&sequence_number=2');
  resumed.accept();
  resumed.tell('posted', 2);
  // The id is still `a`, so nothing was forgotten and no `reconnect` follows.
  resumed.hello('a', 3);
  expect(takeNews()).toEqual(['posted 1', 'closed 1', 'resumed perhaps', 'posted 2', 'hello 3']);

  // After hello 3 the client expects 4. Number 5 shows a loss, so the client drops the event,
  // forgets the id and connects anew.
  resumed.tell('posted', 5);
  await pass(3 * second);
  expect(lastConnection().url).toContain('?connection_id=&sequence_number=4');
  lastConnection().accept();
  // An id other than the one held resets the expected number to 0 and calls `reconnect`.
  lastConnection().hello('b');
  expect(takeNews()).toEqual(['closed 1', 'resumed perhaps', 'reconnect', 'hello 0']);
});

test('a server that cannot resume leaves a gap behind each connection and each lost event', async () => {
  await configure({ Version: '5.0.0' });
  await client.initialize(true);
  lastConnection().accept();
  lastConnection().tell('posted', 0);
  // Event 1 is lost. Without resuming, the client reports the gap, still passes on event 2 and
  // keeps the connection.
  lastConnection().tell('posted', 2);
  lastConnection().end();
  await pass(3 * second);
  lastConnection().accept();
  const gap = ['reconnect', 'posted 2'];
  expect(takeNews()).toEqual(['first connect', 'posted 0', ...gap, 'closed 1', 'reconnect']);
});

test('it tries again by itself: at first often, then ever more seldom, and never where encryption fails', async () => {
  await client.initialize();
  const delays: number[] = [];
  for (let closes = 1; closes <= 101; closes++) {
    lastConnection().end();
    const count = connections.length;
    const closedAt = Date.now();
    while (connections.length === count) await pass(second);
    delays.push((Date.now() - closedAt) / second);
  }
  // Up to the seventh failure the delay is 3 seconds, then 3 times the count: 8 gives 24 and 9
  // gives 27. Failure 101 would give 303, which is capped at 300.
  expect(delays.slice(0, 9)).toEqual([3, 3, 3, 3, 3, 3, 3, 24, 27]);
  expect(delays.at(-1)).toBe(300);

  // Opening sets the count of failures back to 0, so the next close is number 1 again.
  lastConnection().accept();
  lastConnection().end();
  expect(takeNews().at(-1)).toBe('closed 1');
  await pass(3 * second);
  // 1015 stands for a failed TLS handshake. The client returns before it raises the count or sets
  // a retry, hence `closed 1` again and no timer left.
  lastConnection().end(1015);
  expect(takeNews()).toEqual(['closed 1']);
  expect(vi.getTimerCount()).toBe(0);
});

test('a connection without answers is replaced at once, and soon after the device slept', async () => {
  const first = await connect();
  await pass(30 * second);
  first.pong();
  await pass(30 * second);
  expect(first.sent.map(({ action, seq }) => [action, seq])).toEqual([
    ['authentication_challenge', 1],
    ['ping', 2],
    ['ping', 3],
  ]);
  first.pong();
  // This probe is answered, so its check after 5 seconds goes back to the usual interval and sends
  // another ping.
  client.probe();
  first.pong();
  await pass(6 * second);
  expect(client.isConnected()).toBe(true);
  // That regular ping is still unanswered, but it had 30 seconds. The probe therefore starts a new
  // check, due in 5.
  client.probe();
  await pass(5 * second);
  expect(client.isConnected()).toBe(false);
  // Even a retry without delay goes through a timer, so the clock has to move once more.
  await pass(1);
  expect(lastConnection().url).toContain('connection_id=a');
  lastConnection().accept();
  expect(takeNews()).toEqual(['closed 1', 'resumed perhaps']);
});

test('what an old connection still reports does not touch the new one', async () => {
  const first = await connect();
  client.close();
  await client.initialize();
  lastConnection().accept();
  // The handlers of `first` compare it with the connection in use and do nothing, so neither
  // `posted 1` nor a second close is reported.
  first.tell('posted', 1);
  first.end();
  expect(takeNews()).toEqual(['closed 1', 'resumed perhaps']);
  expect(client.isConnected()).toBe(true);
  client.close();
  await pass(60 * second);
  expect(connections).toHaveLength(2);
});

// The second case leaves a retry due after 3 seconds. The restart has to cancel it, or a second
// connection would exist before the 8 seconds are over.
test.each([
  ['in the middle of an attempt', async () => {}],
  ['between two attempts', async () => lastConnection().end()],
])('a restart %s brings a connection that begins anew', async (_moment, prepare) => {
  await configure({ Version: '10.5.0' });
  await client.initialize(true);
  await prepare();
  client.restart(9 * second);
  await pass(8 * second);
  expect(connections).toHaveLength(1);
  await pass(second);
  expect(connections).toHaveLength(2);
  lastConnection().accept();
  // The restart cleared the id, so even a hello from a server that names one counts as new and
  // brings `reconnect`.
  lastConnection().hello('a');
  expect(takeNews()).toContain('reconnect');

  client.close();
  // After `close` a restart sets no timer, so the count stays at 2.
  client.restart();
  await pass(60 * second);
  expect(connections).toHaveLength(2);
});
