import { Events, Preferences } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { DeviceEvents } from '@/utils/device_events';
import { handleReconnect } from './entry/reconnect';
import { savePreference } from './preference';

const { COLLAPSED_REPLY_THREADS, COLLAPSED_REPLY_THREADS_OFF, COLLAPSED_REPLY_THREADS_ON } = Preferences;

/** Stores the user's choice of collapsed threads. Call `handleCRTToggled` when that has succeeded. */
export async function saveChoiceOfThreads(
  serverUrl: string,
  { userId, isOn }: { userId: string; isOn: boolean },
): Promise<{ error?: unknown }> {
  const preference = {
    user_id: userId,
    category: Preferences.CATEGORIES.DISPLAY_SETTINGS,
    name: COLLAPSED_REPLY_THREADS,
    value: isOn ? COLLAPSED_REPLY_THREADS_ON : COLLAPSED_REPLY_THREADS_OFF,
  };
  EphemeralStoreSingleton.setEnablingCRT(true); // or the server's event about this change would start a second switch
  const { error } = await savePreference(serverUrl, [preference]);
  if (error) EphemeralStoreSingleton.setEnablingCRT(false);
  return { error };
}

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
