import { list } from '@platform/credentials/credentials';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { forgetSessions, sessionFor } from './media_session';

vi.mock('@platform/credentials/credentials', () => ({ list: vi.fn() }));
vi.mock('@platform/credentials/keychain', () => ({ forgetSecrets: vi.fn() }));

beforeEach(() => {
  vi.stubGlobal('REQUEST_HEADERS', { 'X-Gate': 'open' });
  vi.mocked(list).mockResolvedValue([
    { serverUrl: 'https://chat.test', token: 'outer' },
    { serverUrl: 'https://chat.test/inner', token: 'inner' },
  ]);
});
afterEach(() => {
  vi.unstubAllGlobals();
  forgetSessions();
});

const gate = { 'X-Gate': 'open' };

test.each([
  ['https/chat.test/api/v4/files/a/preview', { ...gate, authorization: 'Bearer outer' }],
  ['https/chat.test/inner/api/v4/files/a', { ...gate, authorization: 'Bearer inner' }],
  ['https/chat.test/plugins/todo/delete', gate],
  ['https/chat.test/neighbour/api/v4/files/a', gate],
  ['https/chat.test/api/v4/..%2F..%2Fplugins/todo/delete', gate],
  ['https/elsewhere.test/api/v4/files/a', {}],
])('a picture at %s gets the headers %o', async (path, headers) => {
  expect(await sessionFor(`/relay/${path}`)).toEqual(headers);
});
