import { Events } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { DeviceEvents } from '@/utils/device_events';
import { handleReconnect } from './entry/reconnect';

/** Call it when `storeSettings` has switched collapsed threads on or off. Loads all data that depends on them again. */
export async function handleCRTToggled(serverUrl: string): Promise<void> {
  const isActive = (await DatabaseManagerSingleton.getActiveServerUrl()) === serverUrl;
  try {
    const error = await handleReconnect(serverUrl);
    // The load that follows a new connection tries again until it succeeds.
    if (error) WebsocketManagerSingleton.getClient(serverUrl)?.restart();
  } finally {
    EphemeralStoreSingleton.setEnablingCRT(false);
  }
  DeviceEvents.emit(Events.CRT_TOGGLED, isActive);
}
