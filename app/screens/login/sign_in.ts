/*
 * Turns a server's config into the label of the login field, and a failed login into either a
 * request for a code or a message. Callers should try `asksForToken` first, since
 * `getLoginErrorMessage` words a missing code like other errors.
 */
import type { IntlShape } from 'react-intl';
import type { login } from '@/actions/remote/session';
import { t } from '@/i18n/messages';
import type { ApiClientConfig } from '@/types/config';
import { getFullErrorMessage, getServerError, isErrorWithMessage, isServerError } from '@/utils/server/client_error';

const MFA_EXPECTED_ERRORS = [
  'mfa.validate_token.authenticate.app_error',
  'ent.mfa.validate_token.authenticate.app_error',
];

type SignInResult = Awaited<ReturnType<typeof login>>;

export const asksForToken = ({ error, failed }: SignInResult) =>
  failed && MFA_EXPECTED_ERRORS.includes(getServerError(error) ?? '');

export function getLoginErrorMessage(error: unknown, intl: IntlShape) {
  // A server error without a message gets the general text, whatever its id. `{ server_error_id:
  // 'other', message: 'Locked out' }` keeps its own words.
  const isWrong =
    isServerError(error) &&
    (error.server_error_id === 'api.user.login.invalid_credentials_email_username' || !isErrorWithMessage(error));
  return isWrong ? intl.formatMessage(WRONG) : getFullErrorMessage(error, intl);
}

/** The label of the login field. It names what the server accepts: "Email, Username or AD/LDAP Username". */
export function loginIdLabel(config: ApiClientConfig, intl: IntlShape) {
  const email = config.EnableSignInWithEmail === 'true' && intl.formatMessage(EMAIL);
  const username = intl.formatMessage(USERNAME);
  // Each entry is a text or `false`, and the order here is the order in the label. An empty
  // `LdapLoginFieldName` falls back to the translated name.
  const names = [
    email,
    config.EnableSignInWithUsername === 'true' && (email ? withinLabel(username, intl) : username),
    config.EnableLdap === 'true' && (config.LdapLoginFieldName || intl.formatMessage(LDAP_USERNAME)),
  ].filter((name) => name !== false);
  // Taking the last name out leaves those to be joined by commas: three give "A, B or C", one
  // stands alone and none gives "".
  const last = names.pop() ?? '';
  return names.length ? `${names.join(', ')} ${intl.formatMessage(OR)} ${last}` : last;
}

/** Within a label, only English titles and German nouns keep their capital. */
const withinLabel = (name: string, { locale }: IntlShape) =>
  /^(en|de)\b/.test(locale) ? name : name.charAt(0).toLocaleLowerCase(locale) + name.slice(1);

const WRONG = {
  id: t('login.invalid_credentials'),
  defaultMessage: 'The email and password combination is incorrect',
};
const EMAIL = { id: t('login.email'), defaultMessage: 'Email' };
const USERNAME = { id: t('login.username'), defaultMessage: 'Username' };
const LDAP_USERNAME = { id: t('login.ldapUsername'), defaultMessage: 'AD/LDAP Username' };
const OR = { id: t('login.or'), defaultMessage: 'or' };
