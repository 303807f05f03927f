import { loadPatiently } from '@platform/device/load_patiently';
import { Navigation } from '@platform/navigation/navigation';
import { showWhole } from '@platform/navigation/whole_view';
import { alertQueue } from '@platform/react_native/alert';
import { afterEach, expect, test, vi } from 'vitest';
import { isInCall } from '@/calls/calls';
import { Screens } from '@/constants';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { offerUpdate } from './update_offer';

vi.mock('@/calls/calls');

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  NavigationStoreSingleton.reset();
});

test('a new version waits for the end of a call, a login and a start, and the newest of several is started', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { activeElement: null, documentElement: { lang: 'en' } });
  const start = vi.fn();
  vi.mocked(isInCall).mockReturnValue(true);
  void offerUpdate(() => start('second'));
  void offerUpdate(() => start('third'));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(alertQueue.first()).toBeUndefined();

  await Navigation.setRoot({ name: Screens.LOGIN });
  vi.mocked(isInCall).mockReturnValue(false);
  await vi.advanceTimersByTimeAsync(2000);
  expect(alertQueue.first()).toBeUndefined();

  void showWhole(new Promise(() => {}));
  NavigationStoreSingleton.reset();
  await vi.advanceTimersByTimeAsync(2000);
  expect(alertQueue.first()).toBeUndefined();

  await vi.advanceTimersByTimeAsync(2000);
  const alert = alertQueue.first();
  const button = alert?.buttons.find(({ text }) => text === 'Start it');
  if (alert && button) alertQueue.answer(alert, button);
  expect(start.mock.calls).toEqual([['third']]);
  expect(alertQueue.first()).toBeUndefined();
});

test('a login that waits for code which the host no longer has is offered the new version', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { activeElement: null, documentElement: { lang: 'en' } });
  vi.mocked(isInCall).mockReturnValue(false);
  await Navigation.setRoot({ name: Screens.LOGIN });
  void offerUpdate(() => {});
  await vi.advanceTimersByTimeAsync(2000);
  expect(alertQueue.first()).toBeUndefined();

  loadPatiently(() => Promise.reject(new TypeError('Failed to fetch'))).catch(() => {});
  await vi.advanceTimersByTimeAsync(1000);
  expect(alertQueue.first()).toBeUndefined(); // a single failure is no reason to disturb them
  await vi.advanceTimersByTimeAsync(2000);
  expect(alertQueue.first()?.title).toBe('A new version is ready');
});
