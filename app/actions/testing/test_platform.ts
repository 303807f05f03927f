// What stands for a browser's parts in tests on Node. Imports nothing of the app, which loads what it replaces.

import { ConnectionError } from '@platform/http/connection_error';
import type { RelayOptions } from '@platform/http/relay_fetch';
import { WebSocket } from 'ws';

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

/** Connects directly. */
export const sockets = {
  NOT_CONNECTED: 4502,
  REFUSED: 'relay-refused',
  relaySocket: (address: string, headers: Record<string, string> = {}) =>
    new WebSocket(address, { headers }).on('error', () => {}),
};

/** Stands for the websocket manager: a server that doesn't speak up by itself. */
export const silence = {
  WebsocketManagerSingleton: { createClient() {}, getClient() {}, async initializeClient() {}, resync() {} },
};
