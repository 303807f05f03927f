import { ConnectionError } from '@platform/http/connection_error';
import { expect, test, vi } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { findServer } from './find_server';

const relayFetch = vi.hoisted(() => vi.fn());
vi.mock('@platform/http/relay_fetch', () => ({ relayFetch, redirectsOf: () => [] }));
// The person isn't signed in anywhere, and the database isn't open yet.
vi.mock('@/managers/server_credentials', () => ({ getAllServerCredentials: async () => [] }));
vi.mock('@/database/queries/app/servers', () => ({ getServerByDisplayName: () => new Promise(() => {}) }));
vi.mock('@/actions/remote/ping', () => ({ doPing: async () => ({}) }));
vi.mock('@/actions/remote/push_proxy', () => ({ canReceiveNotifications: async () => {} }));
vi.mock('@/actions/remote/system', () => ({
  fetchConfig: async () => ({ error: new ConnectionError('offline', '') }),
}));

const find = (url: string) =>
  findServer({ url, name: 'Acme' }, { intl: getIntlShape(), signal: new AbortController().signal });

test.each([
  ['unable to verify the first certificate', 'chat.test', 'Invalid SSL certificate'],
  ['unable to verify the first certificate', 'https://chat.test', 'Invalid SSL certificate'],
  ['write EPROTO: wrong version number', 'chat.test', 'Cannot connect to the server.'],
])('when https ends in "%s" and http leads nowhere, %s gives "%s"', async (tls, url, told) => {
  relayFetch.mockImplementation(async (address: string) => {
    throw address.startsWith('https:') ? new ConnectionError('tls', tls) : new ConnectionError('refused', 'refused');
  });
  await expect(find(url)).rejects.toThrow(told);
});

test.each([
  ['offline', false],
  ['host', false],
  ['refused', false],
  ['dns', true],
] as const)('after the failure "%s", whether the address has to change is %s', async (kind, isFinal) => {
  relayFetch.mockRejectedValue(new ConnectionError(kind, ''));
  await expect(find('chat.test')).rejects.toMatchObject({ isFinal });
});

test('a line that drops once the server is found leaves the address as it is', async () => {
  relayFetch.mockResolvedValue(new Response());
  await expect(find('chat.test')).rejects.toMatchObject({ field: 'url', isFinal: false });
});
