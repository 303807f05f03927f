import { useEffect, useState } from 'react';
import { Events } from '@/constants';
import { DeviceEvents } from '@/utils/device_events';

/** Whether the app is switching to another team. */
export const useTeamSwitch = (): boolean => useSwitch(Events.TEAM_SWITCH);

/** Whether the app is switching to another channel. */
export const useChannelSwitch = (): boolean => useSwitch(Events.CHANNEL_SWITCH);

function useSwitch(event: 'TEAM_SWITCH' | 'CHANNEL_SWITCH'): boolean {
  const [isSwitching, setSwitching] = useState(false);
  useEffect(() => {
    let ending: ReturnType<typeof setTimeout> | undefined;
    const subscription = DeviceEvents.addListener(event, (switching) => {
      clearTimeout(ending);
      if (switching) setSwitching(true);
      // The timeout joins two switches that follow each other directly, so that nothing flickers between them.
      else ending = setTimeout(() => setSwitching(false));
    });
    return () => {
      subscription.remove();
      clearTimeout(ending);
    };
  }, [event]);
  return isSwitching;
}
