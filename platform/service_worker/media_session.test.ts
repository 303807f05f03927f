import { list } from '@platform/credentials/credentials';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchWithSession, forgetSessions, sessionFor } from './media_session';

vi.mock('@platform/credentials/credentials', () => ({ list: vi.fn() }));
vi.mock('@platform/credentials/keychain', () => ({ forgetSecrets: vi.fn() }));

beforeEach(() => {
  vi.stubGlobal('REQUEST_HEADERS', { 'X-Gate': 'open' });
  vi.mocked(list).mockResolvedValue([
    { serverUrl: 'https://chat.test', token: 'outer' },
    { serverUrl: 'https://chat.test/inner', token: 'inner' },
  ]);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  forgetSessions();
});

const relayed = () => new Response(null, { headers: { 'relay-redirects': '[]' } });
const gate = { 'X-Gate': 'open' };

test.each([
  ['https/chat.test/api/v4/files/a/preview', { ...gate, authorization: 'Bearer outer' }],
  ['https/chat.test/inner/api/v4/files/a', { ...gate, authorization: 'Bearer inner' }],
  ['https/chat.test/plugins/todo/delete', gate],
  ['https/chat.test/neighbour/api/v4/files/a', gate],
  ['https/chat.test/api/v4/..%2F..%2Fplugins/todo/delete', gate],
  ['https/elsewhere.test/api/v4/files/a', {}],
])('a picture at %s gets the headers %o', async (path, headers) => {
  expect(await sessionFor(`/relay/${path}`)).toEqual(headers);
});

test.each([
  ['redirect to a login elsewhere', () => Promise.reject(new TypeError('Failed to fetch'))],
  ['refusal', async () => new Response('', { status: 404 })],
])('a picture comes though the browser has kept a gateway’s %s', async (_, answerFromCache) => {
  vi.stubGlobal('fetch', async (_url: string, { cache }: RequestInit) =>
    cache === 'reload' ? new Response() : answerFromCache(),
  );
  const answer = await fetchWithSession(new Request('https://app.test/relay/https/chat.test/a'));
  expect(answer.status).toBe(200);
});

test('of a server that hangs only one picture is under way, and all come once it answers', async () => {
  vi.useFakeTimers();
  const underWay = new Set<() => void>();
  const answerLater = (_url: string, { signal }: { signal: AbortSignal }) =>
    new Promise<Response>((resolve, reject) => {
      const answer = () => {
        underWay.delete(answer);
        resolve(relayed());
      };
      underWay.add(answer);
      signal.addEventListener('abort', () => {
        underWay.delete(answer);
        reject(signal.reason);
      });
    });
  vi.stubGlobal('fetch', answerLater);
  const picture = (name: number) => fetchWithSession(new Request(`https://app.test/relay/https/chat.test/${name}`));
  const first = [1, 2, 3].map(picture);
  await vi.advanceTimersByTimeAsync(3000);
  expect(underWay.size).toBe(3);
  await vi.advanceTimersByTimeAsync(2000);
  const pictures = [...first, picture(4)];
  for (let left = 4; left > 0; left--) {
    await vi.advanceTimersByTimeAsync(0);
    expect(underWay.size).toBe(1);
    for (const answer of underWay) answer();
  }
  expect(await Promise.all(pictures)).toHaveLength(4);
});

test('a single picture that hangs holds up the others of its server for moments only', async () => {
  vi.useFakeTimers();
  const hangOnce = (url: string, { signal }: { signal: AbortSignal }) =>
    url.endsWith('hangs')
      ? new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
      : Promise.resolve(relayed());
  vi.stubGlobal('fetch', hangOnce);
  const ask = (name: string) => fetchWithSession(new Request(`https://app.test/relay/https/photos.test/${name}`));
  void ask('hangs');
  await vi.advanceTimersByTimeAsync(6000);
  const others = Promise.all(['a', 'b'].map(ask));
  await vi.advanceTimersByTimeAsync(4000);
  expect(await Promise.race([others, 'still waiting'])).toHaveLength(2);
});
