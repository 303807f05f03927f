/*
 * Runs both redirect functions against a stubbed fetch, whose response headers tell which
 * redirects were followed or why the request failed. Each test sets that answer first and then
 * compares the returned address, or the error, with what was typed.
 */
import { ConnectionError } from '@platform/http/connection_error';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setLogSink } from '@/utils/log';
import { getServerUrlAfterRedirect, getUrlAfterRedirect } from './redirect';

vi.mock('@platform/http/cookies', () => ({ cookieHeader: async () => '', storeCookies: async () => {} }));
const relay = vi.fn<typeof fetch>();

// The reset also clears the recorded calls, so a test that compares the requested paths sees only
// its own.
beforeEach(() => {
  relay.mockReset();
  vi.stubGlobal('fetch', relay);
  setLogSink(() => {});
});
afterEach(() => void vi.unstubAllGlobals());

const answer = (headers: Record<string, string>) =>
  relay.mockImplementation(async () => new Response(null, { headers }));

// The server's address loses its query and last slash and becomes https, while the link keeps the
// target as it came. A typed fragment is added because the target has none.
test('the last redirect counts', async () => {
  answer({ 'relay-redirects': '["https://b.example/", "http://c.example/chat/?d=1"]' });
  expect(await getServerUrlAfterRedirect('a.example')).toEqual({ url: 'https://c.example/chat' });
  expect(await getUrlAfterRedirect('a.example')).toEqual({ url: 'http://c.example/chat/?d=1' });
  expect(await getUrlAfterRedirect('a.example#e')).toEqual({ url: 'http://c.example/chat/?d=1#e' });
});

test('a link keeps its query, a server’s address does not', async () => {
  answer({ 'relay-redirects': '[]' });
  expect(await getUrlAfterRedirect('a.example/b?c=1#d')).toEqual({ url: 'https://a.example/b?c=1#d' });
  expect(await getServerUrlAfterRedirect('a.example/b?c=1#d', { useHttp: true })).toEqual({
    url: 'http://a.example/b',
  });
  // The fragment stays out of the request and is put back only in the result.
  expect(relay.mock.calls.map(([path]) => path)).toEqual(['/relay/https/a.example/b?c=1', '/relay/http/a.example/b']);
  for (const url of ['https://a.example/b/', 'https://a.example/b/#/c/?d']) {
    expect(await getUrlAfterRedirect(url)).toEqual({ url });
  }
});

test('a link that may not be checked is taken as it is, a server is not', async () => {
  answer({ 'relay-error': 'forbidden not here' });
  expect(await getUrlAfterRedirect('a.example')).toEqual({ url: 'https://a.example' });
  // The https form is tried first. As that is forbidden too, the typed http scheme leads to a
  // second try, whose refusal returns the http address.
  expect(await getUrlAfterRedirect('http://10.0.0.7/a?b')).toEqual({ url: 'http://10.0.0.7/a?b' });
  expect(await getServerUrlAfterRedirect('a.example')).toEqual({ error: expect.any(ConnectionError) });
  // Only the kind "forbidden" lets a link through unchecked; a failed name lookup remains an
  // error.
  answer({ 'relay-error': 'dns unknown' });
  expect(await getUrlAfterRedirect('a.example')).toEqual({ error: expect.any(ConnectionError) });
});
