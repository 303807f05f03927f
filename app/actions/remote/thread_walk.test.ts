import { BehaviorSubject } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { attempt } from '@/actions/attempt';
import { openTestApp } from '@/actions/testing/test_app';
import { ClientError } from '@/client/rest/client_error';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import type { LinkState } from '@/managers/server_link';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { failedThreads, fetchingThreads, threadKey } from '@/state/fetching_thread';
import { walkThread } from './thread_walk';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server } = openTestApp();
const second = 1000;
let connection: BehaviorSubject<LinkState>;

beforeEach(async () => {
  await NetworkManagerSingleton.createClient(server.url);
  vi.spyOn(DatabaseManagerSingleton, 'getActiveServerUrl').mockResolvedValue(server.url);
  connection = new BehaviorSubject<LinkState>('connected');
  vi.spyOn(WebsocketManagerSingleton, 'getConnectedSubject').mockReturnValue(connection);
  EphemeralStoreSingleton.setCurrentThreadId('root');
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const failure = (status_code: number, retry_after?: number) =>
  new ClientError(server.url, { message: 'No', url: '/', status_code, retry_after });
const walk = (...pages: (() => Promise<unknown>)[]) =>
  walkThread(server.url, 'root', ({ ask }) =>
    attempt('', server.url, async () => {
      for (const page of pages) await ask(page);
      return { posts: [] };
    }),
  );
const state = () => [fetchingThreads, failedThreads].map((store) => store.get(threadKey(server.url, 'root')));

test('an open thread’s page is asked for with growing pauses, and at once when the line is back', async () => {
  const page = vi.fn().mockRejectedValue(failure(500));
  const next = vi.fn().mockResolvedValue({});
  expect((await walk(page, next)).error).toMatchObject({ status_code: 500 }); // whoever waits is told at once
  expect(state()).toEqual([false, true]);
  for (const [passed, times] of [
    [1.9, 1],
    [0.2, 2],
    [3.8, 2],
    [0.2, 3],
    [7.7, 3],
  ] as const) {
    await vi.advanceTimersByTimeAsync(passed * second);
    expect(page).toHaveBeenCalledTimes(times);
  }
  connection.next('not_connected');
  connection.next('connected');
  await vi.advanceTimersByTimeAsync(0);
  expect(page).toHaveBeenCalledTimes(4);

  page.mockRejectedValueOnce(failure(429, 60 * second)).mockResolvedValue({});
  await vi.advanceTimersByTimeAsync(59 * second);
  expect([page.mock.calls.length, next.mock.calls.length]).toEqual([5, 0]);
  await vi.advanceTimersByTimeAsync(60 * second);
  expect([page.mock.calls.length, next.mock.calls.length, ...state()]).toEqual([6, 1, false, false]);
});

test.each([
  ['the server has refused it', 403, () => {}],
  ['the user has left it', 500, () => EphemeralStoreSingleton.setCurrentThreadId('')],
  [
    'another server is in front, with a thread of the same id',
    500,
    () => vi.mocked(DatabaseManagerSingleton.getActiveServerUrl).mockResolvedValue('https://other.example'),
  ],
])('a thread isn’t asked for again when %s', async (_when, status, happen) => {
  const page = vi.fn().mockRejectedValue(failure(status));
  await walk(page);
  happen();
  await vi.advanceTimersByTimeAsync(300 * second);
  expect(page).toHaveBeenCalledTimes(1);
});

test('a later walk takes the place of the earlier one, be that waiting for an answer or in a pause', async () => {
  const [first, later] = [vi.fn().mockResolvedValue({}), vi.fn().mockResolvedValue({})];
  let answer = () => {};
  const slow = () => new Promise<void>((resolve) => (answer = resolve));
  const earlier = walk(slow, first);
  await vi.advanceTimersByTimeAsync(0);
  const failing = vi.fn().mockRejectedValue(failure(500));
  await walk(failing);
  answer();
  const last = walk(later);
  expect(state()).toEqual([true, true]);
  expect(await earlier).toBe(await last);
  await vi.advanceTimersByTimeAsync(300 * second);
  expect([first, failing, later].map(({ mock }) => mock.calls.length)).toEqual([0, 1, 1]);
  expect(state()).toEqual([false, false]);
});
