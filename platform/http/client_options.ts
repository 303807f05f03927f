import type { RetryPolicy } from './retry';

export interface APIClientConfiguration {
  /** Sent with every request. */
  headers?: Record<string, string>;
  sessionConfiguration?: SessionConfiguration;
  retryPolicyConfiguration?: RetryPolicy;
  /** Without effect: the session reads its token from the credentials. */
  requestAdapterConfiguration?: { bearerAuthTokenResponseHeader?: string };
}

interface SessionConfiguration {
  /** Without effect: the browser uses whichever network the device has. */
  allowsCellularAccess?: boolean;
  /** Without effect: the browser has a limit of its own. */
  httpMaximumConnectionsPerHost?: number;
  /** Whether requests wait for the network, within their time-out. */
  waitsForConnectivity?: boolean;
  /** Whether all requests under way end when the server refuses the session with a 401. */
  cancelRequestsOnUnauthorized?: boolean;
  collectMetrics?: boolean;
  /** Milliseconds for which the server may be silent. */
  timeoutIntervalForRequest?: number;
  /** Milliseconds for all of a request. */
  timeoutIntervalForResource?: number;
}

export interface RequestOptions {
  /** A text is sent as it is, anything else as JSON. */
  body?: unknown;
  headers?: Record<string, string>;
  /** The request outlives the page. Its body has at most 64 kB. */
  keepalive?: boolean;
  retryPolicyConfiguration?: RetryPolicy;
  /** Milliseconds for which the server may be silent, retries included. */
  timeoutInterval?: number;
}

export interface UploadOptions {
  method?: string;
  /** A form with the file and other fields. Without it the file alone is the body. */
  multipart?: Multipart;
  /** Without effect: the server would take the remaining bytes for the whole file. */
  skipBytes?: number;
  /** Milliseconds for which the upload may stand still. */
  timeoutInterval?: number;
}

export interface Multipart {
  /** The form's field for the file. */
  fileKey?: string;
  /** The file's type, for when the browser doesn't know it: Chromium knows none for ".mov". */
  fileType?: string;
  /** Its other fields. */
  data?: Record<string, string>;
}

export interface ClientErrorEvent {
  serverUrl: string;
  errorCode: number;
  errorDescription: string;
}
