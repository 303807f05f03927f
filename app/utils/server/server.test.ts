/*
 * Checks the sign-in choices, the supported versions, the upgrade alert and the sorting of
 * servers. The alerts land in a shared queue, which the tests read.
 */
import { alertQueue } from '@platform/react_native/alert';
import { afterEach, expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { isSupportedServer, loginOptions, sortServersByDisplayName, unsupportedServer } from './server';

// The queue outlives a test, so an alert that was left open would be the first one in the next
// test.
afterEach(alertQueue.reset);

// The second row names OpenID before GitLab but expects GitLab first. In the third, "TRUE" doesn't
// count as "true".
test.each([
  [{ EnableSaml: 'true', SamlLoginButtonText: 'Enter' }, ['SAML'], false],
  [{ EnableSignUpWithOpenId: 'true', EnableSignUpWithGitLab: 'true', EnableLdap: 'true' }, ['GITLAB', 'OPENID'], true],
  [{ EnableSaml: 'TRUE', EnableSignInWithEmail: 'false' }, [], false],
])('%j offers %j, and a form: %j', (config, enabledSSOs, hasLoginForm) => {
  expect(loginOptions(config)).toMatchObject({ enabledSSOs, numberSSOs: enabledSSOs.length, hasLoginForm });
});

test.each([
  ['9.10.9', false],
  ['9.11.0', true],
  ['10.0.0', true],
])('a server of version %s is supported: %j', (version, expected) => {
  expect(isSupportedServer(version)).toBe(expected);
});

test('administrators alone are told that their server is too old, and have to answer', () => {
  unsupportedServer('Harbour', getIntlShape(), { isSystemAdmin: false });
  expect(alertQueue.first()).toBeUndefined();
  unsupportedServer('Harbour', getIntlShape(), { isSystemAdmin: true });
  const alert = alertQueue.first();
  expect(alert?.message).toMatch(/Harbour.*9\.11\.0/);
  // The alert isn't cancelable, so this attempt must leave it in its place.
  if (alert) alertQueue.dismiss(alert);
  expect(alertQueue.first()).toBe(alert);
});

test('a server without a name of its own stands among the others as it is shown', () => {
  // Only the first name equals the url, so it is compared as "Default Server", between "crew" and
  // "Room 2".
  const names = ['https://a.example', 'Room 10', 'Åland', 'Room 2', 'Zoo', 'crew'];
  const servers = names.map((displayName) => ({ displayName, url: 'https://a.example' }));
  const sorted = sortServersByDisplayName(servers, getIntlShape('en'));
  expect(sorted.map(({ displayName }) => displayName)).toEqual([
    'Åland',
    'crew',
    'https://a.example',
    'Room 2',
    'Room 10',
    'Zoo',
  ]);
});
