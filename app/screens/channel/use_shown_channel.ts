import { useEffect } from 'react';
import { removeLastViewedChannelIdAndServer, storeLastViewedChannelIdAndServer } from '@/actions/local/global';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';

/** The server's echo of the switch has come by then, in milliseconds. */
const ECHO = 500;

/**
 * The next start opens the channel that is on screen. It is being switched to until it is there: from then on, what other
 * devices read in it counts here too.
 */
export function useShownChannel(channelId: string): void {
  useEffect(() => {
    const endSwitch = () => EphemeralStoreSingleton.removeSwitchingToChannel(channelId);
    const timer = setTimeout(endSwitch, ECHO);
    void storeLastViewedChannelIdAndServer(channelId);
    return () => {
      clearTimeout(timer);
      void removeLastViewedChannelIdAndServer();
      endSwitch();
    };
  }, [channelId]);
}
