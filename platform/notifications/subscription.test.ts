import { expect, test, vi } from 'vitest';
import { renewSubscription } from './subscription';

vi.mock('./device_id', () => ({ listeningSecret: async () => 'secret', sendingId: async () => 'id' }));
vi.mock('./push_settings', () => ({
  readPushSettings: async () => ({ servers: [{ url: 'https://chat.test' }], reminders: [] }),
}));

test.each(['text/html', 'application/json'])(
  'a gateway’s %s in place of the host’s key ends no subscription',
  async (type) => {
    const unsubscribe = vi.fn();
    const getSubscription = async () => ({ options: { applicationServerKey: new ArrayBuffer(65) }, unsubscribe });
    vi.stubGlobal('PushManager', class {});
    vi.stubGlobal('Notification', { permission: 'granted' });
    vi.stubGlobal('registration', { pushManager: { getSubscription, subscribe: vi.fn() } });
    vi.stubGlobal('fetch', async () => new Response('Back soon', { headers: { 'content-type': type } }));
    await expect(renewSubscription()).rejects.toThrow('GET key');
    expect(unsubscribe).not.toHaveBeenCalled();
    vi.unstubAllGlobals();
  },
);
