import { captureMessage, flush } from '@sentry/browser';
import { beforeEach, expect, test, vi } from 'vitest';
import { ClientError } from '@/client/rest/client_error';
import { BuildConfig } from '@/constants/build_config';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { openTestOperator } from '@/database/testing/test_database';
import { logError, logWarning } from '@/utils/log';
import { addSentryContext, captureException, captureUncaughtException, initializeSentry } from './crash_reports';

vi.mock('@/utils/log');
const relay = vi.hoisted(() => ({ relayFetch: vi.fn(async (..._: [string, { body: string }]) => new Response()) }));
vi.mock('@platform/http/relay_fetch', () => relay);

const SERVER = 'https://harbour.example';
const SERVICE = 'https://key@crashes.example/7';

const configure = (changes: Partial<typeof BuildConfig>) => Object.assign(BuildConfig, changes);

beforeEach(() => {
  relay.relayFetch.mockClear();
  vi.mocked(logWarning).mockClear();
  const SentryOptions = { ...BuildConfig.SentryOptions, severityLevelFilter: ['error'], sampleRate: 1 };
  configure({ SentryEnabled: true, SentryDsnAndroid: SERVICE, SentryOptions });
});

/** The reports that were sent. Each has three lines: its address, the kind of its content, and the content. */
async function sentEvents() {
  await flush(1000);
  return relay.relayFetch.mock.calls.map(([, { body }]) => JSON.parse(body.split('\n')[2] ?? ''));
}

test.each([
  ['switched off', { SentryEnabled: false }, 0],
  ['without an address', { SentryDsnAndroid: '' }, 1],
])('%s, nothing is reported', async (_, changes, warnings) => {
  configure(changes);
  await initializeSentry();
  expect(logWarning).toHaveBeenCalledTimes(warnings);
  configure({ SentryEnabled: false });
  await captureUncaughtException(new Error('broken'), { isFatal: true });
  expect(await sentEvents()).toEqual([]);
});

test('a crash is reported with the failed requests before it, and lesser things are not', async () => {
  await initializeSentry();
  const url = `${SERVER}/api/v4/users/me`;
  const refusal = { message: 'Expired', url, server_error_id: 'session_expired', status_code: 401 };
  await captureUncaughtException(new ClientError(SERVER, refusal), { isFatal: true });
  await captureUncaughtException(new ClientError(SERVER, { message: 'Offline', url: '/api/v4/posts' }), {
    isFatal: false,
  });
  captureMessage('lesser', 'warning');
  await captureException(new Error('broken'));

  const [event, ...others] = await sentEvents();
  expect(others).toEqual([]);
  expect(relay.relayFetch.mock.lastCall?.[0]).toMatch(/^https:\/\/crashes\.example\/api\/7\/envelope\//);
  expect(event).toMatchObject({ environment: 'production', exception: { values: [{ value: 'broken' }] } });
  const data = { isFatal: 'true', server_error_id: 'session_expired', status_code: 401, url: '/api/v4/users/me' };
  expect(event.breadcrumbs).toMatchObject([
    { category: 'uncaught-app-error', level: 'warning', message: 'Expired', data },
    { category: 'uncaught-non-error', level: 'warning', message: 'Offline', data: { isFatal: 'false' } },
  ]);
  expect(event.breadcrumbs[1].data).not.toHaveProperty('url');
});

test('reports tell about the server on screen, and nothing personal', async () => {
  await initializeSentry();
  const { database, operator } = await openTestOperator();
  const find = vi
    .spyOn(DatabaseManagerSingleton, 'getServerDatabaseAndOperator')
    .mockReturnValue({ database, operator });
  await operator.handleConfigs({ configs: [{ id: 'BuildNumber', value: '42' }], prepareRecordsOnly: false });
  await addSentryContext(SERVER);
  find.mockRestore();
  await addSentryContext('https://removed.example');
  expect(logError).toHaveBeenCalledExactlyOnceWith(
    'addSentryContext for serverUrl https://removed.example',
    expect.anything(),
  );
  await captureException(new Error('broken again'));
  const [{ contexts, user }] = await sentEvents();
  expect(contexts).toMatchObject({
    'User-Information': { userID: 'currentUserId', email: '', locale: 'en', roles: 'multi-server-test-role' },
    'App-Build Information': { serverBuildNumber: '42' },
    'Server-Information': { config: { BuildNumber: '42' }, currentChannel: {}, currentTeam: {} },
  });
  expect(user).toBeUndefined();
});
