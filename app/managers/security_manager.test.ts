/*
 * Drives the security manager through app starts, absences, server switches and logouts on a
 * simulated device, and checks how often the lock is asked for, which alert is open and whether
 * the screen is covered. Time moves only when a test moves it, and pending promises run in
 * `settle`. The manager, the managed configuration and the set of signed-in servers live as long
 * as the module, so the hooks refill or reset them around each test. `switchToServer` and `logout`
 * stand in for the app's own actions but call back into the real manager, so one button press can
 * lead to the next prompt.
 */
import { EmmModule } from '@platform/device/emm_module';
import type { ManagedConfig } from '@platform/device/managed_config';
import { Navigation, navigationView } from '@platform/navigation/navigation';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestDevice } from '@/managers/testing/test_device';
import { ManagedAppSingleton as managed } from './managed_config';
import { SecurityManagerSingleton as security } from './security_manager';

/**
 * Decides whether an alert offers Logout: `buildAlertOptions` adds that button only for a server
 * with credentials. The mock factory below is hoisted above the imports, but reads this set only
 * when `getServerCredentials` is called, by which time it exists.
 */
const signedIn = new Set<string>();
vi.mock('./server_credentials', () => ({ getServerCredentials: async (url: string) => signedIn.has(url) || null }));
vi.mock('@/utils/log');

const device = openTestDevice();
const LOCKED = { MobileEnableBiometrics: 'true' };
const HARBOUR = 'https://harbour.example';
const LIGHTHOUSE = 'https://lighthouse.example';
const PIER = 'https://pier.example';

const logout = vi.fn(async (url: string) => void signedIn.delete(url));
/** Does what the action of this name does with the lock. */
const switchToServer = vi.fn(async (url: string) => {
  // After a failed unlock the active server stays as it was, so the alert for the refused server
  // can offer OK as the way back to it.
  if (await security.authenticateWithBiometricsIfNeeded(url)) security.setActiveServer(url);
});

beforeEach(() => {
  for (const url of [HARBOUR, LIGHTHOUSE, PIER]) signedIn.add(url);
  // Must come before `init`: `setUp` resets the manager first and would drop servers that were
  // already added.
  security.setUp({ logout, switchToServer });
});
afterEach(() => {
  security.reset();
  managed.reset();
  vi.clearAllMocks();
});

async function start(configs: Record<string, Record<string, string>>, active = HARBOUR) {
  security.init(configs, active);
  // `init` starts the prompt without returning its promise, so it has to be settled before
  // anything can be expected of it.
  await settle();
}

const settle = () => vi.advanceTimersByTimeAsync(0);
/**
 * Moves only the clock's reading and fires no timers.
 */
const wait = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000);
const prompts = () => device.authenticate.mock.calls.map(([{ reason }]) => reason);

async function comeBackAfter(seconds: number) {
  await security.onAppStateChange('background');
  wait(seconds);
  // Not awaited, since the promise stays pending for as long as a prompt is unanswered.
  void security.onAppStateChange('active');
  await settle();
}

test('a server that tells of its lock only after the start is locked then, once', async () => {
  await start({});
  // The first update creates the record and sees `biometrics` go from undefined to true, which
  // asks for the lock. The second finds no change and keeps `authenticated`, so it stays at one
  // prompt.
  for (const _load of [1, 2]) {
    security.updateServer(HARBOUR, { ...LOCKED, SiteName: 'Harbour' });
    await settle();
  }
  expect(prompts()).toEqual(['Secured by Harbour']);
});

test.each([
  ['while somebody uses the app holds after the next absence', 0],
  ['during an absence holds on the return', 1],
])('a lock that a server gets %s', async (_, promptsAtOnce) => {
  await start({ [HARBOUR]: { SiteName: 'Harbour' } });
  // News without a lock sets `authenticated` to true. The record made at the start has it false,
  // so without this step the lock would be asked for at once in both cases.
  security.updateServer(HARBOUR, {});
  if (promptsAtOnce) await comeBackAfter(300);
  security.updateServer(HARBOUR, LOCKED);
  await settle();
  expect(prompts()).toHaveLength(promptsAtOnce);
  await comeBackAfter(300);
  expect(prompts()).toHaveLength(promptsAtOnce + 1);
});

test('a glimpse of the app after a long absence shows nothing of a locked server, and doesn’t open it', async () => {
  await start({ [HARBOUR]: LOCKED });
  await security.onAppStateChange('background');
  wait(3600);
  // The absence is noticed here and raises the cover, but only 'active' opens a prompt. The single
  // prompt so far is the one from the start.
  await security.onAppStateChange('inactive');
  expect(Navigation.isHeld()).toBe(true);
  expect(prompts()).toHaveLength(1);
  // Sixty seconds are too short to lock anything; the second prompt comes because the glimpse left
  // the server locked.
  await comeBackAfter(60);
  expect(prompts()).toHaveLength(2);
  expect(Navigation.isHeld()).toBe(false);
});

test('who leaves while the prompt is open, and then answers it, isn’t asked again', async () => {
  let answer = (_isOwner: boolean) => {};
  device.authenticate.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  await start({ [HARBOUR]: LOCKED });
  await security.onAppStateChange('background');
  wait(3600);
  await security.onAppStateChange('inactive'); // the prompt has the focus
  // The absence has already cleared `authenticated`; the late answer sets it again and starts the
  // absence anew, so the 'active' below finds nothing to ask for.
  answer(true);
  await settle();
  await security.onAppStateChange('active');
  expect(prompts()).toHaveLength(1);
  expect(Navigation.isHeld()).toBe(false);
});

test('the device is asked at the start, after five minutes away, and for a server that was long out of use', async () => {
  await start({ [HARBOUR]: { ...LOCKED, SiteName: 'Harbour' }, [LIGHTHOUSE]: LOCKED, [PIER]: {} });
  expect(prompts()).toEqual(['Secured by Harbour']);
  await comeBackAfter(299);
  expect(prompts()).toHaveLength(1);
  // An absence of exactly 300 seconds locks, while 299 did not.
  await comeBackAfter(300);
  expect(prompts()).toHaveLength(2);

  await switchToServer(PIER);
  expect(prompts()).toHaveLength(2);
  await switchToServer(LIGHTHOUSE);
  expect(prompts()).toEqual(['Secured by Harbour', 'Secured by Harbour', 'Secured by Vorlinde']);
  // For a server out of use the limit is inclusive: at 300 seconds Harbour is still open, at 301
  // Lighthouse is locked.
  wait(300);
  await switchToServer(HARBOUR);
  expect(prompts()).toHaveLength(3);
  wait(301);
  await switchToServer(LIGHTHOUSE);
  expect(prompts()).toHaveLength(4);
  wait(301);
  // The first look prompts and notes the access, so the second finds an age of 0 and passes.
  for (const _look of [1, 2]) await security.authenticateWithBiometricsIfNeeded(HARBOUR); // for a call, without a switch
  expect(prompts()).toHaveLength(5);
});

test('a clock that is put back keeps nothing open', async () => {
  await start({ [HARBOUR]: LOCKED, [PIER]: {} });
  const putBackAfter = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    // A minute passes, yet the clock then reads 59 minutes earlier than at the start of the
    // absence. The elapsed time can't be trusted, so the server has to lock.
    wait(-3600);
  };
  await security.onAppStateChange('background');
  putBackAfter(60);
  void security.onAppStateChange('active');
  await settle();
  expect(prompts()).toHaveLength(2);

  await switchToServer(PIER);
  putBackAfter(60);
  await switchToServer(HARBOUR);
  expect(prompts()).toHaveLength(3);
});

test('a login counts, until the server is removed', async () => {
  security.addServer(HARBOUR, { config: LOCKED, authenticated: true });
  // Without this the login would not count: a server that is neither active nor ever accessed is
  // locked, and `init` would clear `authenticated`.
  security.setActiveServer(HARBOUR);
  await start({ [HARBOUR]: LOCKED });
  expect(prompts()).toEqual([]);
  // Also lets the next `init` run in full, which would otherwise return early for the same active
  // server.
  security.removeServer(HARBOUR);
  await start({ [HARBOUR]: LOCKED });
  expect(prompts()).toHaveLength(1);
});

test('whoever fails can only leave, and comes back to the lock of the server on screen', async () => {
  device.isOwner = false;
  await start({ [HARBOUR]: LOCKED, [LIGHTHOUSE]: LOCKED });
  expect(device.alert()).toBe('Blocked by Vorlinde [Logout, Switch server]');
  // The open alert counts as a barrier, so the return doesn't stack a prompt on top of it.
  await comeBackAfter(600);
  expect(prompts()).toHaveLength(1);

  await device.press('Switch server');
  expect(switchToServer).toHaveBeenCalledOnce();
  expect(prompts()).toHaveLength(2);
  expect(device.alert()).toBe('Blocked by Vorlinde [Logout, OK]');
  // OK leads back to Harbour, which is still locked and therefore asks again: the third prompt.
  await device.press('OK');
  expect(prompts()).toHaveLength(3);

  await device.press('Switch server');
  await device.press('Logout');
  expect(device.alert()).toBe(`Are you sure you want to log out of ${LIGHTHOUSE}? [Cancel, Log out]`);
  // Lighthouse is forgotten after its logout, and the fifth prompt is for Harbour, still the
  // active server.
  await device.press('Log out');
  expect(logout).toHaveBeenCalledExactlyOnceWith(LIGHTHOUSE, { intl: expect.anything(), logoutOnAlert: true });
  expect(prompts()).toHaveLength(5);
  await device.press('Logout');
  // Cancelling doesn't free the person either: the sixth prompt follows.
  await device.press('Cancel');
  expect([prompts().length, logout.mock.calls.length]).toEqual([6, 1]);
  await device.press('Logout');
  // No active server remains, so nothing is left to ask for.
  await device.press('Log out');
  expect(logout).toHaveBeenLastCalledWith(HARBOUR, { intl: expect.anything(), logoutOnAlert: true });
  expect([prompts().length, device.alert()]).toEqual([6, undefined]);
});

test('a server that is left for another opens there, at the one that was used last', async () => {
  await start({ [HARBOUR]: LOCKED, [LIGHTHOUSE]: {}, [PIER]: {} });
  for (const url of [PIER, LIGHTHOUSE, HARBOUR]) {
    wait(1);
    // Both the server that is left and the one that is entered are noted. The last round notes
    // Lighthouse on leaving, which puts it ahead of Pier.
    security.setActiveServer(url);
  }
  device.isOwner = false;
  await comeBackAfter(300);
  await device.press('Switch server');
  expect(switchToServer).toHaveBeenCalledExactlyOnceWith(LIGHTHOUSE, expect.anything(), expect.anything());
  expect(device.alert()).toBeUndefined();
});

test('who can’t open another server stays on the one that is on screen', async () => {
  await start({ [PIER]: {}, [HARBOUR]: {}, [LIGHTHOUSE]: LOCKED }, PIER);
  security.setActiveServer(HARBOUR);
  device.isOwner = false;
  await switchToServer(LIGHTHOUSE);
  expect(device.alert()).toBe('Blocked by Vorlinde [Logout, OK]');
  await device.press('OK');
  // The one call is the test's own, so OK switched nothing; Harbour demands no lock, so no prompt
  // follows.
  expect([switchToServer.mock.calls.length, device.alert()]).toEqual([1, undefined]);
});

test('the cover stays from the first moment until a server that is open has the screen', async () => {
  const isCovered = () => navigationView.display().locks.length > 0;
  device.isOwner = false;
  // Called without `start`, to see the cover before any promise has run.
  security.init({ [HARBOUR]: LOCKED, [PIER]: {} }, HARBOUR);
  expect(isCovered()).toBe(true);
  await settle();
  expect(isCovered()).toBe(true);
  await device.press('Switch server');
  expect(isCovered()).toBe(false);

  security.removeServer(PIER); // a locked server comes on screen in its place
  expect(isCovered()).toBe(true);
  device.isOwner = true;
  await start({ [HARBOUR]: LOCKED });
  expect(isCovered()).toBe(false);
  device.isOwner = false;
  await comeBackAfter(300);
  await device.press('Logout');
  await device.press('Log out'); // its screens are there until its session has ended
  // With no server left, nothing lifts the cover until `uncover` or another `init`.
  expect(isCovered()).toBe(true);
});

test('a new server without a way back leaves the app', async () => {
  device.isOwner = false;
  signedIn.clear();
  // The site name is needed because a server the manager doesn't know passes without a prompt
  // otherwise.
  expect(await security.authenticateWithBiometrics(HARBOUR, 'Harbour')).toBe(false);
  expect(device.alert()).toBe('Blocked by Harbour [Exit]');
  await device.press('Exit');
  expect(device.exitApp).toHaveBeenCalledOnce();
});

test('a device that loses its lock locks the server until it has one again', async () => {
  await start({ [HARBOUR]: LOCKED });
  device.isSecured = false;
  // An unsecured device is refused before any prompt, and the server loses its earlier unlock.
  expect(await security.authenticateWithBiometrics(HARBOUR)).toBe(false);
  expect(device.alert()).toBe('Blocked by Vorlinde [Go to settings, Logout]');
  expect(security.awaitsUnlock(HARBOUR)).toBe(true);
  await device.press('Go to settings');
  device.isSecured = true;
  await comeBackAfter(1);
  // One second away locks nothing by itself; the prompt comes from the unlock lost above.
  expect(prompts()).toHaveLength(2);
  await device.press('OK');
  expect([prompts().length, device.alert()]).toEqual([2, undefined]);
});

test('screens are shielded as the server on screen asks for it', async () => {
  await start({ [HARBOUR]: { MobilePreventScreenCapture: 'true' }, [LIGHTHOUSE]: {} });
  const ids = () => [
    security.getShieldScreenId('Channel'),
    security.getShieldScreenId('Login', { skip: true }),
    security.getShieldScreenId('Home', { force: true }),
  ];
  expect(ids()).toEqual(['Channel.screen.shielded', 'Login.screen.skip.shielded', 'Home.screen.shielded']);
  security.setActiveServer(LIGHTHOUSE);
  // `skip` matters only for a shielded screen, while `force` shields whatever the server demands.
  expect(ids()).toEqual(['Channel.screen', 'Login.screen', 'Home.screen.shielded']);
  expect(device.blur.mock.calls).toEqual([[true], [false]]);
});

test('what the managed configuration takes over is no matter of the servers, until it gives that back', async () => {
  const addListener = vi.spyOn(EmmModule, 'addListener').mockReturnValue({ remove: () => {} });
  vi.spyOn(EmmModule, 'getManagedConfig').mockResolvedValue({ inAppPinCode: 'true', blurApplicationScreen: 'true' });
  managed.init();
  await settle();
  // Drops what loading the managed configuration may have called, so that the checks below count
  // only what the servers cause.
  device.authenticate.mockClear();
  device.blur.mockClear();
  await start({ [HARBOUR]: { ...LOCKED, MobilePreventScreenCapture: 'false' } });
  await comeBackAfter(300);
  expect(await security.authenticateWithBiometrics(PIER, 'Pier')).toBe(true);
  expect(prompts()).toEqual([]);
  expect(device.blur).not.toHaveBeenCalled();

  const change = addListener.mock.lastCall?.[0];
  // The demand is stored but not applied while the managed configuration controls the blur; it
  // takes effect once a changed configuration no longer sets it.
  security.updateServer(HARBOUR, { MobilePreventScreenCapture: 'true' });
  for (const config of [{ vendor: 'Acme' }, {}] as ManagedConfig[]) {
    change?.(config);
    expect(device.blur).toHaveBeenLastCalledWith(true);
  }
});
