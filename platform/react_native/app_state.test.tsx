/*
 * Plays a page's focus, visibility and error events to `AppState` and `ErrorUtils`. The modules
 * keep their listeners and handler between tests, so both are reset after each one, along with the
 * mocks.
 */
import { AppState, ErrorUtils } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { AppState as ownAppState } from './app_state';
import { ErrorUtils as ownErrorUtils } from './error_utils';

afterEach(() => {
  vi.restoreAllMocks();
  ownAppState.reset();
  ownErrorUtils.reset();
});

test('a page that loses the focus, is hidden and left says so once each', () => {
  const log: string[] = [];
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('visible');
  // If the page is watched already, this brings the remembered state in line with the mocks.
  // Otherwise the first `addEventListener` reads them.
  window.dispatchEvent(new Event('focus'));
  AppState.addEventListener('change', (state) => log.push(state));
  AppState.addEventListener('blur', () => log.push('blur'));
  AppState.addEventListener('focus', () => log.push('focus'));

  hasFocus.mockReturnValue(false);
  window.dispatchEvent(new Event('blur'));
  visibility.mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  window.dispatchEvent(new Event('pagehide'));
  // The blur leaves the state "active", so only "blur" is told. Hiding then gives "background",
  // and "pagehide" finds nothing new.
  expect([log.splice(0), AppState.currentState]).toEqual([['blur', 'background'], 'background']);

  visibility.mockReturnValue('visible');
  hasFocus.mockReturnValue(true);
  window.dispatchEvent(new Event('pageshow'));
  window.dispatchEvent(new Event('focus'));
  // "pageshow" already reports both changes, so the "focus" event after it adds nothing.
  expect(log).toEqual(['active', 'focus']);
});

test('uncaught errors are fatal, lost promises are not, and notices of the browser are no errors', () => {
  const handler = vi.fn();
  ErrorUtils.setGlobalHandler(handler);
  const [error, reason] = [new Error('uncaught'), new Error('lost')];
  window.dispatchEvent(new ErrorEvent('error', { error }));
  // Without an `error` in its options, the event's `error` is null, and the handler isn't called.
  window.dispatchEvent(new ErrorEvent('error', { message: 'ResizeObserver loop' }));
  const promise = Promise.resolve();
  window.dispatchEvent(new PromiseRejectionEvent('unhandledrejection', { promise, reason }));
  expect(handler.mock.calls).toEqual([
    [error, true],
    [reason, false],
  ]);
});
