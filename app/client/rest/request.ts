import { set as setServerCredentials } from '@platform/credentials/credentials';
import type { APIClient } from '@platform/http/api_client';
import type { RequestOptions } from '@platform/http/client_options';
import type { ClientResponse } from '@platform/http/client_response';
import { BuildConfig } from '@/constants/build_config';
import { Events } from '@/constants/events';
import { DeviceEvents } from '@/utils/device_events';
import { logError } from '@/utils/log';
import { isErrorWithStatusCode } from '@/utils/server/client_error';
import { semverFromServerVersion } from '@/utils/server/version';
import { ClientError, invalidResponse, refusalOf } from './client_error';
import {
  HEADER_AUTH,
  HEADER_BEARER,
  HEADER_CACHE_CONTROL,
  HEADER_TOKEN,
  HEADER_X_CSRF_TOKEN,
  HEADER_X_VERSION_ID,
} from './constants';
import { type GroupLabel, RequestGroups } from './metrics';

/** The session through which a client reaches its server. */
export type Session = Pick<
  APIClient,
  'baseUrl' | 'delete' | 'download' | 'get' | 'invalidate' | 'patch' | 'post' | 'put' | 'upload'
>;

interface FetchOptions {
  method: string;
  /** A text is sent as it is, anything else as JSON. */
  body?: unknown;
  /** They take the place of the client's own. */
  headers?: Record<string, string>;
  /** The data load that the request belongs to. */
  groupLabel?: GroupLabel;
  /** The request outlives the page. */
  keepalive?: boolean;
  noRetry?: boolean;
  /** In milliseconds. */
  timeoutInterval?: number;
}

const INVALID_METHOD = { id: 'mobile.request.invalid_request_method', defaultMessage: 'Invalid request method' };

const METHODS = ['get', 'put', 'post', 'patch', 'delete'] as const;

/** Sends the requests of all routes. Whatever goes wrong is thrown as a ClientError; nothing is logged or repeated. */
export class Requester {
  readonly apiClient: Session;
  readonly requestGroups: RequestGroups;
  /** Whether the server wants to hear of the app's errors. */
  enableLogging = false;
  /** The last that the server told, as major.minor.patch. */
  serverVersion = '';
  #csrfToken = '';
  #headers: Record<string, string> = {};

  constructor(apiClient: Session, { bearerToken, csrfToken }: { bearerToken?: string; csrfToken?: string } = {}) {
    this.apiClient = apiClient;
    this.requestGroups = new RequestGroups(apiClient.baseUrl);
    if (bearerToken) this.setBearerToken(bearerToken);
    if (csrfToken) this.setCSRFToken(csrfToken);
  }

  /** Gives the answer's body, `{}` if it has none. The caller says what the server is known to answer there. */
  async doFetch<T>(url: string, options: FetchOptions, answer?: { returnDataOnly?: true }): Promise<T>;
  /** Gives the whole answer. */
  async doFetch<T>(url: string, options: FetchOptions, answer: { returnDataOnly: false }): Promise<ClientResponse<T>>;
  async doFetch(url: string, options: FetchOptions, { returnDataOnly = true } = {}): Promise<unknown> {
    const method = METHODS.find((name) => name === options.method.toLowerCase());
    if (!method) {
      const { baseUrl } = this.apiClient;
      return { error: new ClientError(baseUrl, { message: INVALID_METHOD.defaultMessage, intl: INVALID_METHOD, url }) };
    }

    const send = () => this.#send(method, url, options);
    const { groupLabel } = options;
    const measured = groupLabel && BuildConfig.CollectNetworkMetrics;
    const response = await (measured ? this.requestGroups.measure(groupLabel, url, send) : send());
    this.#noteVersion(response);
    const token = headerOf(response, HEADER_TOKEN);
    if (token) this.setBearerToken(token);
    if (!response.ok) throw refusalOf(this.apiClient.baseUrl, url, response);
    if (response.isUnreadable || isPage(response)) throw invalidResponse(this.apiClient.baseUrl, url);
    return returnDataOnly ? (response.data ?? {}) : response;
  }

  /** Signs the requests from now on, and keeps the token for the next start. */
  setBearerToken(token: string) {
    this.#headers[HEADER_AUTH] = `${HEADER_BEARER} ${token}`;
    setServerCredentials(this.apiClient.baseUrl, token).catch((error) => logError('error on setBearerToken', error));
  }

  /** What the server wants back with every change. */
  setCSRFToken(token: string) {
    this.#csrfToken = token;
  }

  getAbsoluteUrl(url: string) {
    return url.startsWith('/') ? this.apiClient.baseUrl + url : url;
  }

  /** Ends the session with the server, and the requests under way. */
  invalidate() {
    this.apiClient.invalidate();
  }

  async #send(method: (typeof METHODS)[number], url: string, options: FetchOptions) {
    try {
      return await this.apiClient[method](url, this.#sessionOptions(options));
    } catch (details) {
      const status = isErrorWithStatusCode(details) && { status_code: details.status_code };
      throw invalidResponse(this.apiClient.baseUrl, url, { ...status, details });
    }
  }

  #sessionOptions({ method, body, headers, keepalive, noRetry, timeoutInterval }: FetchOptions): RequestOptions {
    const changes = method.toLowerCase() !== 'get';
    const csrf = changes && this.#csrfToken && { [HEADER_X_CSRF_TOKEN]: this.#csrfToken };
    return {
      body,
      headers: { ...this.#headers, ...csrf, ...headers },
      ...(keepalive && { keepalive }),
      ...(noRetry && { retryPolicyConfiguration: { retryLimit: 0 } }),
      ...(timeoutInterval && { timeoutInterval }),
    };
  }

  /** Answers that may come out of a cache say nothing of the server's version now. */
  #noteVersion(response: ClientResponse) {
    const serverVersion = semverFromServerVersion(headerOf(response, HEADER_X_VERSION_ID));
    if (!serverVersion || serverVersion === this.serverVersion || headerOf(response, HEADER_CACHE_CONTROL)) return;
    this.serverVersion = serverVersion;
    DeviceEvents.emit(Events.SERVER_VERSION_CHANGED, { serverUrl: this.apiClient.baseUrl, serverVersion });
  }
}

/** Sessions give names in lower case. */
const headerOf = ({ headers }: ClientResponse, name: string) => headers[name.toLowerCase()] ?? headers[name];

/** Not from the server but from something on the way, such as the sign-in of a hotel's network. */
const isPage = (response: ClientResponse) =>
  response.data === undefined && headerOf(response, 'Content-Type')?.startsWith('text/html');
