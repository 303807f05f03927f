import type { ClientResponse } from '@platform/http/client_response';
import { t } from '@/i18n/messages';
import type { CatalogueText } from '@/utils/server/client_error';
import { cleanUrlForLogging } from '@/utils/url/url';
import { ensureString, fieldsOf } from '@/utils/values';

const INVALID_RESPONSE = {
  id: 'mobile.request.invalid_response',
  defaultMessage: 'Received invalid response from the server.',
};
const REFUSED = {
  id: t('mobile.request.refused'),
  defaultMessage: 'The server couldn’t do this. Please try again later.',
};

interface ClientErrorFields {
  message: string;
  /** The address as the request gave it, mostly a path. */
  url: string;
  intl?: CatalogueText;
  /** The server's own id for this kind of error. */
  server_error_id?: string;
  status_code?: number;
  /** For how many milliseconds the server doesn't want to be asked again. */
  retry_after?: number;
  /** The error that the HTTP layer threw. */
  details?: unknown;
}

/** Why a request to a server failed. */
export class ClientError extends Error implements ClientErrorFields {
  override readonly name = 'ClientError';
  /** Doesn't contain the address. Only `stack` does. */
  override message: string;
  url: string;
  intl?: CatalogueText;
  server_error_id?: string;
  status_code?: number;
  retry_after?: number;
  details?: unknown;

  constructor(serverUrl: string, fields: ClientErrorFields) {
    const address = fields.url.startsWith('/') ? serverUrl + fields.url : fields.url;
    super(`${fields.message}: ${cleanUrlForLogging(serverUrl, address)}`);
    this.message = fields.message;
    this.url = fields.url;
    this.intl = fields.intl;
    this.server_error_id = fields.server_error_id;
    this.status_code = fields.status_code;
    this.retry_after = fields.retry_after;
    this.details = fields.details;
  }
}

/** The error for an unreadable answer or, with `details`, for a request that got no answer at all. */
export const invalidResponse = (serverUrl: string, url: string, more?: { status_code?: number; details: unknown }) =>
  new ClientError(serverUrl, { message: INVALID_RESPONSE.defaultMessage, intl: INVALID_RESPONSE, url, ...more });

/**
 * The error for an answer with a failure status. The server's own `message` is in the user's language already. Without
 * one, the log has the status.
 */
export function refusalOf(serverUrl: string, url: string, { code, data, headers }: Omit<ClientResponse, 'ok'>) {
  const { id, message } = fieldsOf(data);
  const reason = ensureString(message);
  return new ClientError(serverUrl, {
    message: reason || `Response with status code ${code}`,
    url,
    intl: reason ? undefined : REFUSED,
    server_error_id: ensureString(id) || undefined,
    status_code: code,
    retry_after: readPause(headers),
  });
}

/** Reads a number of seconds, or a date. Gives milliseconds, or undefined for anything else and for what is over. */
function readPause({ 'retry-after': value = '', date = '' }: Record<string, string>): number | undefined {
  const pause = /^\d+$/.test(value) ? Number(value) * 1000 : Date.parse(value) - (Date.parse(date) || Date.now());
  return pause > 0 ? pause : undefined;
}
