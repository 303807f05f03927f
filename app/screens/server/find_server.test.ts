import { ConnectionError } from '@platform/http/connection_error';
import { expect, test, vi } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { findServer } from './find_server';

const relayFetch = vi.hoisted(() => vi.fn());
vi.mock('@platform/http/relay_fetch', () => ({ relayFetch, redirectsOf: () => [] }));
// The person isn't signed in anywhere, and the database isn't open yet.
vi.mock('@/managers/server_credentials', () => ({ getAllServerCredentials: async () => [] }));
vi.mock('@/database/queries/app/servers', () => ({ getServerByDisplayName: () => new Promise(() => {}) }));

test.each([
  ['unable to verify the first certificate', 'chat.test', 'Invalid SSL certificate'],
  ['unable to verify the first certificate', 'https://chat.test', 'Invalid SSL certificate'],
  ['write EPROTO: wrong version number', 'chat.test', 'Cannot connect to the server.'],
])('when https ends in "%s" and http leads nowhere, %s gives "%s"', async (tls, url, told) => {
  relayFetch.mockImplementation(async (address: string) => {
    throw address.startsWith('https:') ? new ConnectionError('tls', tls) : new ConnectionError('refused', 'refused');
  });
  const wanted = { url, name: 'Acme' };
  await expect(findServer(wanted, { intl: getIntlShape(), signal: new AbortController().signal })).rejects.toThrow(
    told,
  );
});
