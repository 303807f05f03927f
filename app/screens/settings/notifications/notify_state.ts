/** What a user's notification settings come to, for the list and for the screen that changes each. */
import { combineLatest, map } from 'rxjs';
import { General, Preferences } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { queryPreferencesByCategoryAndName } from '@/database/queries/preference';
import { observeCurrentUser } from '@/database/queries/user';
import type { ApiUserNotifyProps } from '@/types/user';
import { getPreferenceValue } from '@/utils/user/preference';
import { getEmailInterval, getNotificationProps } from '@/utils/user/user';

const { CATEGORIES, EMAIL_INTERVAL, INTERVAL_NOT_SET } = Preferences;

export const observeNotifyProps = (database: Database) => observeCurrentUser(database).pipe(map(getNotificationProps));

/** Automatic replies go out only while the user is out of office. */
export const observeIsAutoResponding = (database: Database) =>
  observeCurrentUser(database).pipe(
    map(
      (user) => user?.status === General.OUT_OF_OFFICE && getNotificationProps(user).auto_responder_active === 'true',
    ),
  );

/** The seconds between two e-mails, as far as the server grants what the user has chosen. */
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

/** Until the user has chosen for the phone, the choice for the desktop holds. */
export const ringsForCalls = (notifyProps: ApiUserNotifyProps) =>
  (notifyProps.calls_mobile_sound || notifyProps.calls_desktop_sound) === 'true';
