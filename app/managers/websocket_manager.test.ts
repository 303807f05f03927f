import type { NetworkState } from '@platform/device/network_state';
import { AppState } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { connections, lastConnection } from '@/client/testing/fake_connections';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { openTestOperator } from '@/database/testing/test_database';
import { WebsocketManagerSingleton as manager } from './websocket_manager';

const network = vi.hoisted(() => ({ tell: (_state: NetworkState) => {} }));

vi.mock(
  '@platform/websocket/websocket_connection',
  async () => (await import('@/client/testing/fake_connections')).platform,
);
vi.mock('@platform/device/network_state', () => ({
  getNetworkState: () => ({ reachable: true, type: 'wifi' }),
  addNetworkListener(listener: typeof network.tell) {
    network.tell = listener;
    return { remove() {} };
  },
}));
vi.mock('@/utils/log');

const second = 1000;
const active = 'https://active.example';
const other = 'https://other.example';
const third = 'https://third.example';

const work = {
  handleWebSocketEvent: vi.fn(),
  handleFirstConnect: vi.fn(),
  handleReconnect: vi.fn(),
  fetchStatusByIds: vi.fn(),
  removeEndedStatuses: vi.fn(),
  refreshWebsocketAddress: vi.fn(),
  isSessionOver: vi.fn(),
  setCurrentUserStatus: vi.fn(),
  getCallServer: vi.fn(),
};
let changeAppState = (_state: 'active' | 'background') => {};

beforeEach(async () => {
  for (const action of Object.values(work)) action.mockReset().mockResolvedValue(undefined);
  work.getCallServer.mockReturnValue(undefined);
  work.fetchStatusByIds.mockResolvedValue({});
  for (const url of [active, other, third]) await addServer(url);
  vi.spyOn(DatabaseManagerSingleton, 'getActiveServerUrl').mockResolvedValue(active);
  vi.spyOn(AppState, 'addEventListener').mockImplementation((_name, listener) => {
    changeAppState = listener as typeof changeAppState;
    return { remove() {} };
  });
  vi.useFakeTimers({ toFake: ['Date', 'clearInterval', 'clearTimeout', 'setInterval', 'setTimeout'] });
  manager.setUp(work);
  await manager.init([active, other, third].map((serverUrl) => ({ serverUrl, token: 'secret' })));
});

afterEach(() => {
  manager.reset();
  vi.useRealTimers();
  vi.restoreAllMocks();
  DatabaseManagerSingleton.serverDatabases = {};
  connections.length = 0;
});

async function addServer(url: string) {
  const server = await openTestOperator();
  DatabaseManagerSingleton.serverDatabases[url] = server;
  const configs = [{ id: 'Version', value: '10.5.0' }];
  await server.operator.handleConfigs({ configs, prepareRecordsOnly: false });
}

/** Moves the clock on, and lets the databases finish what that has started. */
async function pass(milliseconds: number) {
  await vi.advanceTimersByTimeAsync(milliseconds);
  for (let turns = 0; turns < 5; turns++) await new Promise((resolve) => setImmediate(resolve));
}

function accept(connectionId: string) {
  lastConnection().accept();
  lastConnection().hello(connectionId);
}

/** Connects to the active server. */
async function connect() {
  const opened = manager.initializeClient(active, 'Cold Start');
  await pass(0);
  accept('a');
  await opened;
}

const stateOf = (url: string) => manager.getConnectedSubject(url).value;

test('the first load begins once the connection stands, and happens once for all who wait for it', async () => {
  const opened = Promise.all([manager.initializeClient(active, 'Login'), manager.initializeClient(active)]);
  await pass(0);
  expect(work.handleFirstConnect).not.toHaveBeenCalled();
  accept('a');
  await opened;
  expect(connections).toHaveLength(1);
  expect(work.handleFirstConnect).toHaveBeenCalledExactlyOnceWith(active, 'Login');
  expect(work.handleReconnect).not.toHaveBeenCalled();
  expect(stateOf(active)).toBe('connected');
});

test('a connection that comes after the first load has begun makes it run again', async () => {
  let finish = () => {};
  work.handleFirstConnect.mockReturnValue(new Promise<void>((resolve) => (finish = resolve)));
  const opened = manager.initializeClient(active);
  await pass(2 * second);
  expect(work.handleFirstConnect).toHaveBeenCalledOnce();
  accept('a');
  expect(work.handleReconnect).not.toHaveBeenCalled();
  finish();
  await opened;
  expect(work.handleReconnect).toHaveBeenCalledOnce();
});

test('with the server down at start, the load is tried again until it succeeds, ever more seldom', async () => {
  work.handleFirstConnect.mockResolvedValue(new Error('down'));
  work.handleReconnect.mockResolvedValue(new Error('still down'));
  const opened = manager.initializeClient(active);
  await pass(0);
  lastConnection().end();
  await opened;

  for (const delay of [3, 6, 9]) {
    const count = connections.length;
    await pass(delay * second - 1);
    expect(connections).toHaveLength(count);
    await pass(1);
    expect(lastConnection().url).toContain('connection_id=&');
    if (delay === 9) work.handleReconnect.mockResolvedValue(undefined);
    accept(`after ${delay}`);
    await pass(0);
  }
  expect(work.handleReconnect).toHaveBeenCalledTimes(3);
  expect(stateOf(active)).toBe('connected');
  await pass(60 * second);
  expect(connections).toHaveLength(4);
});

test('a resumed connection needs no load, but tells again who is there', async () => {
  await connect();
  lastConnection().end();
  expect(work.setCurrentUserStatus).toHaveBeenCalledWith(active, 'offline');
  expect(stateOf(active)).not.toBe('connected');
  await pass(3 * second);
  work.fetchStatusByIds.mockClear();
  lastConnection().accept();
  lastConnection().hello('a', 1);
  await pass(31 * second);
  lastConnection().pong();
  await pass(30 * second);
  expect(work.fetchStatusByIds).toHaveBeenCalledTimes(2);
  expect(work.removeEndedStatuses).toHaveBeenLastCalledWith(active);
  expect(work.handleReconnect).not.toHaveBeenCalled();
  expect(stateOf(active)).toBe('connected');

  lastConnection().end();
  await pass(3 * second);
  work.fetchStatusByIds.mockClear();
  accept('b'); // the server couldn't resume it
  await pass(0);
  expect(work.fetchStatusByIds).toHaveBeenCalledOnce();
  expect(work.handleReconnect).toHaveBeenCalledOnce();
});

test('a server that can’t say who is there is asked once more, but not at once', async () => {
  work.fetchStatusByIds.mockResolvedValue({ error: new Error('busy') });
  await connect();
  await pass(second);
  expect(work.fetchStatusByIds).toHaveBeenCalledOnce();
  await pass(20 * second);
  expect(work.fetchStatusByIds).toHaveBeenCalledTimes(2);
});

test('a lost line is told at once, or after a second without an answer; the end of a session isn’t taken for one', async () => {
  const told: string[] = [];
  manager.observeWebsocketState(active).subscribe((state) => told.push(state));
  const cut = async (isSessionOver: Promise<boolean>) => {
    work.isSessionOver.mockReturnValueOnce(isSessionOver);
    lastConnection().end();
    await pass(0);
  };
  await connect();
  await cut(Promise.resolve(false));
  expect(told.splice(0)).toEqual(['not_connected', 'connected', 'not_connected']);

  await pass(3 * second);
  accept('b');
  await cut(new Promise(() => {}));
  await pass(second - 1);
  expect(told.splice(0)).toEqual(['connected']);
  await pass(1);
  expect(told.splice(0)).toEqual(['not_connected']);

  await pass(2 * second);
  accept('c');
  await cut(Promise.resolve(true));
  await pass(second);
  manager.invalidateClient(active);
  expect(told).toEqual(['connected']);
  manager.createClient(active, 'new secret');
  expect(stateOf(active)).toBe('not_connected');
});

test('after a request has run out, a newer connection is told once more, and one that is mute is replaced', async () => {
  await connect();
  const told: string[] = [];
  manager.getConnectedSubject(active).subscribe((state) => told.push(state));
  await pass(6 * second);
  manager.doubt(active, Date.now()); // began on this connection
  lastConnection().pong();
  await pass(2 * second);
  expect(told).toEqual(['connected']);

  for (const age of [30, 29]) manager.doubt(active, Date.now() - age * second);
  await pass(second);
  expect(told).toEqual(['connected', 'connected']);
  await pass(2 * second);
  manager.doubt(active, Date.now()); // doesn't put off the check
  await pass(2 * second);
  await pass(1);
  expect([told.at(-1), connections.length]).toEqual(['not_connected', 2]);
});

test('a resync comes after a pause that grows, once for all who ask, and waits for a connection', async () => {
  await connect();
  const resyncsAfter = async (time: number) => {
    manager.resync(active);
    manager.resync(active);
    await pass(time);
    return work.handleReconnect.mock.calls.length;
  };
  expect([await resyncsAfter(second), await resyncsAfter(second), await resyncsAfter(second)]).toEqual([1, 1, 2]);

  manager.closeAll();
  expect(await resyncsAfter(4 * second)).toBe(2);
  void manager.initializeClient(active);
  await pass(0);
  lastConnection().accept();
  lastConnection().hello('a', 1);
  expect([await resyncsAfter(0), await resyncsAfter(second)]).toEqual([2, 3]);
});

test.each([0, 2])(
  'a load that a new connection begins takes the place of a resync, also %i s after that',
  async (wait) => {
    await connect();
    manager.resync(active);
    manager.closeAll();
    await pass(wait * second);
    void manager.initializeClient(active);
    await pass(0);
    accept('b');
    await pass(10 * second);
    expect(work.handleReconnect).toHaveBeenCalledOnce();
  },
);

test('the server on screen connects first, the others one after the other', async () => {
  await manager.openAll('Cold Start');
  await pass(0);
  expect([active, other, third].map(stateOf)).toEqual(['not_connected', 'connecting', 'connecting']);
  const opened = () => connections.map(({ url }) => new URL(url).host.split('.')[0]);
  expect(opened()).toEqual(['active']);
  await pass(5 * second);
  accept('b');
  expect(opened()).toEqual(['active', 'other']);
  await pass(5 * second);
  expect(opened()).toEqual(['active', 'other', 'third']);

  await manager.openAll('Notification');
  expect(stateOf(other)).toBe('connected');
});

test('connections end with the network, and some time after the app has left the screen', async () => {
  await connect();
  changeAppState('background');
  await pass(14 * second);
  changeAppState('active');
  await pass(second);
  lastConnection().pong();
  await pass(second);
  expect([manager.isConnected(active), connections.length]).toEqual([true, 1]);

  changeAppState('background');
  await pass(15 * second);
  expect(manager.isConnected(active)).toBe(false);
  network.tell({ reachable: false, type: 'none' });
  changeAppState('active');
  await pass(60 * second);
  expect(connections).toHaveLength(1);

  network.tell({ reachable: true, type: 'wifi' });
  await pass(0);
  expect(lastConnection().url).toContain('active.example/api/v4/websocket?connection_id=a&sequence_number=1');
  lastConnection().accept();
  network.tell({ reachable: true, type: 'cellular' });
  await pass(0);
  expect(connections).toHaveLength(3);
});

test('in the background the connection of a call’s server stays, also through a tunnel, until the call is over', async () => {
  await connect();
  work.getCallServer.mockReturnValue(active);
  changeAppState('background');
  await pass(45 * second);
  expect(manager.isConnected(active)).toBe(true);

  network.tell({ reachable: false, type: 'none' });
  network.tell({ reachable: true, type: 'cellular' });
  await pass(0);
  lastConnection().accept();
  expect([manager.isConnected(active), connections.length]).toEqual([true, 2]);

  work.getCallServer.mockReturnValue(undefined);
  await pass(15 * second);
  expect(manager.isConnected(active)).toBe(false);
});

test('a session that ends is forgotten, with all that waits', async () => {
  await connect();
  await manager.openAll('Cold Start');
  work.setCurrentUserStatus.mockClear();
  for (const url of [active, other, third]) manager.invalidateClient(url);
  await pass(60 * second);
  expect(connections).toHaveLength(1);
  expect([active, other, third].map(stateOf)).toEqual(['not_connected', 'not_connected', 'not_connected']);
  expect(work.setCurrentUserStatus).not.toHaveBeenCalled();
});
