import { useEffect, useEffectEvent } from 'react';
import { filter, skip } from 'rxjs';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { useServerUrl } from './server_context';

/**
 * Calls `onBack` each time the websocket connects again, but not for a connection that is open already. It is also called
 * soon after a request has run out that began before that connection.
 */
export function useReconnection(onBack: () => unknown): void {
  const serverUrl = useServerUrl();
  const tell = useEffectEvent(onBack);
  useEffect(() => {
    const subscription = WebsocketManagerSingleton.getConnectedSubject(serverUrl)
      .pipe(
        skip(1),
        filter((state) => state === 'connected'),
      )
      .subscribe(() => tell());
    return () => subscription.unsubscribe();
  }, [serverUrl]);
}
