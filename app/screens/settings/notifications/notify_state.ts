/** Reads the user's notification settings for the list of settings and for the screen of each one. */
import { combineLatest, map } from 'rxjs';
import { General, Preferences } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { queryPreferencesByCategoryAndName } from '@/database/queries/preference';
import { observeCurrentUser } from '@/database/queries/user';
import type { UserNotifyProps } from '@/types/user';
import { getPreferenceValue } from '@/utils/user/preference';
import { getEmailInterval, getNotificationProps } from '@/utils/user/user';

const { CATEGORIES, EMAIL_INTERVAL, INTERVAL_NOT_SET } = Preferences;

export const observeNotifyProps = (database: Database) => observeCurrentUser(database).pipe(map(getNotificationProps));

/** Whether automatic replies are sent, which only happens while the user is out of office. */
export const observeIsAutoResponding = (database: Database) =>
  observeCurrentUser(database).pipe(
    map(
      (user) => user?.status === General.OUT_OF_OFFICE && getNotificationProps(user).auto_responder_active === 'true',
    ),
  );

/** The seconds between two e-mails: the user's choice, as far as the server's configuration allows it. */
export const observeEmailInterval = (database: Database) =>
  combineLatest([
    observeNotifyProps(database),
    observeConfigBooleanValue(database, 'SendEmailNotifications'),
    observeConfigBooleanValue(database, 'EnableEmailBatching'),
    queryPreferencesByCategoryAndName(database, CATEGORIES.NOTIFICATIONS).observeWithColumns(['value']),
  ]).pipe(
    map(([{ email }, sendsEmail, batches, preferences]) => {
      const chosen = getPreferenceValue(preferences, CATEGORIES.NOTIFICATIONS, {
        name: EMAIL_INTERVAL,
        defaultValue: String(INTERVAL_NOT_SET),
      });
      return String(
        getEmailInterval(Number.parseInt(chosen, 10), {
          enableEmailNotification: sendsEmail && email === 'true',
          enableEmailBatching: batches,
        }),
      );
    }),
  );

/** Whether calls ring. Until the user has chosen that for mobile devices, the setting for the desktop applies. */
export const ringsForCalls = (notifyProps: UserNotifyProps) =>
  (notifyProps.calls_mobile_sound || notifyProps.calls_desktop_sound) === 'true';
