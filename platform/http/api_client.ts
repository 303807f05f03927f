import { get as getCredentials } from '@platform/credentials/credentials';
import { read, write } from '@platform/files/files';
import { nameOf } from '@platform/files/stored_path';
import type {
  APIClientConfiguration,
  ClientErrorEvent,
  Multipart,
  RequestOptions,
  UploadOptions,
} from './client_options';
import { type ClientResponse, readResponse } from './client_response';
import { ConnectionError, isCertificateError, namingCuts } from './connection_error';
import { ServerTurns } from './connections';
import { withMetrics } from './metrics';
import { relayPath } from './relay_address';
import { type RelayOptions, relayFetch } from './relay_fetch';
import { until, withRetries } from './retry';
import { Silence } from './silence';
import { startTransfer, type TransferTask } from './transfer_task';
import { Turns } from './turns';

export { RetryTypes } from './retry';

/** Milliseconds without progress. */
export const DOWNLOAD_TIMEOUT = 120_000;
const UPLOAD_TIMEOUT = 180_000;
const REQUEST_TIMEOUT = 30_000;

/** Transfers at once. They always leave a connection to small requests, if the server has several. */
const MOST_TRANSFERS = 3;

const INVALID_SERVER_CERTIFICATE = -299;

/** The methods that may be sent again. Any other could do its work twice. */
const REPEATABLE = ['GET', 'HEAD', 'PUT', 'DELETE'];

/** Headers that only the client's own server may see. */
const SECRETS = ['authorization', 'x-csrf-token'];

interface DownloadResponse extends ClientResponse {
  data: { path: string };
}

type ErrorHandler = (error: ClientErrorEvent) => void;

const clients = new Map<string, APIClient>();

interface GetOrCreateAPIClientOptions {
  configuration?: APIClientConfiguration;
  errorHandler?: ErrorHandler;
}

/** The client for a server's URL. There is one for each URL, and it takes on the newest configuration. */
export async function getOrCreateAPIClient(
  serverUrl: string,
  { configuration = {}, errorHandler = () => {} }: GetOrCreateAPIClientOptions = {},
) {
  const client = clients.get(serverUrl) ?? new APIClient(serverUrl);
  client.configure(configuration, errorHandler);
  clients.set(serverUrl, client);
  return { client };
}

/**
 * A server's HTTP session. A request resolves with any answer, even with one like 404 or 500, and fails only when there
 * is none.
 */
export class APIClient {
  readonly get = this.#method('GET');
  readonly put = this.#method('PUT');
  readonly post = this.#method('POST');
  readonly patch = this.#method('PATCH');
  readonly delete = this.#method('DELETE');
  readonly baseUrl: string;
  #configuration: APIClientConfiguration = {};
  #onError: ErrorHandler = () => {};
  #session = new AbortController();
  #certificateReported = false;
  readonly #requests = new ServerTurns();
  readonly #transfers = new Turns(() => Math.max(1, Math.min(MOST_TRANSFERS, this.#requests.most - 1)));

  constructor(serverUrl: string) {
    if (!/^https?:$/.test(new URL(serverUrl).protocol)) throw new Error(`Not a server's address: ${serverUrl}`);
    this.baseUrl = serverUrl;
  }

  configure(configuration: APIClientConfiguration, onError: ErrorHandler) {
    this.#configuration = configuration;
    this.#onError = onError;
  }

  upload(path: string, file: string, options: UploadOptions = {}): TransferTask<ClientResponse> {
    const { method = 'POST', multipart, timeoutInterval = UPLOAD_TIMEOUT } = options;
    return startTransfer(timeoutInterval, this.#transferring, async (signal, onUpload) => {
      const content = await read(file);
      const body = multipart ? formWith(content, nameOf(file), multipart) : content;
      return this.#requests.run(signal, async () =>
        readResponse(await this.#fetchSignedIn(path, { method, body, signal, onUpload })),
      );
    });
  }

  /**
   * Stores the answer as `file` once all of it has come. Fails for a code outside 2xx, with the code as the error's
   * `status_code`.
   */
  download(path: string, file: string, options: { timeoutInterval?: number } = {}): TransferTask<DownloadResponse> {
    const { timeoutInterval = DOWNLOAD_TIMEOUT } = options;
    return startTransfer(timeoutInterval, this.#transferring, (signal, onDownload) =>
      this.#requests.run(signal, async () => {
        const response = await this.#fetchSignedIn(path, { signal, onDownload });
        if (!response.ok) throw refusal(await readResponse(response));
        await write(file, await namingCuts(response.blob()));
        const headers = Object.fromEntries(response.headers);
        return { ok: true, code: response.status, headers, data: { path: file.replace(/^file:\/\//, '') } };
      }),
    );
  }

  /** Ends the session and its requests. */
  invalidate() {
    if (clients.get(this.baseUrl) === this) clients.delete(this.baseUrl);
    this.#requests.end();
    this.#session.abort(new ConnectionError('cancelled', 'cancelled'));
  }

  get #transferring() {
    return { signal: this.#session.signal, turns: this.#transfers };
  }

  #method(method: string) {
    return (path: string, options: RequestOptions = {}) => this.#request(method, path, options);
  }

  async #request(method: string, path: string, options: RequestOptions): Promise<ClientResponse> {
    const { sessionConfiguration: session = {}, retryPolicyConfiguration } = this.#configuration;
    const interval = options.timeoutInterval || session.timeoutIntervalForRequest || REQUEST_TIMEOUT;
    // Limits the whole request: nobody calls `breakIt` on this one.
    const limit = session.timeoutIntervalForResource ? new Silence(session.timeoutIntervalForResource) : undefined;
    const silence = new Silence(interval, this.#session.signal, ...(limit ? [limit.signal] : []));
    const { signal, breakIt: onDownload } = silence;
    const { keepalive } = options;
    const ask = async (retry: number) => {
      const response = await this.#fetch(path, { method, ...contentOf(options), keepalive, signal, onDownload });
      // An earlier try has deleted it, but the answer was lost.
      const hasDoneIt = method === 'DELETE' && retry > 0 && response.status === 404;
      return readResponse(hasDoneIt ? new Response(null, { status: 204, headers: response.headers }) : response);
    };
    // A request with `keepalive` doesn't wait for its turn, which may not come before the page ends. The browser
    // finishes the request after that.
    const request = (retry: number) => (keepalive ? ask(retry) : this.#requests.run(signal, () => ask(retry)));
    const measured = (retry: number) => withMetrics(relayPath(this.#resolve(path)), () => request(retry));
    const retries = { ...retryPolicyConfiguration, ...options.retryPolicyConfiguration };
    try {
      if (session.waitsForConnectivity) await untilOnline(signal);
      const send = session.collectMetrics ? measured : request;
      return await withRetries(REPEATABLE.includes(method) ? retries : {}, signal, send);
    } finally {
      silence.end();
      limit?.end();
    }
  }

  /** Adds the session's token, since the callers of `upload` and `download` give no headers. */
  async #fetchSignedIn(path: string, options: RelayOptions) {
    const credentials = await getCredentials(this.baseUrl);
    const headers: Record<string, string> = credentials ? { authorization: `Bearer ${credentials.token}` } : {};
    return this.#fetch(path, { ...options, headers, cookies: false });
  }

  async #fetch(path: string, options: RelayOptions) {
    const address = this.#resolve(path);
    const foreign = new URL(address).origin !== new URL(this.baseUrl).origin;
    const headers = joinHeaders(this.#configuration.headers, options.headers);
    if (foreign) for (const secret of SECRETS) delete headers[secret];
    try {
      // Always asks the server: the browser may have kept what a gateway once sent in its place.
      const response = await relayFetch(address, { ...options, cache: 'no-cache', headers });
      if (!foreign) this.#certificateReported = false;
      return response.status === 401 && headers.authorization ? await this.#cancelOthers(response) : response;
    } catch (error) {
      if (!foreign) this.#reportCertificate(error);
      throw error;
    }
  }

  #resolve(path: string) {
    return path.startsWith('/') ? this.baseUrl + path : path;
  }

  /**
   * After a 401 the server would refuse the session's other requests too, so they end as well if the configuration says
   * so.
   */
  async #cancelOthers(refusal: Response) {
    if (!this.#configuration.sessionConfiguration?.cancelRequestsOnUnauthorized) return refusal;
    const body = await refusal.blob(); // read first, because `abort` ends this request too
    this.#session.abort(new ConnectionError('cancelled', 'cancelled'));
    this.#session = new AbortController();
    return new Response(body, refusal);
  }

  /** Calls `#onError` only once until the server answers again, since the person sees an alert each time. */
  #reportCertificate(error: unknown) {
    if (this.#certificateReported || !isCertificateError(error)) return;
    this.#certificateReported = true;
    const { baseUrl: serverUrl } = this;
    this.#onError({ serverUrl, errorCode: INVALID_SERVER_CERTIFICATE, errorDescription: error.message });
  }
}

async function untilOnline(signal: AbortSignal) {
  if (!navigator.onLine) await until(signal, (resolve) => addEventListener('online', resolve, { once: true }));
}

function contentOf({ body, headers }: RequestOptions) {
  if (body === undefined || body === null) return { headers };
  const text = typeof body === 'string' ? body : JSON.stringify(body);
  return { body: text, headers: joinHeaders({ 'content-type': 'application/json' }, headers) };
}

/** A later header replaces an earlier one of the same name, in whatever case the name is written. */
function joinHeaders(...headers: (Record<string, string> | undefined)[]): Record<string, string> {
  const entries = headers.flatMap((some) => Object.entries(some ?? {}));
  return Object.fromEntries(entries.map(([name, value]) => [name.toLowerCase(), value]));
}

function formWith(content: Blob, name: string, { fileKey = 'files', fileType, data = {} }: Multipart) {
  const form = new FormData();
  for (const [field, value] of Object.entries(data)) form.append(field, value);
  form.append(fileKey, content.type ? content : new Blob([content], { type: fileType }), name);
  return form;
}

function refusal({ code, data }: ClientResponse) {
  const { message = `Response with status code ${code}` } = Object(data) as { message?: string };
  return Object.assign(new Error(message), { status_code: code });
}
