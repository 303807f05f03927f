import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { storeConfig } from '@/actions/local/system';
import { executeCommand } from '@/actions/remote/command';
import { openTestApp } from '@/actions/testing/test_app';
import { getIntlShape } from '@/i18n/messages';
import type { AppBinding } from '@/types/app';
import { AppsManagerSingleton as apps } from './apps_manager';
import { NetworkManagerSingleton as network } from './network_manager';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn, fault } = openTestApp();

const switchFeature = (isOn: boolean) => storeConfig(server.url, { FeatureFlagAppsEnabled: String(isOn) });
const labels = (forThread = false) =>
  apps.getBindings(server.url, { location: '/post_menu', forThread }).map(({ label }) => label);

const MENU = ['Enter in the logbook', 'Book a berth'];

beforeEach(async () => {
  await signIn();
  await switchFeature(true);
});

/** Starts to fetch bindings. The answer waits until the returned function delivers it, with one entry of that label. */
async function fetchSlowly(channelId: string, { forThread = false }: { forThread?: boolean } = {}) {
  const getAppsBindings = vi.spyOn(network.getClient(server.url), 'getAppsBindings');
  const asked = new Promise<(bindings: AppBinding[]) => void>((onAsked) => {
    getAppsBindings.mockImplementationOnce(() => new Promise(onAsked));
  });
  const fetching = apps.fetchBindings(server.url, channelId, { forThread });
  const answer = await asked;
  return (label: string) => {
    answer([{ app_id: 'a', location: '/post_menu', bindings: [{ label, submit: {} }] }]);
    return fetching;
  };
}

test.each([
  [{ drop: true }, true],
  [{ status: 500 }, true],
  [{ status: 404 }, false],
  [{ status: 501 }, false],
  [{ status: 200, body: {} }, true],
])('after a fetch that meets %j, whether apps and their entries stay: %s', async (trouble, stay) => {
  await apps.fetchBindings(server.url, 'one');
  await fault('GET', '/bindings', { ...trouble, times: 9 });
  await apps.fetchBindings(server.url, 'two');
  expect([await apps.isAppsEnabled(server.url), labels()]).toEqual([stay, stay ? MENU : []]);
});

test('apps that were away while their plugin was updated are back after a reconnection, also in a thread', async () => {
  await apps.fetchBindings(server.url, 'one');
  apps.copyMainBindingsToThread(server.url, 'one');
  await fault('GET', '/bindings', { status: 404 });
  await apps.fetchBindings(server.url, 'one');
  expect([await apps.isAppsEnabled(server.url), labels(), labels(true)]).toEqual([false, [], []]);
  await apps.refreshAppBindings(server.url);
  expect([await apps.isAppsEnabled(server.url), labels(), labels(true)]).toEqual([true, MENU, MENU]);
});

test.each([
  ['opens a channel', () => apps.fetchBindingsOnVisit(server.url, 'two')],
  ['sends a command', () => executeCommand(server.url, getIntlShape(), { text: '/ping', channelId: 'two' })],
])('apps whose plugin was away are also back for who %s a minute later', async (_, act) => {
  const now = vi.spyOn(Date, 'now');
  await fault('GET', '/bindings', { status: 404 });
  await apps.fetchBindingsOnVisit(server.url, 'one');
  await apps.fetchBindingsOnVisit(server.url, 'two');
  expect([await apps.isAppsEnabled(server.url), labels()]).toEqual([false, []]);
  now.mockReturnValue(Date.now() + 60_000);
  await act();
  now.mockRestore();
  expect([await apps.isAppsEnabled(server.url), labels()]).toEqual([true, MENU]);
});

test('apps go with the server’s feature flag, and come back with it', async () => {
  await apps.refreshAppBindings(server.url);
  await switchFeature(false);
  expect(await firstValueFrom(apps.observeBindings(server.url))).toEqual([]);
  await apps.refreshAppBindings(server.url);
  expect(labels()).toEqual([]);
  await switchFeature(true);
  await apps.refreshAppBindings(server.url);
  expect(labels()).toEqual(MENU);
});

test('a refresh makes up for a thread’s lost request', async () => {
  await fault('GET', '/bindings', { status: 400 });
  await apps.fetchBindings(server.url, 'elsewhere', { forThread: true });
  expect(labels(true)).toEqual([]);
  await apps.refreshAppBindings(server.url);
  expect(labels(true)).toEqual(MENU);
});

test('only the newest wish counts, and a thread that was opened early gets its channel’s entries', async () => {
  const answerLeft = await fetchSlowly('left');
  const answerOldThread = await fetchSlowly('elsewhere', { forThread: true });
  const answerShown = await fetchSlowly('shown');
  apps.copyMainBindingsToThread(server.url, 'shown');
  await answerShown('Shown');
  await answerLeft('Left');
  await answerOldThread('Elsewhere');
  expect([labels(), labels(true)]).toEqual([['Shown'], ['Shown']]);
});

test('a removed server keeps nothing, not even of an answer that comes later', async () => {
  await apps.fetchBindings(server.url, 'one', { forThread: true });
  const answer = await fetchSlowly('one');
  apps.removeServer(server.url);
  await answer('Late');
  expect([labels(), labels(true)]).toEqual([[], []]);
});

test('a broken entry doesn’t take its neighbours with it', async () => {
  const bindings = [null, { label: 7, submit: {} }, { label: 'Sound', submit: {} }];
  await fault('GET', '/bindings', { status: 200, body: [null, { app_id: 'a', location: '/post_menu', bindings }] });
  await apps.fetchBindings(server.url, 'one');
  expect(labels()).toEqual(['Sound']);

  await fault('GET', '/bindings', { status: 200, body: 'null' }); // an empty list, as some servers write it
  await apps.fetchBindings(server.url, 'one');
  expect([await apps.isAppsEnabled(server.url), labels()]).toEqual([true, []]);
});
