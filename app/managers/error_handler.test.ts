/*
 * Sends a series of errors through the global handler that `ErrorHandlerSingleton` installs, and
 * checks which are reported, which open the alert and what its button does. The error utilities
 * and the alert queue are test doubles that record state, while navigation, calls, reports and the
 * restart are mocked. The order of the errors matters: those that must stay silent come first, so
 * that the alert found later can only stem from the first one that may open it.
 */
import { restartApp } from '@platform/device/window_pause';
import { alertQueue } from '@platform/react_native/alert';
import { ErrorUtils } from '@platform/react_native/error_utils';
import { afterEach, expect, test, vi } from 'vitest';
import { leaveAnyCall } from '@/calls/calls';
import { dismissAllModals, dismissAllOverlays } from '@/navigation/navigation';
import { captureUncaughtException } from './crash_reports';
import { ErrorHandlerSingleton } from './error_handler';

vi.mock('@platform/device/window_pause');
vi.mock('@/navigation/navigation');
vi.mock('@/utils/log');
vi.mock('@/calls/calls');
vi.mock('./crash_reports');

afterEach(() => {
  ErrorUtils.reset();
  alertQueue.reset();
  vi.unstubAllGlobals();
});

test('a fatal error is told once and ends a call, and the app can begin anew', async () => {
  // biome-ignore lint/plugin: the value of a global.
  vi.stubGlobal('__DEV__', false);
  // The handler is installed only where `__DEV__` is false, so the global must be replaced before
  // this call.
  ErrorHandlerSingleton.initializeErrorHandling();
  const handler = ErrorUtils.getGlobalHandler();
  const fail = (error: unknown, { isFatal }: { isFatal: boolean }) => handler(error, isFatal);
  fail(new Error('lost'), { isFatal: false });
  fail('not an error', { isFatal: true });
  const damage = Object.assign(new Error('malformed'), { resultCode: 11 });
  fail(damage, { isFatal: true }); // others tell of it, with a way out
  expect(alertQueue.first()).toBeUndefined();
  expect(leaveAnyCall).not.toHaveBeenCalled();
  fail(new Error('broken'), { isFatal: true });
  expect(leaveAnyCall).toHaveBeenCalled();
  // The alert is still open, so this error is reported but opens no second one.
  fail(new Error('broken, too'), { isFatal: true });
  // The error 'lost' is missing here because it wasn't fatal.
  expect(vi.mocked(captureUncaughtException).mock.calls).toEqual([
    ['not an error', { isFatal: true }],
    [damage, { isFatal: true }],
    [new Error('broken'), { isFatal: true }],
    [new Error('broken, too'), { isFatal: true }],
  ]);

  const alert = alertQueue.first();
  expect(alert?.title).toBe('Unexpected error occurred');
  // The parts are joined by two line breaks. The third one before "broken" belongs to the
  // description.
  expect(alert?.message).toMatch(/^\nTap relaunch .*\n\n\nbroken\n\nError: broken\n +at /);
  if (alert?.buttons[0]) alertQueue.answer(alert, alert.buttons[0]);
  expect(alertQueue.first()).toBeUndefined();
  // The restart follows two awaited dismissals, so it comes some time after the press.
  await expect.poll(() => vi.mocked(restartApp).mock.calls).toHaveLength(1);
  expect(dismissAllModals).toHaveBeenCalledOnce();
  expect(dismissAllOverlays).toHaveBeenCalledOnce();
});
