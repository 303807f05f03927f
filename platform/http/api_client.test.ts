import { getEventListeners } from 'node:events';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type APIClient, getOrCreateAPIClient } from './api_client';
import { ConnectionError, type ConnectionErrorKind } from './connection_error';
import { relayFetch } from './relay_fetch';

vi.mock('@platform/credentials/credentials', () => ({ get: async () => null }));
vi.mock('./relay_fetch', () => ({ relayFetch: vi.fn() }));
const send = vi.mocked(relayFetch);

const retryPolicyConfiguration = { retryLimit: 3, exponentialBackoffBase: 2, exponentialBackoffScale: 0.5 };
const onError = vi.fn();
let client: APIClient;

beforeEach(async () => {
  vi.useFakeTimers();
  ({ client } = await getOrCreateAPIClient('https://chat.test/sub', {
    configuration: { retryPolicyConfiguration },
    errorHandler: onError,
  }));
  send.mockImplementation(async () => Response.json({}));
});
afterEach(() => {
  client.invalidate();
  vi.useRealTimers();
  vi.resetAllMocks();
});

const fail = (kind: ConnectionErrorKind, message: string = kind) =>
  send.mockRejectedValue(new ConnectionError(kind, message));

/** When each attempt went out, in milliseconds, and what came of them. */
async function attempts(request: Promise<unknown>) {
  const start = Date.now();
  const times: number[] = [];
  const result = request.then(
    () => 'answered',
    ({ kind }) => kind,
  );
  for (let seen = 0; Date.now() - start < 60_000; await vi.advanceTimersByTimeAsync(500)) {
    if (send.mock.calls.length > seen) times.push(Date.now() - start);
    seen = send.mock.calls.length;
  }
  return [await result, times];
}

test.each<[string, ConnectionErrorKind, 'get' | 'post' | 'delete', number, number[]]>([
  ['with growing pauses', 'refused', 'get', 0, [0, 500, 1500, 3500]],
  ['within the time-out', 'connection', 'delete', 1200, [0, 500]],
  ['but never a POST', 'refused', 'post', 0, [0]],
  ['but not what will fail again', 'forbidden', 'get', 0, [0]],
])('repeats a request that got no answer, %s', async (_, kind, method, timeoutInterval, times) => {
  fail(kind);
  const result = timeoutInterval ? 'timeout' : kind;
  expect(await attempts(client[method]('/api', { timeoutInterval }))).toEqual([result, times]);
});

test.each([
  new TypeError('network error'),
  new DOMException('The operation was aborted.', 'AbortError'), // Firefox
])('an answer that is cut short with %s is asked for again', async (error) => {
  send.mockResolvedValueOnce(new Response(new ReadableStream({ pull: (body) => body.error(error) })));
  expect(await attempts(client.get('/api'))).toEqual(['answered', [0, 500]]);
});

test('a DELETE that is repeated and finds nothing has done its work before', async () => {
  const missing = () => Response.json({ message: 'This post doesn’t exist.' }, { status: 404 });
  send.mockImplementation(async () => missing());
  expect(await client.delete('/api')).toMatchObject({ ok: false, code: 404 });
  for (const [method, ok] of [
    ['delete', true],
    ['put', false],
  ] as const) {
    send.mockRejectedValueOnce(new ConnectionError('connection', 'lost'));
    const answer = client[method]('/api');
    await vi.advanceTimersByTimeAsync(500);
    expect(await answer).toMatchObject({ ok });
  }
});

test('a bad certificate is reported once until the server has answered again', async () => {
  const codes = () => onError.mock.calls.map(([{ errorCode }]) => errorCode);
  const ask = () => client.post('/').catch(() => {});
  fail('tls', 'write EPROTO: wrong version number');
  await ask();
  expect(codes()).toEqual([]);
  fail('tls', 'certificate has expired');
  await ask();
  await ask();
  expect(codes()).toEqual([-299]);
  send.mockResolvedValueOnce(Response.json({}));
  await ask();
  await ask();
  expect(codes()).toEqual([-299, -299]);
});

test('only the own server hears of the session', async () => {
  const headers = { Authorization: 'BEARER token', 'X-CSRF-Token': 'csrf', Accept: 'image/png' };
  await client.post('/api/v4/posts', { headers, body: false });
  await client.get('https://elsewhere.test/logo', { headers });
  expect(send.mock.calls).toMatchObject([
    ['https://chat.test/sub/api/v4/posts', { body: 'false', headers: { authorization: 'BEARER token' } }],
    ['https://elsewhere.test/logo', { headers: { accept: 'image/png' } }],
  ]);
  expect(Object.keys(send.mock.calls[1]?.[1]?.headers ?? {})).toEqual(['accept']);
});

test('servers that hang leave a healthy one some of the browser’s connections', async () => {
  const { client: other } = await getOrCreateAPIClient('https://other.test');
  const { client: healthy } = await getOrCreateAPIClient('https://healthy.test');
  const asked = () => send.mock.calls.map(([address]) => new URL(address).hostname.replace('.test', ''));
  const answers: (() => void)[] = [];
  send.mockImplementation(
    (address) =>
      new Promise((resolve) => {
        const answer = () => resolve(Response.json({}));
        if (address.startsWith(healthy.baseUrl)) answer();
        else answers.push(answer);
      }),
  );
  const hanging = [client, other].flatMap((one) => [1, 2, 3, 4].map(() => one.get('/')));
  const leaving = client.post('/', { keepalive: true });
  await healthy.get('/');
  expect(asked()).toEqual(['chat', 'chat', 'other', 'chat', 'healthy']);

  answers[0]?.();
  await hanging[0];
  await vi.advanceTimersByTimeAsync(0);
  expect(asked()).toHaveLength(6);
  while (answers.length) {
    answers.pop()?.();
    await vi.advanceTimersByTimeAsync(0);
  }
  await Promise.all([...hanging, leaving]);
  expect(asked()).toHaveLength(10);
  for (const one of [other, healthy]) one.invalidate();
});

test('files that take long leave a connection to messages, however many servers share them', async () => {
  const others = await Promise.all(['https://a.test', 'https://b.test'].map((url) => getOrCreateAPIClient(url)));
  send.mockImplementation((address) =>
    address.endsWith('/file') ? new Promise(() => {}) : Promise.resolve(Response.json({})),
  );
  for (const name of ['a', 'b', 'c']) client.download('/file', name).catch(() => {});
  await vi.advanceTimersByTimeAsync(0);
  expect(send).toHaveBeenCalledOnce();
  expect(await client.post('/posts')).toMatchObject({ ok: true });
  for (const { client: other } of others) other.invalidate();
});

test('the time limit for a whole request ends it as a time-out', async () => {
  await getOrCreateAPIClient(client.baseUrl, {
    configuration: { sessionConfiguration: { timeoutIntervalForResource: 900 } },
  });
  send.mockImplementation(
    (_, { signal } = {}) =>
      new Promise((_answer, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
  );
  const ended = vi.fn();
  client.get('/api').catch(ended);
  await vi.advanceTimersByTimeAsync(900);
  expect(ended).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ kind: 'timeout' }));
});

test('a request that has waited for its turn or for another try leaves no listener behind', async () => {
  send.mockRejectedValueOnce(new ConnectionError('refused', 'refused'));
  const requests = [1, 2, 3, 4, 5].map(() => client.get('/api'));
  await vi.advanceTimersByTimeAsync(1000);
  await Promise.all(requests);
  const listeners = send.mock.calls.map(([, { signal } = {}]) => signal && getEventListeners(signal, 'abort').length);
  expect(listeners).toEqual([0, 0, 0, 0, 0, 0]);
});
