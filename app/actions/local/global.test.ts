import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import * as queries from '@/database/queries/app/global';
import { MemoryEngine } from '@/database/testing/memory_engine';
import * as actions from './global';

vi.mock('@/utils/log');

beforeEach(async () => {
  const engine = await MemoryEngine.create();
  databases.setUp(() => engine);
  await databases.createAppDatabase();
});
afterEach(() => databases.reset());

test('what the app remembers reads back, and is gone once it is removed', async () => {
  for (const serverUrl of ['https://a.example', 'https://b.example']) {
    const row = { databaseFilePath: serverUrl, displayName: '', serverUrl, identifier: serverUrl };
    await databases.addServerToAppDatabase(row);
    await databases.setActiveServerDatabase(serverUrl);
  }
  await actions.storeDeviceToken('token');
  await actions.storeOnboardingViewedValue();
  await actions.storeLastViewedChannelIdAndServer('c1');
  await actions.storeLastViewedThreadIdAndServer('p1');
  await actions.storePushDisabledInServerAcknowledged('a');
  const read = () =>
    Promise.all([
      queries.getDeviceToken(),
      queries.getOnboardingViewed(),
      queries.getLastViewedChannelIdAndServer(),
      queries.getLastViewedThreadIdAndServer(),
      queries.getPushDisabledInServerAcknowledged('a'),
      queries.getPushDisabledInServerAcknowledged('b'),
    ]);
  const server_url = 'https://b.example';
  expect(await read()).toEqual([
    'token',
    true,
    { server_url, channel_id: 'c1' },
    { server_url, thread_id: 'p1' },
    true,
    false,
  ]);

  await actions.storeOnboardingViewedValue(false);
  await actions.removeLastViewedChannelIdAndServer();
  await actions.removeLastViewedThreadIdAndServer();
  await actions.removePushDisabledInServerAcknowledged('a');
  expect(await read()).toEqual(['token', false, undefined, undefined, false, false]);
});

test('without the app’s database there is an error, and no failure', async () => {
  await databases.reset();
  expect(await actions.storeDraftsTutorial()).toEqual({ error: new Error('App database not found') });
});
