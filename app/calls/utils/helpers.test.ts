/*
 * Checks the small helpers of calls: versions, colours, ICE servers, a call's post and the alert
 * for ending a call. All but the last are tested as plain functions with tables of input and
 * result. The alert test replaces the platform, presses a button in the alert queue and awaits the
 * answer, so it relies on the clean-up after each test.
 */
import { alertQueue } from '@platform/react_native/alert';
import { Platform } from '@platform/react_native/platform';
import { afterEach, expect, test, vi } from 'vitest';
import { Preferences } from '@/constants';
import { getIntlShape } from '@/i18n/messages';
import { endCallConfirmationAlert } from './alerts';
import { getICEServersConfigs } from './config';
import { getCallPropsFromPost } from './post';
import { EndCallReturn } from './records';
import { hexToRGB, makeCallsTheme } from './theme';
import { hasDCSignalingLockSupport } from './version';

// The alert queue and the spy on `Platform.OS` outlive a test. Without this, `first()` could find
// the alert of an earlier row.
afterEach(() => {
  vi.restoreAllMocks();
  alertQueue.reset();
});

// 1.10.0 is above 1.7.0 only if the parts are compared as numbers. A release candidate ranks below
// its release, and "1.7" fails the strict check for lack of a third part.
test.each([
  [{ version: '1.7.0' }, true],
  [{ version: 'dev-5' }, true],
  [{ version: '1.10.0', vodo_version: '1.1.0' }, true],
  [{ version: '1.7.0', vodo_version: '1.0.9' }, false],
  [{ version: '1.7.0-rc1' }, false],
  [{ version: '1.7' }, false],
  [{}, false],
])('plug-in %j locks its signalling: %s', (version, locks) => expect(hasDCSignalingLockSupport(version)).toBe(locks));

// For #1e325c, or 30, 50, 92, the hue is 221 and the saturation 51 %. At 16 % lightness that gives
// 20, 33, 62, and the badge adds 41 to each part. White has no saturation, so it becomes the grey
// 41. Text that is no colour falls back to the default sidebar.
test.each([
  ['#1e325c', 'rgb(20,33,62)', 'rgb(61,74,103)'],
  ['rgb(30,50,92)', 'rgb(20,33,62)', 'rgb(61,74,103)'],
  ['#fff', 'rgb(41,41,41)', 'rgb(82,82,82)'],
  ['#f00080', 'rgb(82,0,44)', 'rgb(123,41,85)'],
  ['no colour', 'rgb(20,33,62)', 'rgb(61,74,103)'],
])('a sidebar in %s gives calls %s', (sidebarBg, callsBg, callsBadgeBg) =>
  expect(makeCallsTheme({ ...Preferences.THEMES.onyx, sidebarBg })).toMatchObject({ callsBg, callsBadgeBg }),
);

test('a colour in hexadecimal is read whole or not at all', () => {
  expect(hexToRGB('#1E325c')).toEqual({ r: 30, g: 50, b: 92 });
  // "1e325cc" is as long as a valid colour, so it fails only for its missing "#". `toThrow(text)`
  // also checks that the message quotes the input.
  for (const text of ['#fff', '1e325cc', '#1e325g']) expect(() => hexToRGB(text)).toThrow(text);
});

test('bare addresses of ICE servers count only without whole entries', () => {
  const whole = [{ urls: ['turn:a'], username: 'me' }];
  expect(getICEServersConfigs({ ICEServers: ['stun:b'], ICEServersConfigs: whole })).toEqual(whole);
  expect(getICEServersConfigs({ ICEServers: ['stun:b'], ICEServersConfigs: [] })).toEqual([{ urls: ['stun:b'] }]);
});

test('what a call’s post holds of the wrong kind counts as empty', () => {
  const recordings = { a: { file_id: 'f', post_id: 'p' } };
  const transcriptions = { a: { file_id: 'f', post_id: 'p', tr_id: 1 } };
  // One bad element spoils its whole collection: the 2 empties `participants`, and the numeric
  // `tr_id` empties `transcriptions`, while the same job without it is kept.
  const props = { title: {}, start_at: 5, end_at: '6', participants: ['ann', 2], recordings, transcriptions };
  expect(getCallPropsFromPost({ props })).toEqual({ ...getCallPropsFromPost({}), start_at: 5, recordings });
});

test.each([
  ['ios', true, 'Cancel, End call for everyone, Leave call', EndCallReturn.LeaveCall],
  ['android', true, 'Cancel, Leave call, End call for everyone', EndCallReturn.EndCall],
  ['android', false, 'Cancel, Leave call', EndCallReturn.LeaveCall],
] as const)('on %s, with ending offered: %s, the choices are %s', async (os, mayEnd, texts, last) => {
  vi.spyOn(Platform, 'OS', 'get').mockReturnValue(os);
  // Not awaited yet, because the promise is answered by the button pressed below; awaiting it here
  // would hang.
  const answer = endCallConfirmationAlert(getIntlShape('en'), { showEndForEveryone: mayEnd });
  const buttons = alertQueue.first()?.buttons ?? [];
  expect(buttons.map(({ text }) => text).join(', ')).toBe(texts);
  buttons.at(-1)?.onPress?.();
  expect(await answer).toBe(last);
});
