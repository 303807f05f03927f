/*
 * Lets the user choose what sends a push notification, whether thread replies do, and in which
 * status. Each press saves one key at once, and the screen then follows the observed notify props.
 * The later sections depend on the level chosen in the first, so questions that no longer matter
 * disappear. If the server sends no pushes, a note replaces the levels, and the device notice and
 * the statuses are left out.
 */
import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { SettingSeparator } from '@/components/setting/SettingSeparator';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { type Choice, SettingChoices } from '@/screens/settings/SettingChoices';
import { SettingNote } from '@/screens/settings/SettingNote';
import { SettingSwitch } from '@/screens/settings/SettingSwitch';
import { saveUserSettings } from '@/screens/settings/save_user_settings';
import { TITLES } from '@/screens/settings/titles';
import type { UserNotifyProps } from '@/types/user';
import { observeNotifyProps } from './notify_state';
import { SilentDeviceNotice } from './SilentDeviceNotice';

interface Props {
  isCRTEnabled: boolean;
  notifyProps: UserNotifyProps;
  sendPushNotifications: boolean;
}

const LEVEL_HEADER = { id: t('notification_settings.send_notification.about'), defaultMessage: 'Notify me about...' };
/**
 * The values are stored as they stand in `push`. The view compares with 'mention' and 'none' to
 * decide which sections follow, so a value changed here has to be changed there too.
 */
const LEVELS: Choice[] = [
  {
    value: 'all',
    label: { id: t('notification_settings.pushNotification.all_new_messages'), defaultMessage: 'All new messages' },
  },
  {
    value: 'mention',
    label: {
      id: t('notification_settings.pushNotification.mentions_only'),
      defaultMessage: 'Only for mentions, direct messages and group messages (default)',
    },
  },
  { value: 'none', label: { id: t('notification_settings.pushNotification.nothing'), defaultMessage: 'Nothing' } },
];
const DISABLED = {
  id: t('notification_settings.pushNotification.disabled_long'),
  defaultMessage: 'Push notifications for mobile devices have been disabled by your System Administrator.',
};

const THREADS_HEADER = { id: t('notification_settings.push_threads.replies'), defaultMessage: 'Thread replies' };
const THREADS = {
  id: t('notification_settings.push_threads.following'),
  defaultMessage: "Notify me about replies to threads I'm following in this channel",
};

const STATUS_HEADER = {
  id: t('notification_settings.mobile.trigger_push'),
  defaultMessage: 'Trigger push notifications when...',
};
/**
 * The values are the ones kept in `push_status`. Each choice includes the statuses of those after
 * it: 'online' covers all three, 'away' covers two, and 'offline' just itself.
 */
const STATUSES: Choice[] = [
  {
    value: 'online',
    label: { id: t('notification_settings.mobile.online'), defaultMessage: 'Online, away or offline' },
  },
  { value: 'away', label: { id: t('notification_settings.mobile.away'), defaultMessage: 'Away or offline' } },
  { value: 'offline', label: { id: t('notification_settings.mobile.offline'), defaultMessage: 'Offline' } },
];

/**
 * With 'mention' the thread switch and the statuses can show, with 'all' the statuses alone, and
 * with 'none' neither. Hiding a section doesn't clear its value: `push_threads` keeps what was
 * chosen and is shown again when the level goes back to 'mention'.
 */
function NotificationPushView({ isCRTEnabled, notifyProps, sendPushNotifications }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // A missing `push_threads` counts as 'all' below, so the switch is on for a user who never
  // touched it. A missing `push` selects no level, yet still shows the statuses, since it isn't
  // 'none'.
  const { push, push_status, push_threads } = notifyProps;
  // Callers pass just the key that changed. Sending the whole of `notifyProps` from here could
  // write back old values over those that another device has set meanwhile.
  const save = (notify_props: UserNotifyProps) => saveUserSettings(serverUrl, TITLES.push, { notify_props });

  // On other platforms this is false, which React draws as nothing. Each use stands inside the
  // condition of its section, so no line is left over when that section is hidden.
  const groupLine = Platform.OS === 'android' && <SettingSeparator isGroupSeparator />;
  return (
    <SettingContainer testID="push_notification_settings">
      {sendPushNotifications && <SilentDeviceNotice />}
      <SettingBlock headerText={LEVEL_HEADER}>
        {sendPushNotifications ? (
          <SettingChoices choices={LEVELS} selected={push} onSelect={(push) => save({ push })} />
        ) : (
          <SettingNote {...DISABLED} />
        )}
      </SettingBlock>
      {isCRTEnabled && push === 'mention' && (
        <>
          {groupLine}
          <SettingBlock headerText={THREADS_HEADER}>
            <SettingSwitch
              isOn={(push_threads || 'all') === 'all'}
              label={intl.formatMessage(THREADS)}
              onChange={(isOn) => save({ push_threads: isOn ? 'all' : 'mention' })}
            />
          </SettingBlock>
        </>
      )}
      {sendPushNotifications && push !== 'none' && (
        <>
          {groupLine}
          <SettingBlock headerText={STATUS_HEADER}>
            <SettingChoices
              choices={STATUSES}
              selected={push_status}
              onSelect={(push_status) => save({ push_status })}
            />
          </SettingBlock>
        </>
      )}
    </SettingContainer>
  );
}

/**
 * A press changes no local state; the new choice shows once it comes through `notifyProps`. A
 * choice made on another device arrives by the same way.
 */
export const NotificationPush = withObservables([], ({ database }) => ({
  isCRTEnabled: observeIsCRTEnabled(database),
  notifyProps: observeNotifyProps(database),
  sendPushNotifications: observeConfigBooleanValue(database, 'SendPushNotifications'),
}))(NotificationPushView);
