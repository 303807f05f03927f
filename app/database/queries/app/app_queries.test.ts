import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DatabaseManagerSingleton as manager } from '@/database/manager/database_manager';
import type { InfoModel } from '@/database/models/info';
import { sortBy } from '@/database/objects/conditions';
import { MemoryEngine } from '@/database/testing/memory_engine';
import { settle } from '@/database/testing/test_database';
import * as global from './global';
import * as servers from './servers';

vi.mock('@/utils/log');

const [first, second] = ['https://a.example', 'https://b.example'] as const;

beforeEach(async () => {
  const engine = await MemoryEngine.create();
  manager.setUp(() => engine);
  await manager.createAppDatabase();
});
afterEach(async () => {
  vi.useRealTimers();
  await manager.reset();
});

async function logIn(serverUrl: string, displayName: string, time: number) {
  await manager.createServerDatabase({
    config: { dbName: serverUrl, serverUrl, identifier: displayName, displayName },
  });
  vi.useFakeTimers({ now: time, toFake: ['Date'] });
  await manager.setActiveServerDatabase(serverUrl);
}

const store = (id: string, value: unknown) =>
  manager.getAppDatabaseAndOperator().operator.handleGlobal({ globals: [{ id, value }], prepareRecordsOnly: false });

test('the active server is the one used last that is still signed in', async () => {
  expect([await manager.getActiveServerUrl(), await servers.getActiveServer()]).toEqual([undefined, undefined]);
  expect(await manager.getActiveServerDatabase()).toBeUndefined();
  await logIn(first, 'One', 100);
  await logIn(second, 'Two', 200);
  expect(await manager.getActiveServerUrl()).toBe(second);
  expect(await firstValueFrom(servers.observeAllActiveServers())).toHaveLength(2);
  await manager.deleteServerDatabase(second);
  expect([await manager.getActiveServerUrl(), (await servers.getActiveServer())?.url]).toEqual([first, first]);
  expect(await manager.getActiveServerDatabase()).toBe(manager.getServerDatabaseAndOperator(first).database);
  expect([await manager.isServerPresent(second), await manager.isServerPresent('https://c.example')]).toEqual([
    true,
    false,
  ]);
  expect((await servers.getServerByDisplayName('TWO'))?.url).toBe(second);
  expect(await servers.getServerByIdentifier('Two')).toBeUndefined();
  expect((await servers.getServerByIdentifier('One'))?.url).toBe(first);
  expect([await manager.getServerUrlFromIdentifier('One'), await manager.getServerUrlFromIdentifier('')]).toEqual([
    first,
    undefined,
  ]);
  expect((await servers.getServer(second))?.identifier).toBe('');
});

test('a server without a name is called by its URL', async () => {
  const names: string[] = [];
  servers.observeServerDisplayName(first).subscribe((name) => names.push(name));
  expect(await servers.getServerDisplayName(first)).toBe(first);
  await logIn(first, 'One', 100);
  await settle();
  await manager.setActiveServerDatabase(first);
  await manager.updateServerDisplayName(first, '');
  await settle();
  expect(names).toEqual([first, 'One', first]);
  expect(await servers.getServerDisplayName(first)).toBe(first);
});

test.each([
  ['9.10.3', false],
  ['9.11.0', true],
  ['10.0.0', true],
  ['', false],
])('with a server of version %j all are supported: %j', async (version, expected) => {
  await logIn(first, 'One', 100);
  await logIn(second, 'Two', 200);
  await manager.deleteServerDatabase(second);
  const configs = [{ id: 'Version', value: version }];
  await manager.getServerDatabaseAndOperator(first).operator.handleConfigs({ configs, prepareRecordsOnly: false });
  expect(await servers.areAllServersSupported()).toBe(expected);
});

test('what the app remembers is read, and a removed value counts as none', async () => {
  const ackOf = () => global.getPushDisabledInServerAcknowledged('YQ==');
  const read = () =>
    Promise.all([
      global.getDeviceToken(),
      global.getFirstLaunch(),
      global.getOnboardingViewed(),
      global.getLastViewedChannelIdAndServer(),
      ackOf(),
      firstValueFrom(global.observePushDisabledInServerAcknowledged('YQ==')),
      firstValueFrom(global.observeTutorialWatched('draftsTutorial')),
    ]);
  const nothing = ['', 0, false, undefined, false, false, false];
  expect(await read()).toEqual(nothing);

  const viewed = { server_url: first, channel_id: 'c1' };
  const values = { deviceToken: 'token', firstLaunch: 5, onboarding: true, lastViewedChannel: viewed };
  const keys = Object.entries({ ...values, 'pushDisabledAckYQ==': 'true', draftsTutorial: 'true' });
  for (const [key, value] of keys) await store(key, value);
  expect(await read()).toEqual(['token', 5, true, viewed, true, true, true]);
  for (const [key] of keys) await store(key, null);
  expect(await read()).toEqual(nothing);
});

test('the version that started last describes the app; one that is known already gets no second row', async () => {
  const { database, operator } = manager.getAppDatabaseAndOperator();
  const starts = [
    ['1.0', '1', 10],
    ['1.1', '1', 20],
    ['1.1', '2', 30],
    ['1.0', '1', 40],
  ] as const;
  for (const [version_number, build_number, created_at] of starts) {
    await operator.handleInfo({ info: [{ version_number, build_number, created_at }], prepareRecordsOnly: false });
  }
  const versions = await database.get<InfoModel>('Info').query(sortBy('created_at', 'desc')).fetch();
  expect(versions).toHaveLength(3);
  expect(await global.getLastInstalledVersion()).toBe(versions[0]);
  expect(versions[0]).toMatchObject({ versionNumber: '1.0', createdAt: 40 });
});

test('without the database of the app there is nothing', async () => {
  await manager.reset();
  expect(await servers.getAllServers()).toEqual([]);
  expect(servers.queryServerDisplayName(first)).toBeUndefined();
  expect(await firstValueFrom(servers.observeServerDisplayName(first))).toBe(first);
  expect(await firstValueFrom(servers.observeAllActiveServers())).toEqual([]);
  expect(await firstValueFrom(global.observeTutorialWatched('draftsTutorial'))).toBe(false);
  expect([await global.getFirstLaunch(), await global.getDeviceToken()]).toEqual([0, '']);
  expect([global.queryGlobalValue('deviceToken'), await global.getLastInstalledVersion()]).toEqual([
    undefined,
    undefined,
  ]);
});
