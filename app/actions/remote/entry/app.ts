import { attemptLocally } from '@/actions/attempt';
import { setLastServerVersionCheck } from '@/actions/local/system';
import { fetchConfig } from '@/actions/remote/system';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { prepareCommonSystemValues } from '@/database/operator/system_values';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { verifyPushProxy } from './session_props';

/**
 * Prepares the start of the app with a server that has stored data, and connects. The sync after connecting fetches
 * what has changed. With `since`, a warning of an outdated server that was shown doesn't show again.
 */
export const appEntry = (serverUrl: string, since = 0) =>
  attemptLocally('error on appEntry', serverUrl, async ({ operator }) => {
    PerformanceMetricsManagerSingleton.startTimeToInteraction();
    const isOnlyServer = Object.keys(DatabaseManagerSingleton.serverDatabases).length === 1;
    if (isOnlyServer && !since) await setLastServerVersionCheck(serverUrl, { reset: true });
    const models = await prepareCommonSystemValues(operator, { lastUnreadChannelId: '' });
    await operator.batchRecords(models, 'appEntry - removeLastUnreadChannelId');
    void WebsocketManagerSingleton.openAll('Cold Start');
    void verifyPushProxy(serverUrl);
    return {};
  });

/**
 * Fetches the configuration of a server whose stored data lacks the current user. `time` is how long that took, in
 * milliseconds.
 */
export async function upgradeEntry(serverUrl: string): Promise<{ error?: unknown; time: number }> {
  const start = Date.now();
  const { error } = await attemptLocally('error on upgradeEntry', serverUrl, async () => {
    const { config, error: configError } = await fetchConfig(serverUrl);
    const { error: entryError } = await appEntry(serverUrl);
    if (configError || entryError) return { error: configError ?? entryError };
    await DatabaseManagerSingleton.updateServerIdentifier(serverUrl, config.DiagnosticId ?? '');
    await DatabaseManagerSingleton.setActiveServerDatabase(serverUrl);
    return {};
  });
  return { error, time: Date.now() - start };
}
