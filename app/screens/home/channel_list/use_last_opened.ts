import { useEffect, useState } from 'react';
import { Events, Screens } from '@/constants';
import { type ActiveScreen, DRAFT } from '@/constants/screens';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { DeviceEvents } from '@/utils/device_events';

const KINDS: Record<ActiveScreen, string> = {
  [Screens.CHANNEL]: Screens.CHANNEL,
  [Screens.THREAD]: Screens.THREAD,
  [Screens.GLOBAL_THREADS]: Screens.THREAD,
  [DRAFT]: DRAFT,
  [Screens.GLOBAL_DRAFTS]: DRAFT,
};

/**
 * What the channel list marks as open: "Channel", "Thread" or "Draft". That is what was pressed there last, or what the
 * pane beside it has opened by itself, as after a switch of servers.
 */
export function useLastOpened(): string {
  const [kind, setKind] = useState(() => KINDS[NavigationStoreSingleton.getTabletPane()]);
  useEffect(() => {
    const subscription = DeviceEvents.addListener(Events.ACTIVE_SCREEN, (opened) => setKind(KINDS[opened]));
    return () => subscription.remove();
  }, []);
  return kind;
}
