import type { IncomingMessage } from 'node:http';
import { report } from './report';

/** The end of the list counts, and a stranger can put thousands of commas before it. */
const MOST_LETTERS = 1000;

/**
 * The address of whoever sends a request, which chat servers need for their limits and logs. Only a proxy that the host's
 * owner trusts may name another one than its own; a browser could claim any.
 */
export function callerOf({ socket, headers }: IncomingMessage, trusted: readonly string[]): string {
  const named = String(headers['x-forwarded-for'] ?? '')
    .slice(-MOST_LETTERS)
    .split(',');
  const road = [...named, socket.remoteAddress ?? ''].map(plainAddress).filter(Boolean);
  return road.findLast((address) => !trusted.includes(address)) ?? road[0] ?? '';
}

/** Says so if everybody behind a proxy counts as one caller, since the host's owner hasn't named it. */
export function warnOfStranger({ socket, headers }: IncomingMessage, trusted: readonly string[]) {
  const address = plainAddress(socket.remoteAddress ?? '');
  if (headers['x-forwarded-for'] && !trusted.includes(address))
    report(`${address} says whose requests it passes on`, 'if it is your proxy, name it in TRUSTED_PROXIES');
}

/** Node gives an IPv4 address within an IPv6 one where it listens on both. */
const plainAddress = (address: string) => address.trim().replace(/^::ffff:(?=\d+\.)/, '');
