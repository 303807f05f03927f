/*
 * Checks how `Requester` turns failed or odd answers into a `ClientError`, reads lists, builds
 * headers and learns of tokens, server versions and server time. No network is used: the session's
 * handler records the options of each request in `requests` and spreads `answer()` over a plain
 * 200 answer. A test therefore sets `answer` before it fetches and looks at `requests` afterwards.
 * `beforeEach` resets both and builds a new client, so that no token or version carries over.
 */
import { set as setServerCredentials } from '@platform/credentials/credentials';
import type { RequestOptions } from '@platform/http/client_options';
import type { ClientResponse } from '@platform/http/client_response';
import { DeviceEventEmitter } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openTestSession } from '@/client/testing/test_session';
import { Events } from '@/constants/events';
import { serverNow } from '@/state/server_clock';
import { ClientError } from './client_error';
import { Requester } from './request';

// Has to return a promise: `setBearerToken` calls `.catch` on the result, and the constructor
// already runs it.
vi.mock('@platform/credentials/credentials', () => ({ set: vi.fn(async () => {}) }));

const SERVER = 'https://chat.example.com';
const ROUTE = '/api/v4/posts/p1?x=secret';

const requests: RequestOptions[] = [];
/**
 * Called anew for each request, so it may also throw to stand for a request that got no answer.
 */
let answer: () => Partial<ClientResponse>;
let client: Requester;

beforeEach(() => {
  requests.length = 0;
  answer = () => ({});
  const session = openTestSession(SERVER, async (_method, _path, options) => {
    requests.push(options);
    return { ok: true, code: 200, headers: {}, ...answer() };
  });
  client = new Requester(session, { bearerToken: 'first', csrfToken: 'csrf' });
});

const invalid = {
  message: 'Received invalid response from the server.',
  intl: { id: 'mobile.request.invalid_response' },
};
const page = { 'content-type': 'text/html; charset=utf-8' };
/**
 * Without `data` the answer has no body, which is also what `isPage` looks for.
 */
const refused = (code: number, data?: unknown) => ({ ok: false, code, data });

test.each<[string, () => Partial<ClientResponse>, object]>([
  [
    'no answer',
    () => {
      // `status_code` on the thrown error has to reach the `ClientError`, with the error itself
      // kept as `details`.
      throw Object.assign(new Error('timeout'), { status_code: 408 });
    },
    { ...invalid, status_code: 408, details: expect.objectContaining({ message: 'timeout' }) },
  ],
  ['a page from something on the way', () => ({ headers: page }), invalid],
  [
    '401',
    () => refused(401, { id: 'expired', message: 'Login again' }),
    { message: 'Login again', server_error_id: 'expired', status_code: 401 },
  ],
  [
    '404 without a body',
    () => refused(404),
    { message: 'Response with status code 404', intl: { id: 'mobile.request.refused' }, server_error_id: undefined },
  ],
  [
    '413 with a page',
    () => ({ ...refused(413), headers: page }),
    { message: 'Response with status code 413', status_code: 413 },
  ],
  ['a redirect', () => refused(302, null), { message: 'Response with status code 302', status_code: 302 }],
])('%s becomes a ClientError', async (_trouble, given, expected) => {
  answer = given;
  // Turns the rejection into a value. If nothing is thrown, the answer lands in `error` and fails
  // the check for `ClientError`.
  const error = await client
    .doFetch(ROUTE, { method: 'get' }, { returnDataOnly: false })
    .catch((thrown: unknown) => thrown);
  expect(error).toBeInstanceOf(ClientError);
  expect(error).toMatchObject({ ...expected, url: ROUTE });
});

// `GET` is sent because methods are compared in lower case. `head` isn't among the known ones, so
// `doFetch` resolves to an `error` record instead of throwing, and `requests` stays at one.
test('an answer without a body is an empty record, and an unknown method is never sent', async () => {
  expect(await client.doFetch(ROUTE, { method: 'GET' })).toEqual({});
  expect(await client.doFetch(ROUTE, { method: 'head' })).toMatchObject({
    error: { message: 'Invalid request method' },
  });
  expect(requests).toHaveLength(1);
});

// An `undefined` expectation means that the call must reject.
test.each([
  ['an empty list', [], []],
  ['null', null, []],
  ['a list with entries', ['a', 'b'], ['a', 'b']],
  ['no body', undefined, undefined],
  ['a record', { error: 'login required' }, undefined],
  ['a text', 'none', undefined],
])('%s in place of a list gives %j', async (_, data, expected) => {
  const ask = async (body: unknown, field?: string) => {
    answer = () => ({ data: body });
    return client.doFetchList(ROUTE, { method: 'get' }, field);
  };
  // The same data is tried as the whole body and as the field `list` of a record, and both must
  // end alike.
  for (const list of [ask(data), ask({ list: data }, 'list')]) {
    // An empty array is truthy, so `[]` is compared here and doesn't count as a rejection.
    if (expected) expect(await list).toEqual(expected);
    else await expect(list).rejects.toMatchObject(invalid);
  }
});

test('each request carries what its method needs, and a new token counts at once', async () => {
  const headers = { Authorization: 'BEARER other' };
  await client.doFetch(ROUTE, { method: 'get' });
  // The new token comes with a 500: `doFetch` has to take it from the headers before it throws.
  answer = () => ({ ...refused(500), headers: { token: 'second' } });
  await client.doFetch(ROUTE, { method: 'post', headers, noRetry: true }).catch(() => {});
  await client.doFetch(ROUTE, { method: 'delete', timeoutInterval: 50 }).catch(() => {});
  // The GET carries no CSRF token, the POST's own `Authorization` replaces the client's, and the
  // DELETE already uses `second`. `toEqual` ignores keys that are `undefined`, such as `body`.
  expect(requests).toEqual([
    { headers: { Authorization: 'BEARER first' } },
    { headers: { ...headers, 'X-CSRF-Token': 'csrf' }, retryPolicyConfiguration: { retryLimit: 0 } },
    { headers: { Authorization: 'BEARER second', 'X-CSRF-Token': 'csrf' }, timeoutInterval: 50 },
  ]);
  expect(setServerCredentials).toHaveBeenLastCalledWith(SERVER, 'second');
});

test('a new version of the server is announced once', async () => {
  const announced: unknown[] = [];
  const listener = DeviceEventEmitter.addListener(Events.SERVER_VERSION_CHANGED, (event) => announced.push(event));
  // The second repeats the first, and the third is skipped for its `cache-control`. The fourth is
  // found under its mixed-case name, and `10` counts as `10.0.0`.
  const answers: Record<string, string>[] = [
    { 'x-version-id': '9.5.0.9.5.1.abc.true' },
    { 'x-version-id': '9.5.0.9.5.1.abc.true' },
    { 'x-version-id': '8', 'cache-control': 'max-age=60' },
    { 'X-Version-Id': '10' },
  ];
  for (const headers of answers) {
    answer = () => ({ headers });
    await client.doFetch(ROUTE, { method: 'get' });
  }
  listener.remove();
  expect(announced).toEqual(['9.5.0', '10.0.0'].map((serverVersion) => ({ serverUrl: SERVER, serverVersion })));
});

test.each([
  ['right', 0, 0],
  ['an hour ahead', 3_600_000, 1000],
  ['an hour behind', -3_600_000, 0],
])('the server’s time is known from its answers where the device’s clock is %s', async (_, ahead, uncertain) => {
  const time = Date.parse('2026-05-04T12:00:00Z');
  // Freezes the device's clock at the shifted time, for the requests and for `serverNow` alike.
  const onDevice = vi.spyOn(Date, 'now').mockReturnValue(time + ahead);
  onTestFinished(() => onDevice.mockRestore());
  answer = () => ({ headers: { date: new Date(time).toUTCString() } });
  await client.doFetch(ROUTE, { method: 'get' });
  // Two hours older, but marked by `cache-control` as possibly cached, so it must not replace the
  // time noted before.
  answer = () => ({ headers: { date: 'Mon, 04 May 2026 10:00:00 GMT', 'cache-control': 'max-age=9999' } });
  await client.doFetch(ROUTE, { method: 'get' });
  expect(serverNow(SERVER)).toBe(time + uncertain);
});
