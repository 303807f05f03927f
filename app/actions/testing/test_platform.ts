// Replaces a browser's parts in tests on Node. Imports nothing of the app, which would load what is replaced.

import { ConnectionError } from '@platform/http/connection_error';
import type { RelayOptions } from '@platform/http/relay_fetch';
import { NEVER } from 'rxjs';
import { WebSocket } from 'ws';

/** Sends requests directly to the server, without the host. */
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

/** Keeps secrets in memory. */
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

/** Opens websockets directly to the server, without the host. */
export const sockets = {
  NOT_CONNECTED: 4502,
  REFUSED: 'relay-refused',
  relaySocket: (address: string, headers: Record<string, string> = {}) =>
    new WebSocket(address, { headers }).on('error', () => {}),
};

/** Replaces the websocket manager, so that no events arrive. */
export const silence = {
  WebsocketManagerSingleton: {
    createClient() {},
    doubt() {},
    getClient() {},
    getConnectedSubject: () => NEVER,
    async initializeClient() {},
    resync() {},
    async whenCurrent() {},
  },
};
