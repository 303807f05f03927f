import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { expect, test } from 'vitest';
import { headersForPage, headersForServer } from './relay_headers';

const date = 'Thu, 01 Jan 2026 10:00:00 GMT';
const ofServer: IncomingHttpHeaders = { 'last-modified': date, 'x-version-id': '9.5.0' };
const tagOf = (headers: IncomingHttpHeaders) =>
  headersForPage({ headers: { ...ofServer, ...headers } } as IncomingMessage).etag;

test('a server that only dates its files is asked by their date whether they have changed', () => {
  const tag = String(tagOf({ 'content-type': 'image/png' }));
  expect(headersForServer({ 'if-none-match': tag })).toEqual({ 'if-modified-since': date });
  expect(headersForServer({ 'if-none-match': `W/${tag}` })).toEqual({ 'if-modified-since': date });
  expect(headersForServer({ 'if-range': tag, range: 'bytes=9-' })).toEqual({ 'if-range': date, range: 'bytes=9-' });
});

test.each([
  ['a server’s own tag', { 'content-type': 'image/png', etag: '"a"' }, '"a"'],
  [
    'a gateway’s picture, which the server would confirm',
    { 'content-type': 'image/png', 'x-version-id': undefined },
    undefined,
  ],
  ['a page', { 'content-type': 'text/html; charset=utf-8' }, undefined],
  ['a picture without a date that can be read', { 'content-type': 'image/png', 'last-modified': 'today' }, undefined],
])('%s stays as it is', (_, headers, tag) => expect(tagOf(headers)).toBe(tag));
