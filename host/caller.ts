import type { IncomingMessage } from 'node:http';

/**
 * The address of whoever sends a request, which chat servers need for their limits and logs. Only a proxy that the host's
 * owner trusts may name another one than its own; a browser could claim any.
 */
export function callerOf({ socket, headers }: IncomingMessage, trusted: readonly string[]): string {
  const named = String(headers['x-forwarded-for'] ?? '').split(',');
  const road = [...named, socket.remoteAddress ?? ''].map(plainAddress).filter(Boolean);
  return road.findLast((address) => !trusted.includes(address)) ?? road[0] ?? '';
}

/** Node gives an IPv4 address within an IPv6 one where it listens on both. */
const plainAddress = (address: string) => address.trim().replace(/^::ffff:(?=\d+\.)/, '');
