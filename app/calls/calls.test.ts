/*
 * Tests the gateway that queues work until the calls code has loaded, and the rules by which
 * locks, sessions and closing pages act on a call. Calls code made with `callsCodeWith` is handed
 * to `registerCalls`, so the tests see which of its functions run and in what order. The queue and
 * the loaded code live in the module under test, so they are cleared after each test.
 */
import { Navigation } from '@platform/navigation/navigation';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { Screens } from '@/constants';
import { Events } from '@/constants/events';
import { WebsocketEvents } from '@/constants/websocket_events';
import { openTestStorage } from '@/database/testing/test_storage';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import {
  CallsManager,
  handleCallEvent,
  hasCallEndedWithPage,
  leaveCallWithPage,
  loadConfigAndCalls,
  registerCalls,
} from './calls';
import { callsCodeWith, newCurrentCall, resetCallsStores } from './testing/test_calls';

vi.mock('@platform/react_native/app_state');
vi.mock('@/database/engine/windows');
vi.mock('@/navigation/navigation');
vi.mock('@/utils/log');

const hear = (event: string, seq: number) => handleCallEvent('server', { event, seq, data: {}, broadcast: {} });

afterEach(() => registerCalls(undefined));

test('what comes before the code of calls waits for it and keeps its order, though a handler fails', async () => {
  const begun: unknown[] = [];
  const code = callsCodeWith({
    loadConfigAndCalls: () => begun.push('load'),
    handleCallEvent(_serverUrl, { seq }) {
      begun.push(seq);
      throw new Error('malformed');
    },
  });
  const load = vi.fn(async () => code);
  registerCalls(load);
  // Without the prefix of the calls plugin, an event is neither queued nor a reason to load the
  // code.
  hear('custom_another_plugin', 0);
  expect(load).not.toHaveBeenCalled();

  hear(WebsocketEvents.CALLS_CALL_START, 1);
  loadConfigAndCalls('server', 'me');
  hear(WebsocketEvents.CALLS_USER_JOINED, 2);
  // Both events throw, yet what follows them still runs, since each piece of work has its errors
  // caught on its own.
  await expect.poll(() => begun).toEqual([1, 'load', 2]);
  hear(WebsocketEvents.CALLS_CALL_END, 3);
  // Once the code is there, work begins within the call itself, so this needs no polling.
  expect(begun).toEqual([1, 'load', 2, 3]);
});

test('a call is muted by a lock, closes its screen for that of its own server, and ends with the session, app and page', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  onTestFinished(resetCallsStores);
  const page = new EventTarget();
  // Has to come before `initialize`, which adds the pagehide listener. The listener then lands on
  // `page`, where the test can fire the event.
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  const code = callsCodeWith({ endServerCalls: vi.fn(), leaveCall: vi.fn(), muteMyself: vi.fn() });
  registerCalls(async () => code);
  CallsManager.initialize();
  // A logout is passed on only if the code is loaded or work is waiting, so this request has to
  // come first.
  loadConfigAndCalls('left', 'me');
  DeviceEventEmitter.emit(Events.SERVER_LOGOUT, { serverUrl: 'left' });
  DeviceEventEmitter.emit(Events.SESSION_EXPIRED, 'expired');
  await expect.poll(() => vi.mocked(code.endServerCalls).mock.calls).toEqual([['left'], ['expired']]);
  Navigation.setLocked('test', true);
  expect(code.muteMyself).toHaveBeenCalledOnce();
  Navigation.setLocked('test', false);
  expect(code.muteMyself).toHaveBeenCalledOnce();

  // In the first round biometrics are off, so coming back closes nothing, which the check in the
  // second round confirms. In the second, six minutes in the background still change nothing until
  // the app is active again.
  for (const biometrics of ['false', 'true']) {
    const config = { MobileEnableBiometrics: biometrics };
    SecurityManagerSingleton.addServer('another', { config, authenticated: true });
    newCurrentCall({ serverUrl: 'another', channelId: 'dev' }, 'me');
    await SecurityManagerSingleton.onAppStateChange('background');
    vi.advanceTimersByTime(360_000);
    expect([vi.mocked(popTopScreen).mock.calls, vi.mocked(code.muteMyself).mock.calls.length]).toEqual([[], 1]);
    await SecurityManagerSingleton.onAppStateChange('active');
  }
  expect(popTopScreen).toHaveBeenCalledExactlyOnceWith(Screens.CALL);
  expect(code.muteMyself).toHaveBeenCalledTimes(2);

  page.dispatchEvent(new Event('pagehide'));
  expect(code.leaveCall).toHaveBeenCalledExactlyOnceWith();
  Navigation.exitApp();
  expect(code.leaveCall).toHaveBeenCalledTimes(2);
});

test('whichever window comes next says once that a call has ended, but not hours later', () => {
  openTestStorage();
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  onTestFinished(resetCallsStores);
  leaveCallWithPage();
  expect(hasCallEndedWithPage()).toBe(false);
  newCurrentCall({ serverUrl: 'server', channelId: 'dev' }, 'me');
  leaveCallWithPage();
  expect([hasCallEndedWithPage(), hasCallEndedWithPage()]).toEqual([true, false]);
  leaveCallWithPage();
  // An hour is more than the ten minutes for which the note counts as news.
  vi.advanceTimersByTime(3_600_000);
  expect(hasCallEndedWithPage()).toBe(false);
});

test('code that could not be loaded is asked for again', async () => {
  const code = callsCodeWith({ loadConfigAndCalls: vi.fn() });
  // The first load fails and its work is dropped, so the poll has to repeat the request until one
  // reaches the code.
  registerCalls(vi.fn(async () => code).mockRejectedValueOnce(new Error('offline')));
  const isCalled = () => {
    loadConfigAndCalls('server', 'me');
    return vi.mocked(code.loadConfigAndCalls).mock.calls.length > 0;
  };
  await expect.poll(isCalled).toBe(true);
});
