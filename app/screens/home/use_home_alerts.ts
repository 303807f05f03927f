import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { notificationError } from '@/actions/local/notification';
import { Events, Screens } from '@/constants';
import { alertChannelArchived, alertChannelRemove, alertTeamRemove } from '@/navigation/lost_access';
import { popToRoot } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { DeviceEvents } from '@/utils/device_events';

/** Tells what happened to the user's channels and teams, whichever tab or screen shows. */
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
}

/** None lie below the settings, and who has switched there may be in the middle of another choice by now. */
function leaveOpenPosts() {
  if (NavigationStoreSingleton.getVisibleModal() !== Screens.SETTINGS) void popToRoot();
}
