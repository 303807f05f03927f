export const HEADER_AUTH = 'Authorization';
export const HEADER_BEARER = 'BEARER';
export const HEADER_CACHE_CONTROL = 'Cache-Control';
export const HEADER_DATE = 'Date';
export const HEADER_REQUESTED_WITH = 'X-Requested-With';
export const HEADER_TOKEN = 'Token';
export const HEADER_USER_AGENT = 'User-Agent';
export const HEADER_X_CSRF_TOKEN = 'X-CSRF-Token';
export const HEADER_X_VERSION_ID = 'X-Version-Id';

export const PER_PAGE_DEFAULT = 60;

/** `page` counts from 0. `perPage` is how many entries a page has. */
export interface PageOptions {
  page?: number;
  perPage?: number;
}
