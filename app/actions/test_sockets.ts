import { WebSocket } from 'ws';

/** Stands for a browser's way to a server in tests on Node: connects directly. */
export const sockets = {
  NOT_CONNECTED: 4502,
  REFUSED: 'relay-refused',
  relaySocket: (address: string, headers: Record<string, string> = {}) =>
    new WebSocket(address, { headers }).on('error', () => {}),
};
