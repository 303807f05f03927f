import { useEffect, useEffectEvent, useMemo } from 'react';
import { filter } from 'rxjs';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { useServerUrl } from './server_context';

/**
 * Calls `onBack` each time the websocket connects again, but not for a connection that is open already. Also calls it
 * soon after a request has timed out, if the websocket has connected again since the request began.
 */
export function useReconnection(onBack: () => unknown): void {
  const serverUrl = useServerUrl();
  const tell = useEffectEvent(onBack);
  const connection = WebsocketManagerSingleton.getConnectedSubject(serverUrl);
  // The effect runs after the paint, and the connection may have come back in between.
  const wasConnected = useMemo(() => connection.getValue() === 'connected', [connection]);
  useEffect(() => {
    const subscription = connection
      .pipe(filter((state, index) => state === 'connected' && (index > 0 || !wasConnected)))
      .subscribe(() => tell());
    return () => subscription.unsubscribe();
  }, [connection, wasConnected]);
}
