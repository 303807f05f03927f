// A `Session` for tests, without host and browser.

import type { RequestOptions } from '@platform/http/client_options';
import type { ClientResponse } from '@platform/http/client_response';
import type { Session } from '@/client/rest/request';

type Answer = (method: string, path: string, options: RequestOptions) => Promise<ClientResponse>;

/** Passes every request to `answer`. Uploads and downloads aren't supported. */
export function openTestSession(baseUrl: string, answer: Answer): Session {
  const method =
    (name: string) =>
    (path: string, options: RequestOptions = {}) =>
      answer(name, path, options);
  const transfer = () => {
    throw new Error('This session carries no files');
  };
  return {
    baseUrl,
    get: method('GET'),
    put: method('PUT'),
    post: method('POST'),
    patch: method('PATCH'),
    delete: method('DELETE'),
    upload: transfer,
    download: transfer,
    invalidate: () => {},
  };
}
