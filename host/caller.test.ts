import type { IncomingMessage } from 'node:http';
import { expect, test } from 'vitest';
import { callerOf } from './caller';

const PROXY = '10.0.0.1';

test.each([
  ['a browser', '192.0.2.7', undefined, '192.0.2.7'],
  ['a browser that claims another address', '192.0.2.7', '198.51.100.1', '192.0.2.7'],
  ['a proxy that nobody trusts', '10.0.0.9', '192.0.2.7', '10.0.0.9'],
  ['a trusted proxy', PROXY, '192.0.2.7', '192.0.2.7'],
  ['a trusted proxy that adds to what the browser claims', `::ffff:${PROXY}`, '198.51.100.1, 192.0.2.7', '192.0.2.7'],
  ['two trusted proxies', PROXY, `192.0.2.7, ${PROXY}`, '192.0.2.7'],
  ['a trusted proxy that names nobody', PROXY, undefined, PROXY],
])('behind %s, the caller is known', (_, remoteAddress, named, expected) => {
  const request = { socket: { remoteAddress }, headers: { 'x-forwarded-for': named } } as unknown as IncomingMessage;
  expect(callerOf(request, [PROXY])).toBe(expected);
});
