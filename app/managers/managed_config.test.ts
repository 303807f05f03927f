/*
 * Drives `ManagedAppSingleton` through configurations, absences and answers to the device's
 * prompt, and checks when the app is held, asks for the lock, blurs or exits. `start` feeds in a
 * configuration as the host would, `comeBackAfter` plays an absence, and `change` delivers a later
 * configuration. Time is faked, so absences and the retry take effect only when a test moves the
 * clock.
 */
import { EmmModule } from '@platform/device/emm_module';
import type { ManagedConfig } from '@platform/device/managed_config';
import { Navigation } from '@platform/navigation/navigation';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestDevice } from '@/managers/testing/test_device';
import { ManagedAppSingleton as managed } from './managed_config';

vi.mock('@/utils/log');

const device = openTestDevice();
const LOCKED = { inAppPinCode: 'true', vendor: 'Acme' };
/**
 * Holds the listener that `init` registers, so it works only after `managed.init()`.
 */
let change: (config: ManagedConfig) => void = () => {};

beforeEach(() => {
  vi.spyOn(EmmModule, 'addListener').mockImplementation((listener) => {
    change = listener;
    return { remove: () => {} };
  });
});
afterEach(() => managed.reset());

async function start(config: ManagedConfig) {
  vi.spyOn(EmmModule, 'getManagedConfig').mockResolvedValue(config);
  managed.init();
  // Lets the pending promises settle: the host's answer, the device check and the prompt.
  await vi.advanceTimersByTimeAsync(0);
}

async function comeBackAfter(seconds: number) {
  await managed.onAppStateChange('background');
  vi.setSystemTime(Date.now() + seconds * 1000);
  await managed.onAppStateChange('inactive'); // iOS reports this state before the page has the focus
  // Not awaited, since with an unsecured device it resolves only once the person presses "Exit".
  void managed.onAppStateChange('active');
  await vi.advanceTimersByTimeAsync(0);
}

test('without a configuration nothing is asked or blurred', async () => {
  await start({});
  await comeBackAfter(3600);
  expect(managed.enabled).toBe(false);
  expect(device.blur).not.toHaveBeenCalled();
  expect(device.authenticate).not.toHaveBeenCalled();
});

test('the owner opens the app at the start, and after five minutes away', async () => {
  await start(LOCKED);
  expect(device.authenticate).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ reason: 'Secured by Acme', fallback: true }),
  );
  // 299 seconds are below the limit of five minutes: only the device's having a lock is checked,
  // without a prompt. At 300 the limit is reached.
  await comeBackAfter(299);
  expect(device.authenticate).toHaveBeenCalledTimes(1);
  await comeBackAfter(300);
  expect(device.authenticate).toHaveBeenCalledTimes(2);
  expect(device.exitApp).not.toHaveBeenCalled();
});

test('a glimpse of the app after a long absence shows nothing, and doesn’t open it', async () => {
  await start(LOCKED);
  await managed.onAppStateChange('background');
  vi.setSystemTime(Date.now() + 3600_000);
  // This state calls the cover, which holds the screen, but `follow` returns 0, so there is no
  // prompt yet.
  await managed.onAppStateChange('inactive');
  expect(Navigation.isHeld()).toBe(true);
  expect(device.authenticate).toHaveBeenCalledTimes(1);
  // The longest absence counts until the app is active. The hour from before therefore still
  // brings up the prompt, though the last absence took only 60 seconds.
  await comeBackAfter(60);
  expect(device.authenticate).toHaveBeenCalledTimes(2);
  expect(Navigation.isHeld()).toBe(false);
});

test('who leaves while the prompt is open, and then answers it, isn’t asked again', async () => {
  let answer = (_isOwner: boolean) => {};
  device.authenticate.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  await start(LOCKED);
  await managed.onAppStateChange('background');
  vi.setSystemTime(Date.now() + 3600_000);
  await managed.onAppStateChange('inactive'); // the prompt has the focus
  // Opening the lock calls `startAnew`, which clears the hour just measured. The following
  // 'active' then finds an absence of 0 and asks nothing.
  answer(true);
  await vi.advanceTimersByTimeAsync(0);
  await managed.onAppStateChange('active');
  expect(device.authenticate).toHaveBeenCalledTimes(1);
  expect(Navigation.isHeld()).toBe(false);
});

test('the stored configuration locks at once, however slow the host is', async () => {
  vi.spyOn(EmmModule, 'getStoredConfig').mockReturnValueOnce(LOCKED);
  vi.spyOn(EmmModule, 'getManagedConfig').mockReturnValue(new Promise(() => {}));
  managed.init();
  // Checked without awaiting anything, because the hold must be set within `init` itself.
  expect(Navigation.isHeld()).toBe(true);
  await vi.advanceTimersByTimeAsync(0);
  expect([device.authenticate.mock.calls.length, Navigation.isHeld()]).toEqual([1, false]);
});

test.each([
  ['refused', async () => false],
  ['cancelled', () => Promise.reject(new Error('NotAllowedError'))],
])('a prompt that is %s ends the app', async (_, answer) => {
  device.authenticate.mockImplementation(answer);
  await start(LOCKED);
  expect(device.exitApp).toHaveBeenCalledOnce();
  // The prompt's flag stays set once the app is being closed, so coming back doesn't ask again.
  await comeBackAfter(300);
  expect(device.authenticate).toHaveBeenCalledOnce();
});

test('a device that has lost its lock is kept out until it has one', async () => {
  await start(LOCKED);
  device.isSecured = false;
  await comeBackAfter(1);
  expect([device.alert(), Navigation.isHeld()]).toEqual(['Blocked by Acme [Go to settings, Exit]', true]);
  await device.press('Go to settings');
  // The visit to the settings ends with this press. As the person is still expected back, the lock
  // is checked again, which brings back the alert.
  await device.press('OK'); // the person has read how to secure the device, but hasn't done so
  expect(device.alert()).toBe('Blocked by Acme [Go to settings, Exit]');

  await device.press('Go to settings');
  device.isSecured = true;
  // One second would be too short for a prompt, but after a visit to the settings the lock must be
  // opened anyway.
  await comeBackAfter(1);
  expect(device.authenticate).toHaveBeenCalledTimes(2);
  // The return has already ended the waiting, so closing the text doesn't ask a third time.
  await device.press('OK');
  expect(device.alert()).toBeUndefined();
  expect(device.authenticate).toHaveBeenCalledTimes(2);
  expect(device.exitApp).not.toHaveBeenCalled();

  device.isSecured = false;
  await comeBackAfter(1);
  await device.press('Exit');
  expect(device.exitApp).toHaveBeenCalledOnce();
});

test('a change holds at once, and one that comes during the prompt once more after it', async () => {
  let answer = (_: boolean) => {};
  device.authenticate.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
  await start(LOCKED);
  // An equal configuration is dropped by comparing its JSON, so blurring isn't set a second time.
  change({ ...LOCKED });
  expect(device.blur).toHaveBeenCalledExactlyOnceWith(false);
  // Blurring changes during the prompt, while the lock waits for the retry after 500 ms.
  change({ ...LOCKED, vendor: '', blurApplicationScreen: 'true' });
  expect(device.blur).toHaveBeenLastCalledWith(true);
  expect(managed.vendor).toBe('Acme');

  answer(true);
  // 400 ms are too few for the retry; the next 100 complete the 500.
  await vi.advanceTimersByTimeAsync(400);
  expect(device.authenticate).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(100);
  expect(device.authenticate).toHaveBeenCalledTimes(2);

  // An empty configuration still switches blurring off, because one was in force before.
  change({});
  expect(managed.isLockRequired()).toBe(false);
  expect(device.blur).toHaveBeenLastCalledWith(false);
});
