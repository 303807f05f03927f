// What stands for a browser's parts in tests on Node.

import { ConnectionError } from '@platform/http/connection_error';
import type { RelayOptions } from '@platform/http/relay_fetch';

/** Asks servers directly. */
export const relay = {
  async relayFetch(address: string, { body, headers, method, signal }: RelayOptions = {}) {
    try {
      return await fetch(address, { body, headers, method, signal });
    } catch (error) {
      throw error instanceof TypeError ? new ConnectionError('refused', error.message) : error;
    }
  },
  redirectsOf: () => [],
};

const secrets = new Map<string, string>();

/** Keeps secrets as long as the test lasts. */
export const keychain = {
  readSecret: async (name: string) => secrets.get(name),
  async changeSecret(name: string, change: (value: string | undefined) => string | undefined) {
    const value = change(secrets.get(name));
    if (value === undefined) secrets.delete(name);
    else secrets.set(name, value);
  },
  secretNames: async () => [...secrets.keys()],
  allStored: async () => {},
  forgetSecrets: () => {},
  reset: () => secrets.clear(),
};
