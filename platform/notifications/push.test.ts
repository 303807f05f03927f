import { expect, test, vi } from 'vitest';
import { askHost } from './push';

vi.mock('./device_id', () => ({ listeningSecret: async () => 'secret' }));
vi.mock('@platform/http/cookies', () => ({ cookieHeader: async () => 'gate=open' }));
vi.mock('@platform/credentials/credentials', () => ({
  list: async () => ['https://hangs.test', 'https://ended.test', 'https://chat.test/team'].map(sessionOf),
}));
const sessionOf = (serverUrl: string) => ({ serverUrl, token: `of ${serverUrl}` });

test('a host that doesn’t know the device gets each session for its server, until one is confirmed', async () => {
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
  vi.unstubAllGlobals();
});
