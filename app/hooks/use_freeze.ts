import { useEffect, useState } from 'react';
import { Events } from '@/constants';
import { DeviceEvents } from '@/utils/device_events';

/** Whether a view that fills the window covers the screens below it, and the colour to show in their place. */
export function useFreeze(): { freeze: boolean; backgroundColor: string } {
  const [state, setState] = useState({ freeze: false, backgroundColor: '#000' });
  useEffect(() => {
    const change = (freeze: boolean, backgroundColor = '#000') => setState({ freeze, backgroundColor });
    const subscription = DeviceEvents.addListener(Events.FREEZE_SCREEN, change);
    return () => subscription.remove();
  }, []);
  return state;
}
