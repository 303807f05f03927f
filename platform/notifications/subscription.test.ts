import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { repeatSubscription } from './subscription';

vi.mock('./device_id', () => ({ listeningSecret: async () => 'secret', sendingId: async () => 'id' }));
vi.mock('./push_settings', () => ({
  readPushSettings: async () => ({ servers: [{ url: 'https://chat.test' }], reminders: [] }),
}));
vi.mock('@platform/credentials/credentials', () => ({ list: async () => [] }));

const BYTES = { 'content-type': 'application/octet-stream' };
const unsubscribe = vi.fn();
const host = { key: () => new Response('key', { headers: BYTES }), status: 204, heard: [] as string[] };

beforeEach(() => {
  const subscription = { options: { applicationServerKey: new TextEncoder().encode('key').buffer }, unsubscribe };
  const getSubscription = async () => ({ ...subscription, toJSON: () => ({}) });
  vi.useFakeTimers();
  vi.stubGlobal('PushManager', class {});
  vi.stubGlobal('Notification', { permission: 'granted' });
  vi.stubGlobal('registration', { pushManager: { getSubscription, subscribe: vi.fn() } });
  vi.stubGlobal('fetch', async (path: string, { method = 'GET' }: RequestInit) => {
    if (path === '/push/key') return host.key();
    host.heard.push(`${method} ${host.status}`);
    return new Response(null, { status: host.status });
  });
  host.heard = [];
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each(['text/html', 'application/json'])(
  'a gateway’s %s in place of the host’s key ends no subscription',
  async (type) => {
    vi.spyOn(host, 'key').mockReturnValueOnce(new Response('Back soon', { headers: { 'content-type': type } }));
    await expect(repeatSubscription()).rejects.toThrow('GET key');
    expect(unsubscribe).not.toHaveBeenCalled();
  },
);

test('the host is told again after no chat server has confirmed a session', async () => {
  host.status = 401;
  await expect(repeatSubscription()).rejects.toThrow(AggregateError);
  host.status = 204;
  await vi.advanceTimersByTimeAsync(120_000);
  expect(host.heard).toEqual(['PUT 401', 'PUT 204']);
});

test('a withdrawn permission ends the subscription, but only once the page is seen: one that closes may read it wrongly', async () => {
  await repeatSubscription();
  vi.stubGlobal('Notification', { permission: 'denied' });
  for (const visibilityState of ['hidden', 'visible']) {
    vi.stubGlobal('document', { visibilityState });
    await repeatSubscription();
  }
  expect(host.heard).toEqual(['PUT 204', 'PUT 204', 'DELETE 204']);
});
