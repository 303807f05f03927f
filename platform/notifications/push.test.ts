import { afterEach, expect, test, vi } from 'vitest';
import { askHost, listenForPush } from './push';

vi.mock('./device_id', () => ({ listeningSecret: async () => 'secret' }));
vi.mock('@platform/http/cookies', () => ({ cookieHeader: async () => 'gate=open' }));
vi.mock('@platform/credentials/credentials', () => ({
  list: async () => servers.map((serverUrl) => ({ serverUrl, token: `of ${serverUrl}` })),
  nextSignIn: () =>
    new Promise<void>((resolve) => {
      signIn = resolve;
    }),
}));
let servers: string[] = [];
let signIn = () => {};

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a host that doesn’t know the device gets each session for its server, until one is confirmed', async () => {
  servers = ['https://hangs.test', 'https://ended.test', 'https://chat.test/team'];
  const proofs = new Map<string, RequestInit>();
  const isProved = () => proofs.has('/push/proof/https/chat.test/team/api/v4/users/me');
  vi.stubGlobal('fetch', async (path: string, options: RequestInit) => {
    if (path.startsWith('/push/proof')) proofs.set(path, options);
    if (path.includes('hangs')) return new Promise(() => {});
    return new Response(null, { status: isProved() && !path.includes('ended') ? 204 : 401 });
  });
  const { signal } = new AbortController();
  expect((await askHost('subscription', { method: 'PUT', signal })).status).toBe(204);
  const [hanging, , confirmed] = [...proofs.values()];
  expect(hanging?.signal?.aborted).toBe(true);
  expect(confirmed?.headers).toEqual({
    authorization: 'Bearer of https://chat.test/team',
    'relay-set-cookie': 'gate=open',
    'push-device': 'secret',
  });
});

test('an app where nobody is signed in leaves the host alone until somebody is', async () => {
  servers = [];
  vi.useFakeTimers();
  const ask = vi.fn(async () => new Response(null, { status: 401 }));
  vi.stubGlobal('fetch', ask);
  vi.stubGlobal('navigator', { locks: { request: (_name: string, _options: object, work: () => unknown) => work() } });
  const stop = listenForPush({ onPush: async () => {}, onConnect: () => {}, onEnd: () => {} });
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(ask).toHaveBeenCalledTimes(1);
  signIn();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(ask).toHaveBeenCalledTimes(2);
  stop();
});
