import { useEffect } from 'react';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';

/** The server's echo of the switch has come by then, in milliseconds. */
const ECHO = 500;

/** A channel is being switched to until it is on screen: from then on, what other devices read there counts here too. */
export function useEndOfSwitch(channelId: string): void {
  useEffect(() => {
    const end = () => EphemeralStoreSingleton.removeSwitchingToChannel(channelId);
    const timer = setTimeout(end, ECHO);
    return () => {
      clearTimeout(timer);
      end();
    };
  }, [channelId]);
}
