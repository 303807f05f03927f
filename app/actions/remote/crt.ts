import { truncateCrtRelatedTables } from '@/actions/local/crt';
import { Events } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { DeviceEvents } from '@/utils/device_events';
import { handleReconnect } from './entry/reconnect';

/** After collapsed threads were switched on or off: loads everything anew that looks different now. */
export async function handleCRTToggled(serverUrl: string): Promise<void> {
  const isActive = (await DatabaseManagerSingleton.getActiveServerUrl()) === serverUrl;
  try {
    await truncateCrtRelatedTables(serverUrl);
    const error = await handleReconnect(serverUrl);
    // A new connection tries again until all is there.
    if (error) WebsocketManagerSingleton.getClient(serverUrl)?.restart();
  } finally {
    EphemeralStoreSingleton.setEnablingCRT(false);
  }
  DeviceEvents.emit(Events.CRT_TOGGLED, isActive);
}
