import { expect, test } from 'vitest';
import { isRelayed } from './relay_address';

test.each([
  ['this host', { 'relay-redirects': '[]' }, true],
  ['a host of a former version', { 'content-security-policy': "sandbox; default-src 'none'" }, true],
  ['the same through a proxy with a policy', { 'content-security-policy': "default-src 'self', sandbox" }, true],
  ['a gateway in front of it', { 'content-security-policy': "default-src 'self'" }, false],
])('an answer that %s sends is relayed: %j', (_, headers, expected) =>
  expect(isRelayed({ headers: new Headers(headers) })).toBe(expected),
);
