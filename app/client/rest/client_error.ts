import type { CatalogueText } from '@/utils/client_error';
import { cleanUrlForLogging } from '@/utils/url';

interface ClientErrorFields {
  message: string;
  /** As the request named it: mostly a path. */
  url: string;
  intl?: CatalogueText;
  /** By which the server names the error. */
  server_error_id?: string;
  status_code?: number;
  /** What went wrong below. */
  details?: unknown;
}

/** Why a request to a server failed. */
export class ClientError extends Error implements ClientErrorFields {
  override readonly name = 'ClientError';
  /** Without the address, which only the stack shows. */
  override message: string;
  url: string;
  intl?: CatalogueText;
  server_error_id?: string;
  status_code?: number;
  details?: unknown;

  constructor(serverUrl: string, fields: ClientErrorFields) {
    const address = fields.url.startsWith('/') ? serverUrl + fields.url : fields.url;
    super(`${fields.message}: ${cleanUrlForLogging(serverUrl, address)}`);
    this.message = fields.message;
    this.url = fields.url;
    this.intl = fields.intl;
    this.server_error_id = fields.server_error_id;
    this.status_code = fields.status_code;
    this.details = fields.details;
  }
}
