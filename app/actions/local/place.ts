import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { getCurrentChannelId } from '@/database/queries/system';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';

/**
 * Notes the server, the screen and the channel that the user is on, and returns a function that tells whether they are
 * still there. Call that function after waiting for a server and before opening something else. Components use
 * `useIsInFront` for this.
 */
export async function notePlace(database: Database): Promise<() => Promise<boolean>> {
  const serverUrl = await DatabaseManagerSingleton.getActiveServerUrl();
  const screen = NavigationStoreSingleton.getVisibleScreen();
  const channelId = await getCurrentChannelId(database);
  return async () =>
    screen === NavigationStoreSingleton.getVisibleScreen() &&
    serverUrl === (await DatabaseManagerSingleton.getActiveServerUrl()) &&
    (!channelId || channelId === (await getCurrentChannelId(database)));
}
