import { loadScreen } from '@platform/navigation/screen_registry';
import { useEffect, useState } from 'react';
import { Screens } from '@/constants';
import { useDatabase } from '@/hooks/database_context';
import { useOnDemand } from '@/hooks/use_on_demand';
import { OnDemand } from '@/utils/on_demand';

/** The list has been drawn by then, in milliseconds. */
const DELAY = 300;

const readAhead = new OnDemand('The channel', async () => {
  await loadScreen(Screens.CHANNEL);
  return (await import('@/screens/channel/read_ahead')).readAheadOfSwitches;
});

/** A channel is what people open next. Its code is large, so it loads once the list of channels stands. */
export function useChannelAhead(hasChannels: boolean): void {
  const database = useDatabase();
  const [isTime, setTime] = useState(false);
  useEffect(() => {
    if (!hasChannels) return;
    const timer = setTimeout(setTime, DELAY, true);
    return () => clearTimeout(timer);
  }, [hasChannels]);

  const readAheadOfSwitches = useOnDemand(isTime ? readAhead : undefined);
  useEffect(() => {
    const listener = readAheadOfSwitches?.(database);
    return () => listener?.remove();
  }, [readAheadOfSwitches, database]);
}
