import { loadScreen } from '@platform/navigation/screen_registry';
import { afterSeen } from '@platform/navigation/whole_view';
import { useEffect, useState } from 'react';
import { registerChannelReader } from '@/actions/local/channel_reader';
import { Screens } from '@/constants';
import { useOnDemand } from '@/hooks/use_on_demand';
import { OnDemand } from '@/utils/async/on_demand';

/** How long the list is left alone once it shows, in milliseconds. */
const DELAY = 300;

const channelReader = new OnDemand('The channel', async () => {
  await loadScreen(Screens.CHANNEL);
  return (await import('@/screens/channel/read_ahead')).readChannelAhead;
});

/** Loads the code of the channel screen once the channel list is there, because users usually open a channel next. */
export function useChannelAhead(hasChannels: boolean): void {
  const [isTime, setTime] = useState(false);
  useEffect(() => {
    if (hasChannels) return afterSeen(DELAY, () => setTime(true));
  }, [hasChannels]);

  const read = useOnDemand(isTime ? channelReader : undefined);
  useEffect(() => read && registerChannelReader(read), [read]);
}
