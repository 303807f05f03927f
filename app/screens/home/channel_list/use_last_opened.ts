import { useEffect, useState } from 'react';
import { Events } from '@/constants';
import type { MainPane } from '@/constants/screens';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { DeviceEvents } from '@/utils/device_events';

/**
 * What the channel list marks as open: what was pressed there last, or what the pane beside it has opened by itself, as
 * after a switch of servers.
 */
export function useLastOpened(): MainPane {
  const [pane, setPane] = useState(NavigationStoreSingleton.getTabletPane);
  useEffect(() => {
    const subscription = DeviceEvents.addListener(Events.ACTIVE_SCREEN, setPane);
    return () => subscription.remove();
  }, []);
  return pane;
}
