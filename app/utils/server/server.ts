/*
 * Turns a server's configuration into sign-in choices, checks its version, sorts servers and shows
 * alerts about them. The functions keep no state between calls. Those that show an alert return at
 * once, and the user's answer comes later through a button's `onPress`. Logging out and removing
 * are left to the caller's `onConfirm`, so nothing has happened to the server when these functions
 * return.
 */
import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { Sso } from '@/constants';
import { BuildConfig } from '@/constants/build_config';
import { FULL_VERSION, MAJOR_VERSION, MIN_VERSION, PATCH_VERSION } from '@/constants/supported_server';
import type { ServersModel } from '@/database/models/server';
import { t } from '@/i18n/messages';
import type { ApiClientConfig } from '@/types/config';
import { collator } from '@/utils/text/collator';
import { openLinkOrAlert } from '@/utils/url/open_link';
import { getErrorMessage } from './client_error';
import { isMinimumServerVersion } from './version';

/**
 * These names are both the keys of `ssoOptions` and the entries of `enabledSSOs`, so an entry can
 * be used to look up its option.
 */
export type SsoType = 'SAML' | 'GITLAB' | 'GOOGLE' | 'OFFICE365' | 'OPENID';

interface SsoOption {
  /**
   * False unless the configuration has exactly "true" for the setting. The option itself is there
   * in either case.
   */
  enabled: boolean;
  /** The text that the server wants on the sign-in button. */
  text?: string;
}

export type SsoOptions = Record<SsoType, SsoOption>;

type NamedServer = Pick<ServersModel, 'displayName' | 'url'>;

/**
 * The order here is the order of `enabledSSOs`. A type that is missing here would never be
 * offered, even with its option enabled, and the compiler wouldn't notice.
 */
const SSO_TYPES: SsoType[] = [Sso.SAML, Sso.GITLAB, Sso.GOOGLE, Sso.OFFICE365, Sso.OPENID];

const SUPPORT_POLICY = `${BuildConfig.WebsiteURL}/release-life-cycle`;

/** The ways to sign in that the server's configuration allows. */
export function loginOptions(config: ApiClientConfig) {
  // The configuration holds its flags as strings, so a plain truth test would take "false" for
  // true. A missing setting counts as off.
  const isOn = (setting: string) => config[setting] === 'true';
  // The record type demands an entry for each `SsoType`, so a new type without one doesn't
  // compile.
  const ssoOptions: SsoOptions = {
    SAML: { enabled: isOn('EnableSaml'), text: config.SamlLoginButtonText },
    GITLAB: { enabled: isOn('EnableSignUpWithGitLab') },
    GOOGLE: { enabled: isOn('EnableSignUpWithGoogle') },
    OFFICE365: { enabled: isOn('EnableSignUpWithOffice365') },
    OPENID: { enabled: isOn('EnableSignUpWithOpenId'), text: config.OpenIdButtonText },
  };
  // With GitLab and OpenID on, this gives ['GITLAB', 'OPENID'], whatever the order of the settings
  // in the configuration.
  const enabledSSOs = SSO_TYPES.filter((type) => ssoOptions[type].enabled);
  // One of the three is enough, since they share a single form.
  const hasLoginForm = ['EnableSignInWithEmail', 'EnableSignInWithUsername', 'EnableLdap'].some(isOn);
  return { ssoOptions, enabledSSOs, numberSSOs: enabledSSOs.length, hasLoginForm };
}

/**
 * The first part that differs decides: against 9.11.0, "10.0.0" passes by its 10, and "9.10.9"
 * fails by its second part. An empty version isn't supported.
 */
export const isSupportedServer = (version: string) =>
  isMinimumServerVersion(version, MAJOR_VERSION, MIN_VERSION, PATCH_VERSION);

/** Sorts the list itself. A server without a name is sorted as "Default Server", the name under which it is shown. */
export function sortServersByDisplayName<Server extends NamedServer>(servers: Server[], intl: IntlShape) {
  // `compare` can be taken out of its collator, because it doesn't depend on `this`.
  const { compare } = collator(intl.locale);
  const unnamed = intl.formatMessage({ id: t('servers.default'), defaultMessage: 'Default Server' });
  // A server counts as unnamed when its display name is the same as its url, not when the name is
  // empty.
  const nameOf = ({ displayName, url }: NamedServer) => (displayName === url ? unnamed : displayName);
  // Returns the same array that was passed in, so a caller that needs the old order has to copy it
  // first.
  return servers.sort((a, b) => compare(nameOf(a), nameOf(b)));
}

/**
 * Shows `logoutQuestion` as a native alert. `onConfirm` runs only when the user presses the
 * confirming button.
 */
export function alertServerLogout(displayName: string, onConfirm: () => void, intl: IntlShape) {
  const { title, text, cancel, confirm } = logoutQuestion(displayName, intl);
  // The question comes without handlers, so the confirming button is copied here with one added.
  Alert.alert(title, text, [cancel, { ...confirm, onPress: onConfirm }]);
}

/** What the user is asked before every logout: it names the server and warns that its data goes. */
export function logoutQuestion(displayName: string, intl: IntlShape) {
  const title = {
    id: t('server.logout.alert_title'),
    defaultMessage: 'Are you sure you want to log out of {displayName}?',
  };
  const description = {
    id: t('server.logout.alert_description'),
    defaultMessage: 'All associated data will be removed',
  };
  const confirm = { id: t('servers.logout'), defaultMessage: 'Log out' };
  // Holds only texts and styles, so it can be shown by other means than an alert. `as const` keeps
  // the style a literal, which the type of the alert's buttons requires.
  return {
    title: intl.formatMessage(title, { displayName }),
    text: intl.formatMessage(description),
    cancel: cancelButton(intl),
    confirm: { text: intl.formatMessage(confirm), style: 'destructive' as const },
  };
}

/**
 * Works like `alertServerLogout`, but its text also says that the server leaves the list.
 */
export function alertServerRemove(displayName: string, onConfirm: () => void, intl: IntlShape) {
  const title = {
    id: t('server.remove.alert_title'),
    defaultMessage: 'Are you sure you want to remove {displayName}?',
  };
  const description = {
    id: t('server.remove.alert_description'),
    defaultMessage: 'This will remove it from your list of servers. All associated data will be removed',
  };
  const confirm = { id: t('servers.remove'), defaultMessage: 'Remove' };
  Alert.alert(intl.formatMessage(title, { displayName }), intl.formatMessage(description), [
    cancelButton(intl),
    { text: intl.formatMessage(confirm), style: 'destructive', onPress: onConfirm },
  ]);
}

export function alertServerAlreadyConnected(intl: IntlShape) {
  const text = {
    id: t('mobile.server_identifier.exists'),
    defaultMessage: 'You are already connected to this server.',
  };
  // The first argument is the title, so the text has to come second. Without a list of buttons,
  // the platform adds one to close the alert.
  Alert.alert('', intl.formatMessage(text));
}

/**
 * Takes whatever was caught: `getErrorMessage` makes the text below the fixed title from it.
 */
export function alertServerError(intl: IntlShape, error: unknown) {
  const title = { id: t('server.websocket.unreachable'), defaultMessage: 'Server is unreachable.' };
  Alert.alert(intl.formatMessage(title), getErrorMessage(error, intl));
}

/** Alerts that the server's version isn't supported. Only administrators are told: nobody else can upgrade it. */
export function unsupportedServer(
  serverDisplayName: string,
  intl: IntlShape,
  { isSystemAdmin }: { isSystemAdmin: boolean },
) {
  if (!isSystemAdmin) return;
  const title = { id: t('mobile.server_upgrade.title'), defaultMessage: 'Server upgrade required' };
  const description = {
    id: t('server_upgrade.alert_description'),
    defaultMessage:
      'Your server, {serverDisplayName}, is running an unsupported server version. Users will be exposed to compatibility issues that cause crashes or severe bugs breaking core functionality of the app. Upgrading to server version {supportedServerVersion} or later is required.',
  };
  const dismiss = { id: t('server_upgrade.dismiss'), defaultMessage: 'Dismiss' };
  const learnMore = { id: t('server_upgrade.learn_more'), defaultMessage: 'Learn More' };
  // Wrapped in a function, so that the link opens on a press and not while the alert is being
  // built.
  const openPolicy = () => openLinkOrAlert(intl, SUPPORT_POLICY);
  // `cancelable: false` leaves the two buttons as the only way out. The first has no handler and
  // just closes the alert.
  Alert.alert(
    intl.formatMessage(title),
    intl.formatMessage(description, { serverDisplayName, supportedServerVersion: FULL_VERSION }),
    [
      { text: intl.formatMessage(dismiss), style: 'default' },
      { text: intl.formatMessage(learnMore), style: 'cancel', onPress: openPolicy },
    ],
    { cancelable: false },
  );
}

/**
 * Has no `onPress`, so a press closes the alert and changes nothing.
 */
const cancelButton = (intl: IntlShape) => ({
  text: intl.formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' }),
  style: 'cancel' as const,
});
