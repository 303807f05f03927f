import { loadScreen } from '@platform/navigation/screen_registry';
import { useEffect, useState } from 'react';
import { registerChannelReader } from '@/actions/local/channel_reader';
import { Screens } from '@/constants';
import { useOnDemand } from '@/hooks/use_on_demand';
import { OnDemand } from '@/utils/async/on_demand';

/** The list has been drawn by then, in milliseconds. */
const DELAY = 300;

const readAhead = new OnDemand('The channel', async () => {
  await loadScreen(Screens.CHANNEL);
  return (await import('@/screens/channel/read_ahead')).readAhead;
});

/** A channel is what people open next. Its code is large, so it loads once the list of channels stands. */
export function useChannelAhead(hasChannels: boolean): void {
  const [isTime, setTime] = useState(false);
  useEffect(() => {
    if (!hasChannels) return;
    const timer = setTimeout(setTime, DELAY, true);
    return () => clearTimeout(timer);
  }, [hasChannels]);

  const read = useOnDemand(isTime ? readAhead : undefined);
  useEffect(() => read && registerChannelReader(read), [read]);
}
