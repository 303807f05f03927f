import { set as setServerCredentials } from '@platform/credentials/credentials';
import type { APIClient } from '@platform/http/api_client';
import type { RequestOptions } from '@platform/http/client_options';
import type { ClientResponse } from '@platform/http/client_response';
import { BuildConfig } from '@/constants/build_config';
import { Events } from '@/constants/events';
import { noteServerTime } from '@/state/server_clock';
import { DeviceEvents } from '@/utils/device_events';
import { logError } from '@/utils/log';
import { isErrorWithStatusCode } from '@/utils/server/client_error';
import { semverFromServerVersion } from '@/utils/server/version';
import { fieldsOf } from '@/utils/values';
import { ClientError, invalidResponse, refusalOf } from './client_error';
import {
  HEADER_AUTH,
  HEADER_BEARER,
  HEADER_CACHE_CONTROL,
  HEADER_DATE,
  HEADER_TOKEN,
  HEADER_X_CSRF_TOKEN,
  HEADER_X_VERSION_ID,
} from './constants';
import { type GroupLabel, RequestGroups } from './metrics';
import { Patience } from './patience';

/** What a client needs of the HTTP layer to reach its server. */
export type Session = Pick<
  APIClient,
  'baseUrl' | 'delete' | 'download' | 'get' | 'invalidate' | 'patch' | 'post' | 'put' | 'upload'
>;

interface FetchOptions {
  method: string;
  /** A string is sent as it is, anything else as JSON. */
  body?: unknown;
  /** Override the client's own headers of the same name. */
  headers?: Record<string, string>;
  /** The data load in which the request is measured. */
  groupLabel?: GroupLabel;
  /** Lets the browser finish the request after the page is closed. */
  keepalive?: boolean;
  noRetry?: boolean;
  /** In milliseconds. */
  timeoutInterval?: number;
}

const INVALID_METHOD = { id: 'mobile.request.invalid_request_method', defaultMessage: 'Invalid request method' };

const METHODS = ['get', 'put', 'post', 'patch', 'delete'] as const;

/** Sends the requests of all routes. Throws a `ClientError` when one fails, without logging it. */
export class Requester {
  readonly apiClient: Session;
  readonly requestGroups: RequestGroups;
  readonly patience = new Patience();
  /** Whether the app reports its errors to the server. */
  enableLogging = false;
  /** The server's version as major.minor.patch, from its last answer. */
  serverVersion = '';
  #csrfToken = '';
  #headers: Record<string, string> = {};

  constructor(apiClient: Session, { bearerToken, csrfToken }: { bearerToken?: string; csrfToken?: string } = {}) {
    this.apiClient = apiClient;
    this.requestGroups = new RequestGroups(apiClient.baseUrl);
    if (bearerToken) this.setBearerToken(bearerToken);
    if (csrfToken) this.setCSRFToken(csrfToken);
  }

  /** Resolves to the answer's body, or `{}` if it has none. `T` isn't checked. */
  async doFetch<T>(url: string, options: FetchOptions, answer?: { returnDataOnly?: true }): Promise<T>;
  /** Resolves to the whole answer, with its headers and status. */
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
    const askedAt = Date.now();
    const response = await (measured ? this.requestGroups.measure(groupLabel, url, send) : send());
    if (!headerOf(response, HEADER_CACHE_CONTROL)) this.#noteServer(response, askedAt); // another answer may be old
    const token = headerOf(response, HEADER_TOKEN);
    if (token) this.setBearerToken(token);
    if (!response.ok) throw refusalOf(this.apiClient.baseUrl, url, response);
    if (response.isUnreadable || isPage(response)) throw invalidResponse(this.apiClient.baseUrl, url);
    return returnDataOnly ? (response.data ?? {}) : response;
  }

  /**
   * Resolves to the list in the answer's body or, with `field`, in that field of the body. Some servers write an empty
   * list as `null`. Anything else fails: taken for an empty list, it would delete what is stored.
   */
  async doFetchList<T>(url: string, options: FetchOptions, field?: string): Promise<T[]> {
    const { data } = await this.doFetch(url, options, { returnDataOnly: false });
    const list = field ? fieldsOf(data)[field] : data;
    if (list === null) return [];
    if (!Array.isArray(list)) throw invalidResponse(this.apiClient.baseUrl, url);
    return list;
  }

  /** Sends the token with all further requests, and stores it for the next start. */
  setBearerToken(token: string) {
    this.#headers[HEADER_AUTH] = `${HEADER_BEARER} ${token}`;
    setServerCredentials(this.apiClient.baseUrl, token).catch((error) => logError('error on setBearerToken', error));
  }

  /** The server refuses changes without this token. */
  setCSRFToken(token: string) {
    this.#csrfToken = token;
  }

  getAbsoluteUrl(url: string) {
    return url.startsWith('/') ? this.apiClient.baseUrl + url : url;
  }

  /** Closes the HTTP session and cancels its requests. The server isn't told. */
  invalidate() {
    this.patience.end();
    this.apiClient.invalidate();
  }

  async #send(method: (typeof METHODS)[number], url: string, options: FetchOptions) {
    try {
      return await this.apiClient[method](url, this.buildRequestOptions(options));
    } catch (details) {
      const status = isErrorWithStatusCode(details) && { status_code: details.status_code };
      throw invalidResponse(this.apiClient.baseUrl, url, { ...status, details });
    }
  }

  buildRequestOptions({ method, body, headers, keepalive, noRetry, timeoutInterval }: FetchOptions): RequestOptions {
    return {
      body,
      headers: { ...this.getRequestHeaders(method), ...headers },
      ...(keepalive && { keepalive }),
      ...(noRetry && { retryPolicyConfiguration: { retryLimit: 0 } }),
      ...(timeoutInterval && { timeoutInterval }),
    };
  }

  /** The client's own headers for a request with this method. */
  getRequestHeaders(method: string): Record<string, string> {
    const changes = method.toLowerCase() !== 'get';
    return { ...this.#headers, ...(changes && this.#csrfToken && { [HEADER_X_CSRF_TOKEN]: this.#csrfToken }) };
  }

  /** Notes the server's time and version. Emits `SERVER_VERSION_CHANGED` for a new one. */
  #noteServer(response: ClientResponse, askedAt: number) {
    const time = Date.parse(headerOf(response, HEADER_DATE) ?? '');
    if (time) noteServerTime(this.apiClient.baseUrl, time, { askedAt });
    const serverVersion = semverFromServerVersion(headerOf(response, HEADER_X_VERSION_ID));
    if (!serverVersion || serverVersion === this.serverVersion) return;
    this.serverVersion = serverVersion;
    DeviceEvents.emit(Events.SERVER_VERSION_CHANGED, { serverUrl: this.apiClient.baseUrl, serverVersion });
  }
}

/** The HTTP layer gives header names in lower case, test sessions as they are written. */
const headerOf = ({ headers }: ClientResponse, name: string) => headers[name.toLowerCase()] ?? headers[name];

/**
 * Whether the answer is a web page. Then it didn't come from the server, but for instance from a hotel network's
 * sign-in.
 */
const isPage = (response: ClientResponse) =>
  response.data === undefined && headerOf(response, 'Content-Type')?.startsWith('text/html');
