import { useEffect, useState } from 'react';
import { Events, Screens } from '@/constants';
import { DRAFT } from '@/constants/screens';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { DeviceEvents } from '@/utils/device_events';

const KINDS: Partial<Record<string, string>> = {
  [Screens.THREAD]: Screens.THREAD,
  [Screens.GLOBAL_THREADS]: Screens.THREAD,
  [DRAFT]: DRAFT,
  [Screens.GLOBAL_DRAFTS]: DRAFT,
};
const kindOf = (screen: string) => KINDS[screen] ?? Screens.CHANNEL;

/**
 * What the channel list marks as open: "Channel", "Thread" or "Draft". That is what was pressed there last, or what the
 * pane beside it has opened by itself, as after a switch of servers.
 */
export function useLastOpened(): string {
  const [kind, setKind] = useState(() => kindOf(NavigationStoreSingleton.getTabletPane()));
  useEffect(() => {
    const subscription = DeviceEvents.addListener(Events.ACTIVE_SCREEN, (opened) => setKind(kindOf(opened)));
    return () => subscription.remove();
  }, []);
  return kind;
}
