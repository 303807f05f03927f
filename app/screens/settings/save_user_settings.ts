import type { IntlShape, MessageDescriptor } from 'react-intl';
import { Alert } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { isRefusedSession } from '@/actions/remote/logout';
import { updateMe } from '@/actions/remote/user';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getCurrentUser } from '@/database/queries/user';
import { t } from '@/i18n/messages';
import type { ApiUser } from '@/types/user';
import { inTurn } from '@/utils/async/in_turn';
import { getNotificationProps } from '@/utils/user/user';

/** Of `notify_props`, only the fields that were edited. */
type UserSettings = Pick<ApiUser, 'notify_props' | 'timezone'>;

const FAILURE = {
  id: t('terms_of_service.api_error'),
  defaultMessage: 'Unable to complete the request. If this issue persists, contact your System Administrator.',
};
const CANCEL = { id: t('terms_of_service.alert_cancel'), defaultMessage: 'Cancel' };
const RETRY = { id: t('terms_of_service.alert_retry'), defaultMessage: 'Try Again' };

/** Saves what was chosen on a screen that has closed, as `saveSetting` does. */
export const saveUserSettings = (
  serverUrl: string,
  intl: IntlShape,
  { title, settings }: { title: MessageDescriptor; settings: UserSettings },
): Promise<boolean> => saveSetting(serverUrl, intl, { title, save: () => send(serverUrl, settings) });

/** After each failure an alert with the title offers another try. Gives whether it was saved in the end. */
export async function saveSetting(
  serverUrl: string,
  intl: IntlShape,
  { title, save }: { title: MessageDescriptor; save: () => Promise<{ error?: Error }> },
): Promise<boolean> {
  do {
    const { error } = await inTurn(`settings of ${serverUrl}`, save);
    if (!error) return true;
    if (isRefusedSession(error) || !DatabaseManagerSingleton.serverDatabases[serverUrl]) return false;
  } while (await wantsAnotherTry(intl, title));
  return false;
}

/** The server takes notification settings only whole, so the others are read at the last moment. */
const send = (serverUrl: string, settings: UserSettings) =>
  attemptLocally('error on saveUserSettings', serverUrl, async ({ database }) => {
    const edited = settings.notify_props;
    if (!edited) return updateMe(serverUrl, settings);
    const stored = getNotificationProps(await getCurrentUser(database));
    return updateMe(serverUrl, { ...settings, notify_props: { ...stored, ...edited } });
  });

const wantsAnotherTry = ({ formatMessage }: IntlShape, title: MessageDescriptor) =>
  new Promise<boolean>((resolve) => {
    Alert.alert(formatMessage(title), formatMessage(FAILURE), [
      { text: formatMessage(CANCEL), style: 'cancel', onPress: () => resolve(false) },
      { text: formatMessage(RETRY), onPress: () => resolve(true) },
    ]);
  });
