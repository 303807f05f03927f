import { Notifications } from '@platform/notifications/notifications';
import { AppState } from '@platform/react_native/app_state';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { storeDeviceToken } from '@/actions/local/global';
import { logDebug } from '@/utils/log';
import { PushNotificationsSingleton as manager } from './push_notifications';

vi.mock('@/actions/local/global');
vi.mock('@/utils/log');

const process = vi.fn(async () => {});
const complete = vi.fn();
const listen = vi.spyOn(Notifications, 'addListener');
const state = vi.spyOn(AppState, 'currentState', 'get').mockReturnValue('active');

beforeEach(() => {
  manager.setUp(process);
  manager.init();
});
afterEach(() => {
  manager.reset();
  Notifications.reset();
  vi.clearAllMocks();
});

/** Calls the app's listener for an event of the device. */
function report(event: string, ...values: unknown[]) {
  const [, listener] = listen.mock.calls.findLast(([name]) => name === event) ?? [];
  Reflect.apply(listener ?? vi.fn(), undefined, values);
}
const message = (payload = {}) => ({ identifier: 'n1', title: '', body: '', payload: { type: 'message', ...payload } });

test('the first token of a run is kept, and no log has it', () => {
  report('registered', { deviceToken: 'secret' });
  report('registered', { deviceToken: 'later' });
  expect(storeDeviceToken).toHaveBeenCalledExactlyOnceWith('android_rn-v2:secret');
  expect(JSON.stringify(vi.mocked(logDebug).mock.calls)).not.toContain('secret');
});

test('who asks for the token while the device registers gets it, and the person is asked nothing', async () => {
  const ask = vi.spyOn(Notifications, 'requestPermission');
  let finish = () => {};
  vi.spyOn(Notifications, 'register').mockReturnValueOnce(
    new Promise((resolve) => {
      finish = resolve;
    }),
  );
  vi.spyOn(Notifications, 'serverMark').mockResolvedValue('-mark');
  void manager.registerIfNeeded();
  const token = manager.getDeviceTokenFor('https://chat.example.com');
  await new Promise((resolve) => setTimeout(resolve));
  report('registered', { deviceToken: 'secret' });
  finish();
  expect(await token).toBe('android_rn-v2:secret-mark');
  expect(ask).not.toHaveBeenCalled();
});

test.each([
  ['receivedInForeground', 'active', { foreground: true, userInteraction: false }],
  ['receivedInForeground', 'background', { foreground: false, userInteraction: false }],
  ['receivedInForeground', 'inactive', undefined],
  ['receivedInBackground', 'background', { foreground: false, userInteraction: false }],
  ['opened', 'active', { foreground: false, userInteraction: true }],
] as const)('%s while the app is %s', (event, current, expected) => {
  state.mockReturnValue(current);
  report(event, message(), complete);
  expect(process.mock.calls).toEqual(expected ? [[expect.objectContaining(expected)]] : []);
  expect(complete).toHaveBeenCalledOnce();
  state.mockReturnValue('active');
});

test('what may be forged is dropped, and a call rings by itself', () => {
  for (const event of ['receivedInForeground', 'receivedInBackground']) {
    report(event, message({ verified: 'false' }), complete);
  }
  expect([process, complete].map(({ mock }) => mock.calls)).toEqual([[], []]);

  report('receivedInForeground', message({ message: '\u200bann is inviting you to a call' }), complete);
  report('receivedInForeground', message({ message: 'ann is inviting you to a call' }), complete);
  expect(complete.mock.calls.map(([{ sound }]) => sound)).toEqual([false, true]);
});
