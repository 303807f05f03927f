// A connection to the server that a test can break or delay. Use it instead of the `relay` of `test_platform`:
//
//   vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_line')).relay);

import { ConnectionError } from '@platform/http/connection_error';
import type { RelayOptions } from '@platform/http/relay_fetch';
import { relay as goodRelay } from './test_platform';

type Send = () => Promise<Response>;

/**
 * `isDown` breaks the connection. `onChange` may answer requests that change something; where it returns undefined, the
 * request is sent normally. Requests that are sent while there is a `hold` get their answers only once the `hold` has
 * resolved.
 */
export const line: {
  isDown: boolean;
  onChange?: (path: string, send: Send) => Promise<Response> | undefined;
  hold?: Promise<unknown>;
} = { isDown: false };

export const lost = () => new ConnectionError('host', 'There is no connection');

export const refusal = (status = 403) =>
  Response.json({ id: 'no', message: 'No right', status_code: status }, { status });

export function mendLine() {
  line.isDown = false;
  line.onChange = undefined;
  line.hold = undefined;
}

export const relay = {
  ...goodRelay,
  async relayFetch(address: string, options: RelayOptions = {}) {
    if (line.isDown) throw lost();
    const send = () => goodRelay.relayFetch(address, options);
    const { hold } = line;
    const isChange = (options.method ?? 'GET') !== 'GET';
    const answer = await ((isChange && line.onChange?.(new URL(address).pathname, send)) || send());
    await hold;
    if (line.isDown) throw lost();
    return answer;
  },
};
