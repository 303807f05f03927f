import { EmmModule } from '@platform/device/emm_module';
import { alertQueue } from '@platform/react_native/alert';
import { afterEach, expect, test, vi } from 'vitest';
import { logError } from '@/utils/log';
import { ManagedAppSingleton } from './managed_config';
import { NetworkManagerSingleton as network } from './network_manager';

vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const serverUrl = 'https://chat.example.com';

afterEach(() => {
  network.reset();
  alertQueue.reset();
  ManagedAppSingleton.enabled = false;
  vi.restoreAllMocks();
});

test('a server that cannot be reached keeps none of the others from its client', async () => {
  vi.stubGlobal('navigator', {});
  const servers = [serverUrl, 'not an address', 'https://b.example'];
  await network.init(servers.map((url) => ({ serverUrl: url, token: 'token' })));
  expect(Object.keys(network.clients)).toEqual([serverUrl, 'https://b.example']);
  const error = expect.objectContaining({ message: 'Can’t find this server. Check spelling and URL format.' });
  expect(logError).toHaveBeenCalledExactlyOnceWith('NetworkManager init error', error);
  expect(() => network.getClient('https://c.example')).toThrow('https://c.example client not found');
  network.invalidateClient('https://c.example');
});

test.each([
  ['managed', true, { timeout: '30', timeoutVPN: '', useVPN: 'true' }, [30, undefined, true]],
  ['managed by half', true, { useVPN: 'yes', timeoutVPN: '900 ms' }, [undefined, 900, false]],
  ['not managed', false, { timeout: '30', useVPN: 'true' }, [undefined, undefined, false]],
])('sessions of an app that is %s', async (_kind, enabled, config, expected) => {
  ManagedAppSingleton.enabled = enabled;
  vi.spyOn(EmmModule, 'getManagedConfig').mockResolvedValue(config);
  const { headers, sessionConfiguration: session } = await network.buildConfig();
  const { timeoutIntervalForRequest, timeoutIntervalForResource, waitsForConnectivity } = session ?? {};
  expect([timeoutIntervalForRequest, timeoutIntervalForResource, waitsForConnectivity]).toEqual(expected);
  expect(headers).toMatchObject({
    'User-Agent': expect.stringMatching(/^Vorlinde Mobile\/\S+\+\S+ \(.+; .+; .+\)$/),
    'X-Requested-With': 'XMLHttpRequest',
  });
});

test('an invalid certificate is told each time', () => {
  const told = (errorCode: number) => {
    network.clientErrorEventHandler({ serverUrl, errorCode, errorDescription: 'expired' });
    const alert = alertQueue.first();
    if (alert) alertQueue.dismiss(alert);
    return alert?.message;
  };
  for (const _time of [1, 2]) expect(told(-299)).toContain('pretending to be “chat.example.com”');
  expect(told(-1)).toBeUndefined();
});
