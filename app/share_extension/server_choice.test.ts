/*
 * Tests which server a share begins with, and what becomes of that server after a long absence.
 * Servers are written to real test databases, while the clock, the device's authentication and the
 * reports of the app's state are under the tests' control. The managers and the share's state
 * outlive a test, so they are reset after each one.
 */
import { EmmModule } from '@platform/device/emm_module';
import { Navigation } from '@platform/navigation/navigation';
import { AppState, type AppStateStatus } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestApp } from '@/actions/testing/test_app';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { apiChannel, apiMember, apiTeam } from '@/database/testing/test_records';
import { LOCK_AFTER } from '@/managers/device_lock';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { openPicker } from './routes';
import { chooseFirstServer, followAbsence } from './server_choice';
import { getShareExtensionState, resetShareExtensionState, setShareExtensionState } from './state';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@platform/device/activity', () => ({ getCurrentActivityName: () => 'ShareActivity' }));
vi.mock('@/utils/log');
// Replaces `openPicker` by a mock, so that a test can see the call without a list being opened.
vi.mock('./routes');

openTestApp();
const HARBOUR = 'https://harbour.example';
const PIER = 'https://pier.example';
const common = { prepareRecordsOnly: false };
const authenticate = vi.fn<typeof EmmModule.authenticate>();

beforeEach(() => {
  // Only `Date` is faked: the tests move the clock by hand, while promises and timers go on as
  // usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.spyOn(EmmModule, 'isDeviceSecured').mockResolvedValue(true);
  vi.spyOn(EmmModule, 'enableBlurScreen').mockReturnValue();
  // `mockResolvedValue` returns the mock itself, so this line both installs it and sets its answer
  // again, which `resetAllMocks` has removed after the test before.
  vi.spyOn(EmmModule, 'authenticate').mockImplementation(authenticate.mockResolvedValue(true));
});
afterEach(() => {
  vi.useRealTimers();
  vi.resetAllMocks();
  resetShareExtensionState();
  SecurityManagerSingleton.reset();
  Navigation.reset();
});

/** Adds a server. The one that is added last counts as the one used last. */
async function addServer(serverUrl: string, { hasTeam = true, hasLock = false } = {}) {
  // Moves the faked clock on, since it stands still otherwise and two servers could have the same
  // time of last use.
  vi.setSystemTime(Date.now() + 1000);
  await DatabaseManagerSingleton.createServerDatabase({
    config: { dbName: serverUrl, serverUrl, identifier: serverUrl, displayName: serverUrl },
  });
  await DatabaseManagerSingleton.setActiveServerDatabase(serverUrl);
  const { operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  const configs = [{ id: 'MobileEnableBiometrics', value: String(hasLock) }];
  await operator.handleConfigs({ configs, configsToDelete: [], ...common });
  // Without a team the only channel is a direct one, so the server has a channel but none that
  // belongs to a team.
  const channels = [apiChannel('c1', hasTeam ? {} : { type: 'D', team_id: '' })];
  await operator.handleTeam({ teams: [apiTeam('t1')], ...common });
  await operator.handleChannel({ channels, ...common });
  await operator.handleMyChannel({
    channels,
    myChannels: [apiMember('c1', { id: 'c1' })],
    isCRTEnabled: false,
    ...common,
  });
}

/**
 * Gives the chosen server or, if there is none, the stage that tells why.
 */
async function firstChoice() {
  await chooseFirstServer();
  const { stage, serverUrl } = getShareExtensionState();
  return serverUrl ?? stage;
}

test('a share needs a server with a team, and begins with the latest one whose database has opened', async () => {
  expect(await firstChoice()).toBe('noServers');
  await addServer('https://direct.example', { hasTeam: false });
  expect(await firstChoice()).toBe('noMemberships');
  await addServer(HARBOUR);
  await addServer(PIER);
  // Both servers have a team, and this one was added last.
  expect(await firstChoice()).toBe(PIER);
  // `HARBOUR` isn't the latest, so only the noted `choice` can lead to it.
  setShareExtensionState({ serverUrl: undefined, choice: { serverUrl: HARBOUR } });
  expect(await firstChoice()).toBe(HARBOUR);
  setShareExtensionState({ serverUrl: undefined, choice: { serverUrl: PIER } });
  // With its database gone, the noted server can't be used. The next one with a team is taken, not
  // the one with a direct channel alone.
  delete DatabaseManagerSingleton.serverDatabases[PIER];
  expect(await firstChoice()).toBe(HARBOUR);
});

test('a share that was left for five minutes is covered, and loses its server unless the owner is back', async () => {
  await addServer(HARBOUR, { hasLock: true });
  expect(await firstChoice()).toBe(HARBOUR);
  // Holds the listener once `followAbsence` has added it, so the spy below must be in place before
  // that call.
  let report = (_state: AppStateStatus) => {};
  vi.spyOn(AppState, 'addEventListener').mockImplementation((_name, listener) => {
    report = listener;
    return { remove() {} };
  });
  followAbsence();
  function comeBackAfter(ms: number) {
    report('background');
    vi.setSystemTime(Date.now() + ms);
    report('active');
  }

  // One millisecond short of the limit, so the share isn't covered and nobody is asked to
  // authenticate.
  comeBackAfter(LOCK_AFTER - 1);
  expect(Navigation.isHeld()).toBe(false);

  // The successful return comes first, because the failed one takes away the server that the other
  // round needs.
  for (const isOwner of [true, false]) {
    authenticate.mockResolvedValue(isOwner);
    report('background');
    vi.setSystemTime(Date.now() + LOCK_AFTER);
    report('inactive'); // a glimpse of the share isn't a return
    expect(Navigation.isHeld()).toBe(true);
    // The second `background` comes only a millisecond before the return, yet the owner is still
    // asked: the absence before it counts.
    comeBackAfter(1);
    expect(Navigation.isHeld()).toBe(true);
    // The cover stays until the answer is in, so the server can be checked only after this.
    await Navigation.whenFree();
    expect(getShareExtensionState().serverUrl).toBe(isOwner ? HARBOUR : undefined);
  }
  // Once for the first choice of the locked server and once in each of the two rounds.
  expect(authenticate).toHaveBeenCalledTimes(3);
  // Only the failed return leads to the list of servers.
  expect(openPicker).toHaveBeenCalledExactlyOnceWith('Servers');
});
