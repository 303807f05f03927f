/** Fetches a server's configuration. */
import { attempt, type FetchOptions } from '@/actions/attempt';
import { storeConfig } from '@/actions/local/system';
import { getConfigValue } from '@/database/queries/config';
import { getServerCredentials } from '@/managers/server_credentials';

/** Fetches the configuration, and stores it unless `fetchOnly` is set or the user has signed out meanwhile. */
export const fetchConfig = (serverUrl: string, { fetchOnly = false, groupLabel }: FetchOptions = {}) =>
  attempt('error on fetchConfig', serverUrl, async ({ client }) => {
    const config = await client.getClientConfigOld(groupLabel);
    if (!fetchOnly && (await getServerCredentials(serverUrl))) await storeConfig(serverUrl, config);
    return { config };
  });

/**
 * Updates the stored websocket address when the server can't be reached there: no event could tell that it has changed.
 * Doesn't store the rest of the configuration, since the next sync has to notice what has changed in it.
 */
export const refreshWebsocketAddress = (serverUrl: string) =>
  attempt('error on refreshWebsocketAddress', serverUrl, async ({ client, database, operator }) => {
    const stored = await getConfigValue(database, 'WebsocketURL');
    if (!stored) return {};
    const { WebsocketURL: value = '' } = await client.getClientConfigOld();
    if (value === stored) return {};
    await operator.handleConfigs({ configs: [{ id: 'WebsocketURL', value }], prepareRecordsOnly: false });
    return {};
  });
