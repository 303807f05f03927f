import { asNotification } from '@platform/notifications/arrival';
import { present } from '@platform/notifications/delivered';
import { sendingId } from '@platform/notifications/device_id';
import { readPayload } from '@platform/notifications/notification';
import { readPushSettings } from '@platform/notifications/push_settings';
import type { Subscription } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestApp } from '@/actions/testing/test_app';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { followPushServers } from './push_servers';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn } = openTestApp();
const showNotification = vi.fn();
let following: Subscription;

beforeEach(async () => {
  vi.stubGlobal('navigator', { locks: { request: (_name: string, work: () => unknown) => work() } });
  vi.stubGlobal('registration', { showNotification });
  vi.stubGlobal('Notification', { permission: 'granted' });
  following = followPushServers();
  await signIn();
});
afterEach(() => {
  following.unsubscribe();
  vi.unstubAllGlobals();
});

async function shownFor(message: unknown) {
  const push = { type: 'message', channel_name: 'Boats', device_id: await sendingId(server.url), message };
  const notification = await asNotification(readPayload(push));
  if (notification) await present(notification);
  const [title, options] = showNotification.mock.lastCall ?? [];
  return [title, options?.body];
}

test('a notification names its server where there are several, and never shows empty', async () => {
  const names = async () => (await readPushSettings()).servers.map(({ name }) => name).toSorted();
  await expect.poll(names).toEqual(['Harbour']);
  expect(await shownFor('@ann: hello')).toEqual(['Boats', '@ann: hello']);
  expect(await shownFor({ text: 'hello' })).toEqual(['Boats', 'New Messages']);

  const quay = 'https://quay.example.com';
  await databases.createServerDatabase({ config: { dbName: quay, serverUrl: quay, identifier: 'quay' } });
  await databases.setActiveServerDatabase(quay);
  await databases.updateServerDisplayName(server.url, 'Old Harbour');
  await expect.poll(names).toEqual(['Old Harbour', quay]);
  expect(await shownFor('@ann: hello')).toEqual(['Boats · Old Harbour', '@ann: hello']);
});
