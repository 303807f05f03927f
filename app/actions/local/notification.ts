import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { PushNotification } from '@/constants';
import type { NotificationErrorKind } from '@/constants/events';
import { getIntlShape, t } from '@/i18n/messages';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { popToRoot } from '@/navigation/navigation';
import type { ApiSession } from '@/types/session';
import { SESSION_EXPIRED } from '@/utils/alerts';

const HOUR_MS = 3_600_000;
const DAY_HOURS = 24;

const reasons = {
  Channel: {
    id: t('notification.not_channel_member'),
    defaultMessage: 'This message belongs to a channel where you are not a member.',
  },
  Team: {
    id: t('notification.not_team_member'),
    defaultMessage: 'This message belongs to a team where you are not a member.',
  },
  Post: { id: t('notification.no_post'), defaultMessage: 'The message has not been found.' },
  Connection: {
    id: t('notification.no_connection'),
    defaultMessage:
      'The server is unreachable and it was not possible to retrieve the specific message information for the notification.',
  },
};

/** Tells the user why the message of a tapped notification can't be shown. */
export function notificationError(intl: IntlShape, kind: NotificationErrorKind) {
  const title = { id: t('notification.message_not_found'), defaultMessage: 'Message not found' };
  const reason = reasons[kind];
  Alert.alert(intl.formatMessage(title), reason && intl.formatMessage(reason));
  void popToRoot();
}

/**
 * Schedules a notification for the end of the session that asks the user to log in again. Returns its id, or 0 for a
 * session that doesn't expire.
 */
export function scheduleExpiredNotification(
  serverUrl: string,
  session: ApiSession | undefined,
  { siteName, locale }: { siteName: string; locale?: string },
): number {
  const fireDate = session?.expires_at;
  if (!fireDate) return 0;
  const intl = getIntlShape(locale);
  return PushNotificationsSingleton.scheduleNotification({
    fireDate,
    title: intl.formatMessage(SESSION_EXPIRED),
    body: expiryText(intl, siteName, Math.ceil(Math.abs(Date.now() - fireDate) / HOUR_MS)),
    ack_id: serverUrl,
    server_url: serverUrl,
    type: PushNotification.NOTIFICATION_TYPE.SESSION,
  });
}

function expiryText(intl: IntlShape, siteName: string, hours: number) {
  const daysCount = Math.floor(hours / DAY_HOURS);
  const hoursCount = hours % DAY_HOURS;
  return intl.formatMessage(expiryMessage(daysCount, hoursCount), { siteName, daysCount, hoursCount });
}

function expiryMessage(days: number, hours: number) {
  if (!days) {
    return {
      id: t('mobile.session_expired_hrs'),
      defaultMessage:
        'Please log in to continue receiving notifications. Sessions for {siteName} are configured to expire every {hoursCount, number} {hoursCount, plural, one {hour} other {hours}}.',
    };
  }
  if (!hours) {
    return {
      id: t('mobile.session_expired_days'),
      defaultMessage:
        'Please log in to continue receiving notifications. Sessions for {siteName} are configured to expire every {daysCount, number} {daysCount, plural, one {day} other {days}}.',
    };
  }
  return {
    id: t('mobile.session_expired_days_hrs'),
    defaultMessage:
      'Please log in to continue receiving notifications. Sessions for {siteName} are configured to expire every {daysCount, number} {daysCount, plural, one {day} other {days}} and {hoursCount, number} {hoursCount, plural, one {hour} other {hours}}.',
  };
}
