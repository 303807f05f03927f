import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { notificationError } from '@/actions/local/notification';
import { hasCallEndedWithPage } from '@/calls/calls';
import { Events, Screens } from '@/constants';
import { t } from '@/i18n/messages';
import { alertChannelArchived, alertChannelRemove, alertTeamRemove } from '@/navigation/lost_access';
import { popToRoot } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { DeviceEvents } from '@/utils/device_events';

/** Alerts the user about lost channels, teams and calls, and about notifications that can't be opened. */
export function useHomeAlerts() {
  const intl = useIntl();
  useEffect(() => {
    const subscriptions = [
      DeviceEvents.addListener(Events.NOTIFICATION_ERROR, (kind) => notificationError(intl, kind)),
      DeviceEvents.addListener(Events.LEAVE_TEAM, (name) => alertTeamRemove(name, intl)),
      DeviceEvents.addListener(Events.LEAVE_CHANNEL, (name) => alertChannelRemove(name, intl)),
      DeviceEvents.addListener(Events.CHANNEL_ARCHIVED, (name) => alertChannelArchived(name, intl)),
      DeviceEvents.addListener(Events.CRT_TOGGLED, (isOnScreen) => isOnScreen && leaveOpenPosts()),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [intl]);
  useEffect(() => {
    if (!hasCallEndedWithPage()) return;
    Alert.alert(intl.formatMessage({ id: t('mobile.calls_call_ended'), defaultMessage: 'Call ended' }));
  }, [intl]);
}

/** For when threads are switched on or off. Settings stay open: the user may be making another choice there. */
function leaveOpenPosts() {
  if (NavigationStoreSingleton.getVisibleModal() !== Screens.SETTINGS) void popToRoot();
}
