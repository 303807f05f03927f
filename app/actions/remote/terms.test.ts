import { expect, test, vi } from 'vitest';
import { openTestApp } from '@/actions/testing/test_app';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getCurrentUser } from '@/database/queries/user';
import { fetchTermsOfService, updateTermsOfServiceStatus } from './terms';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn } = openTestApp();

test('an answer to the terms is stored before it counts as given', async () => {
  await signIn();
  const { database, operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(server.url);
  const stored = async () => {
    const user = await getCurrentUser(database);
    return [user?.termsOfServiceId, (user?.termsOfServiceCreateAt ?? 0) > 0];
  };
  const { terms } = await fetchTermsOfService(server.url);
  const id = terms?.id ?? '';
  expect(terms?.text).not.toBe('');
  expect((await updateTermsOfServiceStatus(server.url, id, { accepted: true })).error).toBeUndefined();
  expect(await stored()).toEqual([id, true]);
  expect((await updateTermsOfServiceStatus(server.url, id, { accepted: false })).error).toBeUndefined();
  expect(await stored()).toEqual(['', false]);

  vi.spyOn(operator, 'batchRecords').mockRejectedValueOnce(new Error('The disk is full'));
  expect((await updateTermsOfServiceStatus(server.url, id, { accepted: true })).error?.message).toBe(
    'The disk is full',
  );
  expect((await updateTermsOfServiceStatus(server.url, 'others', { accepted: true })).error).toBeDefined();
});
