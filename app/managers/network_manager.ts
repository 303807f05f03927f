import { buildNumber, version } from '@platform/device/app_version';
import { model, systemName, systemVersion } from '@platform/device/application';
import { EmmModule } from '@platform/device/emm_module';
import { getOrCreateAPIClient, RetryTypes } from '@platform/http/api_client';
import type { APIClientConfiguration, ClientErrorEvent } from '@platform/http/client_options';
import { Alert } from 'react-native';
import type { Client } from '@/client/rest/client';
import { ClientError } from '@/client/rest/client_error';
import { HEADER_REQUESTED_WITH, HEADER_USER_AGENT } from '@/client/rest/constants';
import { BuildConfig } from '@/constants/build_config';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getIntlShape, t } from '@/i18n/messages';
import { logDebug, logError } from '@/utils/log';
import { getCSRFFromCookie } from '@/utils/server/security';
import { ManagedAppSingleton } from './managed_config';
import type { ServerCredentials } from './server_credentials';

const DEFAULT_CONFIG = {
  headers: { [HEADER_REQUESTED_WITH]: 'XMLHttpRequest', ...BuildConfig.CustomRequestHeaders },
  sessionConfiguration: {
    allowsCellularAccess: true,
    waitsForConnectivity: false,
    httpMaximumConnectionsPerHost: 100,
    cancelRequestsOnUnauthorized: true,
    collectMetrics: BuildConfig.CollectNetworkMetrics,
  },
  retryPolicyConfiguration: {
    type: RetryTypes.EXPONENTIAL_RETRY,
    retryLimit: 3,
    exponentialBackoffBase: 2,
    exponentialBackoffScale: 0.5,
  },
  requestAdapterConfiguration: { bearerAuthTokenResponseHeader: 'token' },
};

const INVALID_CERTIFICATE = -299;

/** Keeps the client of every server that the app knows. */
class NetworkManager {
  clients: Record<string, Client> = {};

  async init(credentials: ServerCredentials[]): Promise<void> {
    for (const { serverUrl, token } of credentials) {
      try {
        await this.createClient(serverUrl, token);
      } catch (error) {
        logError('NetworkManager init error', error);
      }
    }
  }

  /** Builds the server's client, which replaces an earlier one. */
  async createClient(serverUrl: string, token?: string): Promise<Client> {
    const client = await this.buildClient(serverUrl, token);
    this.clients[serverUrl] = client;
    return client;
  }

  /** For single requests without the client in `clients`. Don't invalidate the result: both clients share a session. */
  async buildClient(serverUrl: string, token?: string): Promise<Client> {
    const { Client } = await import('@/client/rest/client'); // loaded here, as the first screen needs no client
    try {
      const config = await this.buildConfig();
      const { client } = await getOrCreateAPIClient(serverUrl, {
        configuration: config,
        errorHandler: this.clientErrorEventHandler,
      });
      return new Client(client, { bearerToken: token, csrfToken: await getCSRFFromCookie(serverUrl) });
    } catch (error) {
      const intl = {
        id: t('apps.error.network.no_server'),
        defaultMessage: 'Can’t find this server. Check spelling and URL format.',
      };
      throw new ClientError(serverUrl, { message: intl.defaultMessage, intl, url: serverUrl, details: error });
    }
  }

  getClient(serverUrl: string): Client {
    const client = this.clients[serverUrl];
    if (!client) throw new Error(`${serverUrl} client not found`);
    return client;
  }

  invalidateClient(serverUrl: string): void {
    this.clients[serverUrl]?.invalidate();
    delete this.clients[serverUrl];
  }

  /** Screens that add a server or log in to one call this when they close. A server that is in use keeps its client. */
  dropUnusedClient(serverUrl: string): void {
    if (!DatabaseManagerSingleton.serverDatabases[serverUrl]) this.invalidateClient(serverUrl);
  }

  async buildConfig(): Promise<APIClientConfiguration> {
    const managed = ManagedAppSingleton.enabled ? await EmmModule.getManagedConfig() : {};
    const userAgent = `Vorlinde Mobile/${version}+${buildNumber} (${systemName}; ${systemVersion}; ${model})`;
    return {
      ...DEFAULT_CONFIG,
      headers: { [HEADER_USER_AGENT]: userAgent, ...DEFAULT_CONFIG.headers },
      sessionConfiguration: {
        ...DEFAULT_CONFIG.sessionConfiguration,
        waitsForConnectivity: managed.useVPN === 'true',
        timeoutIntervalForRequest: milliseconds(managed.timeout),
        timeoutIntervalForResource: milliseconds(managed.timeoutVPN),
      },
    };
  }

  clientErrorEventHandler = ({ serverUrl, errorCode, errorDescription }: ClientErrorEvent): void => {
    if (errorCode !== INVALID_CERTIFICATE) return;
    logDebug('Invalid SSL certificate:', errorDescription);
    alertInvalidCertificate(serverUrl);
  };

  reset(): void {
    for (const serverUrl of Object.keys(this.clients)) this.invalidateClient(serverUrl);
  }
}

function alertInvalidCertificate(serverUrl: string) {
  const intl = getIntlShape();
  const title = { id: t('server.invalid.certificate.title'), defaultMessage: 'Invalid SSL certificate' };
  const description = {
    id: t('server.invalid.certificate.description'),
    defaultMessage:
      'The certificate for this server is invalid.\nYou might be connecting to a server that is pretending to be “{hostname}” which could put your confidential information at risk.',
  };
  const { hostname } = new URL(serverUrl);
  Alert.alert(intl.formatMessage(title), intl.formatMessage(description, { hostname }));
}

/** Undefined unless the text begins with a number. */
const milliseconds = (text = '') => Number.parseInt(text, 10) || undefined;

export const NetworkManagerSingleton = new NetworkManager();
