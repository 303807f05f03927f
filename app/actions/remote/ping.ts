import { attempt } from '@/actions/attempt';
import type { Client } from '@/client/rest/client';
import { PushProxy } from '@/constants';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import { DatabaseManagerSingleton, type ServerDatabase } from '@/database/manager/database_manager';
import { getExpandedLinks, getPushVerificationStatus } from '@/database/queries/system';
import { t } from '@/i18n/messages';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { getServerCredentials } from '@/managers/server_credentials';
import { logDebug } from '@/utils/log';
import { getFullErrorMessage, isErrorWithStatusCode } from '@/utils/server/client_error';

interface PingResult {
  /**
   * Whether the server's notifications reach this device: "true", "false" or "unknown". Only set with
   * `verifyPushProxy`.
   */
  canReceiveNotifications?: string;
  error?: unknown;
}

const PING_TIMEOUT_MS = 5000;

const UNREACHABLE = { id: t('mobile.server_ping_failed'), defaultMessage: 'Cannot connect to the server.' };
const CERTIFICATE_NEEDED = {
  id: t('mobile.server_requires_client_certificate'),
  defaultMessage: 'Server requires client certificate for authentication.',
};

/**
 * Checks whether a server answers. Creates the client that a later login uses. If the user is signed in, the existing
 * client isn't replaced.
 */
export async function doPing(
  serverUrl: string,
  { verifyPushProxy, timeoutInterval = PING_TIMEOUT_MS }: { verifyPushProxy: boolean; timeoutInterval?: number },
): Promise<PingResult> {
  const isSignedIn = Boolean(await getServerCredentials(serverUrl));
  let client: Client;
  try {
    client = isSignedIn
      ? await NetworkManagerSingleton.buildClient(serverUrl)
      : await NetworkManagerSingleton.createClient(serverUrl);
  } catch (error) {
    return { error };
  }
  try {
    return await ping(client, serverUrl, { verifyPushProxy, timeoutInterval });
  } catch (error) {
    logDebug('Server ping threw an exception', getFullErrorMessage(error));
    if (isErrorWithStatusCode(error) && error.status_code === 401) return { error: { intl: CERTIFICATE_NEEDED } };
    if (!isSignedIn) NetworkManagerSingleton.invalidateClient(serverUrl);
    return { error: { intl: UNREACHABLE } };
  }
}

async function ping(
  client: Client,
  serverUrl: string,
  { verifyPushProxy, timeoutInterval }: { verifyPushProxy: boolean; timeoutInterval: number },
) {
  const { PUSH_PROXY_RESPONSE_VERIFIED } = PushProxy;
  const isVerified = !verifyPushProxy || (await isPushVerified(serverUrl));
  const deviceId = isVerified ? undefined : await PushNotificationsSingleton.getDeviceTokenFor(serverUrl);
  const { data } = await client.ping({ deviceId: deviceId || undefined, timeoutInterval });
  if (!verifyPushProxy) return {};
  const answer = isVerified ? undefined : data?.CanReceiveNotifications;
  return { canReceiveNotifications: answer ?? PUSH_PROXY_RESPONSE_VERIFIED };
}

async function isPushVerified(serverUrl: string) {
  const server = DatabaseManagerSingleton.serverDatabases[serverUrl];
  const status = server && (await getPushVerificationStatus(server.database));
  return status === PushProxy.PUSH_PROXY_STATUS_VERIFIED;
}

/** Fetches the address that a short link leads to, and stores it for the link's preview. */
export const getRedirectLocation = (serverUrl: string, link: string) =>
  attempt('error on getRedirectLocation', serverUrl, async ({ client, database, operator }) => {
    const expandedLink = await client.getRedirectLocation(link);
    if (expandedLink?.location) await keepExpandedLink({ database, operator }, link, expandedLink.location);
    return { expandedLink };
  });

/**
 * Reads and writes in the same `database.write`, since two links that are stored at once would otherwise overwrite each
 * other.
 */
const keepExpandedLink = ({ database, operator }: ServerDatabase, link: string, location: string) =>
  database.write(async () => {
    const links = { ...(await getExpandedLinks(database)), [link]: location };
    const systems = [{ id: SYSTEM_IDENTIFIERS.EXPANDED_LINKS, value: JSON.stringify(links) }];
    await database.batch(await operator.handleSystem({ systems, prepareRecordsOnly: true }));
  }, 'getRedirectLocation');
