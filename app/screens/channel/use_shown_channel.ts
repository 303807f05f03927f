import { useEffect } from 'react';
import { removeLastViewedChannelIdAndServer, storeLastViewedChannelIdAndServer } from '@/actions/local/global';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';

/** Milliseconds after which the server's own event about the switch to this channel has arrived. */
const ECHO = 500;

/**
 * Remembers the channel on screen for the next start of the app. For a moment the channel still counts as being
 * switched to, so that the server's event about this visit leaves the line "New messages" where it is.
 */
export function useShownChannel(channelId: string): void {
  useEffect(() => {
    // Nobody has switched to the first channel after a login, or after another server became active on a tablet. While
    // a tablet switches, there is no channel for a moment: the user has looked at the next one since the tap.
    const isOpened = !channelId || EphemeralStoreSingleton.isSwitchingToChannel(channelId);
    if (!isOpened) EphemeralStoreSingleton.noteLookAtChannel();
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
