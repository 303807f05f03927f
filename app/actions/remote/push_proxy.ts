/** Tells the user whether a server's notifications reach this device. */
import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { storePushDisabledInServerAcknowledged } from '@/actions/local/global';
import { PushProxy } from '@/constants';
import { getPushDisabledInServerAcknowledged } from '@/database/queries/app/global';
import { t } from '@/i18n/messages';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { urlSafeBase64Encode } from '@/utils/server/security';

/**
 * Shared by both alerts. It is translated only when an alert is built, because `intl` comes from
 * the caller.
 */
const OKAY = { id: t('alert.push_proxy.button'), defaultMessage: 'Okay' };

/** Remembers the ping's answer for the login that follows, and alerts the user if notifications don't work. */
export async function canReceiveNotifications(serverUrl: string, answer: string | undefined, intl: IntlShape) {
  const keep = (state: string) => EphemeralStoreSingleton.setPushProxyVerificationState(serverUrl, state);
  if (answer === PushProxy.PUSH_PROXY_RESPONSE_NOT_AVAILABLE) {
    // Kept before the wait below, and whether or not the user has acknowledged the alert: an
    // acknowledgement silences the alert but doesn't change the state.
    keep(PushProxy.PUSH_PROXY_STATUS_NOT_AVAILABLE);
    if (!(await pushDisabledInServerAck(serverUrl))) alertPushProxyError(intl, serverUrl);
  } else if (answer === PushProxy.PUSH_PROXY_RESPONSE_UNKNOWN) {
    keep(PushProxy.PUSH_PROXY_STATUS_UNKNOWN);
    // Nothing is remembered for this case, so the alert comes back with each unknown answer.
    alertPushProxyUnknown(intl);
  } else {
    // Every other answer ends here, `undefined` included: it counts as verified and raises no
    // alert.
    keep(PushProxy.PUSH_PROXY_STATUS_VERIFIED);
  }
}

/** With `serverUrl`, the alert isn't shown again for that server after the user has pressed "Okay". */
export function alertPushProxyError(intl: IntlShape, serverUrl?: string) {
  const title = {
    id: t('alert.push_proxy_error.title'),
    defaultMessage: 'Notifications cannot be received from this server',
  };
  const description = {
    id: t('alert.push_proxy_error.description'),
    defaultMessage:
      'Due to the configuration of this server, notifications cannot be received in the mobile app. Contact your system admin for more information.',
  };
  // Without `serverUrl` there is nothing to remember the press for, and the button just closes the
  // alert.
  const remember = () => {
    // The key has to be encoded just as in `pushDisabledInServerAck`, or the acknowledgement would
    // never be found again. Nobody waits for the write, since a button's handler has no use for
    // its result.
    if (serverUrl) void storePushDisabledInServerAcknowledged(urlSafeBase64Encode(serverUrl));
  };
  const okay = { text: intl.formatMessage(OKAY), onPress: remember };
  Alert.alert(intl.formatMessage(title), intl.formatMessage(description), [okay]);
}

/**
 * Unlike `alertPushProxyError`, this alert has a button without a handler, so pressing it stores
 * nothing.
 */
export function alertPushProxyUnknown(intl: IntlShape) {
  const title = {
    id: t('alert.push_proxy_unknown.title'),
    defaultMessage: 'Notifications could not be received from this server',
  };
  const description = {
    id: t('alert.push_proxy_unknown.description'),
    defaultMessage:
      'This server was unable to receive push notifications for an unknown reason. This will be attempted again next time you connect.',
  };
  Alert.alert(intl.formatMessage(title), intl.formatMessage(description), [{ text: intl.formatMessage(OKAY) }]);
}

/**
 * Whether the user has already pressed "Okay" on the alert for this server.
 * `canReceiveNotifications` asks this before it alerts.
 */
export const pushDisabledInServerAck = (serverUrl: string) =>
  getPushDisabledInServerAcknowledged(urlSafeBase64Encode(serverUrl));
