/*
 * Draws the list of notification settings, in which a row opens the screen of its setting and may
 * show the current state beside its name. The values come from the database as observables, so the
 * rows follow a change made on one of those screens. The rows for calls and for automatic replies
 * appear only if the server's configuration turns these features on. Where notifications are
 * permitted, an offer to send a test closes the list.
 */
import { useState } from 'react';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { getCallsConfig } from '@/calls/views';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { Screens } from '@/constants';
import { observeConfigBooleanValue, observeConfigValue } from '@/database/queries/config';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCurrentUserId } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { useNotificationStatus } from '@/hooks/use_notification_status';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { goToScreen } from '@/navigation/navigation';
import type { ScreenFor } from '@/navigation/screen_props';
import { SettingItem } from '@/screens/settings/SettingItem';
import { mentionsTitle, TITLES } from '@/screens/settings/titles';
import type { UserNotifyProps } from '@/types/user';
import { getEmailIntervalTexts } from '@/utils/user/user';
import { observeEmailInterval, observeIsAutoResponding, observeNotifyProps, ringsForCalls } from './notify_state';
import { SendTestNotificationNotice } from './SendTestNotificationNotice';
import { SilentDeviceNotice } from './SilentDeviceNotice';

interface Props {
  currentUserId: string;
  /**
   * Seconds as a decimal string, already limited to what the server's configuration allows.
   */
  emailInterval: string;
  enableAutoResponder: boolean;
  isAutoResponding: boolean;
  isCRTEnabled: boolean;
  notifyProps: UserNotifyProps;
  serverVersion?: string;
}

/**
 * Shared by the rows for calls and for automatic replies, although the ids speak of calls.
 */
const ON = { id: t('notification_settings.calls_on'), defaultMessage: 'On' };
const OFF = { id: t('notification_settings.calls_off'), defaultMessage: 'Off' };

function NotificationsView(props: Props) {
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  const canShow = useNotificationStatus() === 'granted'; // or the test would seem to work, inside the app alone
  // Read once, when the screen is mounted, and kept without a setter. Unlike the observed props, a
  // later change of the calls configuration shows only when the screen is mounted anew.
  const [serverRings] = useState(() => getCallsConfig(serverUrl).EnableRinging);
  // Returns the handler instead of navigating, so it can be called while drawing. The title is put
  // into the user's language here, since the opened screen gets it as finished text.
  const opens = (screen: ScreenFor, title: MessageDescriptor) => () => goToScreen(screen, formatMessage(title));
  // Depends on whether collapsed threads are on. The row and the screen it opens use the same
  // text, so it is worked out once.
  const mentions = mentionsTitle(props.isCRTEnabled);
  const interval = getEmailIntervalTexts(props.emailInterval);
  return (
    <SettingContainer testID="notification_settings">
      <SilentDeviceNotice />
      <SettingItem
        optionName="mentions"
        label={formatMessage(mentions)}
        onPress={opens(Screens.SETTINGS_NOTIFICATION_MENTION, mentions)}
      />
      <SettingItem optionName="push_notification" onPress={opens(Screens.SETTINGS_NOTIFICATION_PUSH, TITLES.push)} />
      {serverRings && (
        <SettingItem
          optionName="call_notification"
          info={formatMessage(ringsForCalls(props.notifyProps) ? ON : OFF)}
          onPress={opens(Screens.SETTINGS_NOTIFICATION_CALL, TITLES.call)}
        />
      )}
      <SettingItem
        optionName="email"
        info={interval && formatMessage(interval)}
        onPress={opens(Screens.SETTINGS_NOTIFICATION_EMAIL, TITLES.email)}
      />
      {props.enableAutoResponder && (
        <SettingItem
          optionName="automatic_dm_replies"
          info={formatMessage(props.isAutoResponding ? ON : OFF)}
          onPress={opens(Screens.SETTINGS_NOTIFICATION_AUTO_RESPONDER, TITLES.autoResponder)}
        />
      )}
      {canShow && <SendTestNotificationNotice serverVersion={props.serverVersion} userId={props.currentUserId} />}
    </SettingContainer>
  );
}

/**
 * Two values steer the row for automatic replies: `enableAutoResponder` decides whether it is
 * there, `isAutoResponding` whether it says On. The latter also needs the out-of-office status, so
 * the row can say Off although the user has set up a reply.
 */
export const Notifications = withObservables([], ({ database }) => ({
  currentUserId: observeCurrentUserId(database),
  emailInterval: observeEmailInterval(database),
  enableAutoResponder: observeConfigBooleanValue(database, 'ExperimentalEnableAutomaticReplies'),
  isAutoResponding: observeIsAutoResponding(database),
  isCRTEnabled: observeIsCRTEnabled(database),
  notifyProps: observeNotifyProps(database),
  serverVersion: observeConfigValue(database, 'Version'),
}))(NotificationsView);
