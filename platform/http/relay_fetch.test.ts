import { afterEach, expect, test, vi } from 'vitest';
import { relayFetch } from './relay_fetch';

afterEach(() => void vi.unstubAllGlobals());

test.each([
  ['a page to a question', 'GET', 200, 'host'],
  ['a refusal to a question, as while the host is away,', 'GET', 403, 'host'],
  ['a refusal to a change, whose words it may not like,', 'PUT', 403, 'stranger'],
  ['a login', 'PUT', 401, 'stranger'],
  ['that the host is away', 'PUT', 502, 502],
])('when a gateway answers %s with %s %i, the result is %s', async (_, method, status, expected) => {
  vi.stubGlobal('fetch', async () => new Response('', { status }));
  const result = relayFetch('https://chat.test/api', { method, cookies: false });
  expect(
    await result.then(
      (answer) => answer.status,
      ({ kind }) => kind,
    ),
  ).toBe(expected);
});
