/*
 * Checks the login helpers with hand-written configs and error objects, so no server or screen is
 * involved. Label cases build up from an empty config to all three login methods, and error cases
 * cover both where an id sits and whether a message exists.
 */
import { createIntl } from 'react-intl';
import { expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { asksForToken, getLoginErrorMessage, loginIdLabel } from './sign_in';

const intl = getIntlShape('en');
/**
 * The flags are the text 'true', which is what `loginIdLabel` compares with. Cases spread these
 * fragments together.
 */
const [email, username, ldap] = [
  { EnableSignInWithEmail: 'true' },
  { EnableSignInWithUsername: 'true' },
  { EnableLdap: 'true' },
];

test.each([
  [{}, ''],
  [email, 'Email'],
  [{ ...email, ...username }, 'Email or Username'],
  [{ ...email, ...username, ...ldap }, 'Email, Username or AD/LDAP Username'],
  [{ ...username, ...ldap, LdapLoginFieldName: 'Badge' }, 'Username or Badge'],
])('a server with %j takes "%s"', (config, label) => expect(loginIdLabel(config, intl)).toBe(label));

test.each([
  ['fr', 'E-mail ou nom'],
  ['de', 'E-mail ou Nom'],
])('a label in "%s" reads "%s"', (locale, label) => {
  // Both locales share these texts, so the locale alone decides whether "Nom" becomes "nom".
  const messages = { 'login.email': 'E-mail', 'login.or': 'ou', 'login.username': 'Nom' };
  expect(loginIdLabel({ ...email, ...username }, createIntl({ locale, messages }))).toBe(label);
});

test('a code is asked for by either id, also where the error only wraps it', () => {
  // The id sits one level down, in `details`, and the outer object has none.
  const error = { message: 'No', details: { server_error_id: 'ent.mfa.validate_token.authenticate.app_error' } };
  expect(asksForToken({ failed: true, error })).toBe(true);
  expect(asksForToken({ failed: false, error })).toBe(false);
  expect(asksForToken({ failed: true, error: { server_error_id: 'other' } })).toBe(false);
});

test.each([
  [{ server_error_id: 'api.user.login.invalid_credentials_email_username', message: 'x' }, /combination is incorrect/],
  [{ server_error_id: 'other' }, /combination is incorrect/],
  [
    { server_error_id: 'other', message: 'Locked out', details: { message: 'for an hour' } },
    /^Locked out; for an hour$/,
  ],
])('%j reads %s', (error, text) => expect(getLoginErrorMessage(error, intl)).toMatch(text));
