import { fetchConfig } from '@/actions/remote/system';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getSecurityConfig } from '@/database/queries/config';
import { getCurrentTeamId } from '@/database/queries/system';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { getServerCredentials } from '@/managers/server_credentials';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';

/**
 * Connects to a server that the user has just signed in to, which starts the first sync. Connects even if the
 * configuration couldn't be fetched, since the sync tries again. Waits until there is something to show: the first of
 * several teams, or else all that the sync brings.
 */
export async function loginEntry({ serverUrl }: { serverUrl: string }): Promise<{ error?: unknown }> {
  if (!DatabaseManagerSingleton.serverDatabases[serverUrl]) return { error: `${serverUrl} database not found` };
  PerformanceMetricsManagerSingleton.skipLoadMetric();
  PerformanceMetricsManagerSingleton.startTimeToInteraction();
  try {
    const { config, error } = await fetchConfig(serverUrl);
    const credentials = await getServerCredentials(serverUrl);
    if (!credentials?.token) return { error };
    const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
    SecurityManagerSingleton.addServer(serverUrl, {
      config: config ?? (await getSecurityConfig(database)),
      authenticated: true,
    });
    WebsocketManagerSingleton.createClient(serverUrl, credentials.token);
    // This code is large, and the first screen needs none of it.
    const { loadFirstTeam } = await import('@/actions/remote/initial_load');
    const { isStored } = (await getCurrentTeamId(database)) ? {} : await loadFirstTeam(serverUrl);
    const firstSync = WebsocketManagerSingleton.initializeClient(serverUrl, 'Login');
    if (!isStored) await firstSync;
    SecurityManagerSingleton.setActiveServer(serverUrl);
    return { error };
  } catch (error) {
    return { error };
  }
}
