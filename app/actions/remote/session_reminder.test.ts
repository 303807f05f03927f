import { Notifications } from '@platform/notifications/notifications';
import { afterEach, expect, test, vi } from 'vitest';
import { storeGlobal } from '@/actions/local/global';
import { scheduleExpiredNotification } from '@/actions/local/notification';
import { openTestApp } from '@/actions/testing/test_app';
import { toMilliseconds } from '@/constants/duration';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { getExpiredSession } from '@/database/queries/system';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import type { ApiSession } from '@/types/session';
import { cancelSessionNotification, fetchSessions, findSession, scheduleSessionNotification } from './session';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn } = openTestApp();
const schedule = vi.spyOn(Notifications, 'schedule').mockReturnValue(7);

afterEach(() => {
  schedule.mockClear();
  vi.useRealTimers();
});

test.each([
  [{ minutes: 30 }, 'every 1 hour.'],
  [{ hours: 24 }, 'every 1 day.'],
  [{ hours: 49 }, 'every 2 days and 1 hour.'],
  [{ days: 3 }, 'every 3 days.'],
])('a session that ends in %j is said to last "%s"', (time, text) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const session = { id: 's1', create_at: 0, user_id: 'u1', expires_at: Date.now() + toMilliseconds(time) };
  expect(scheduleExpiredNotification(server.url, session, { siteName: 'Harbour', locale: 'en' })).toBe(7);
  const body = expect.stringMatching(new RegExp(`Sessions for Harbour .* ${text}$`));
  expect(schedule).toHaveBeenCalledWith(expect.objectContaining({ title: 'Session Expired', body }));
  expect(scheduleExpiredNotification(server.url, { ...session, expires_at: 0 }, { siteName: 'Harbour' })).toBe(0);
});

test('a reminder is kept until it is cancelled online, also when no new one can be made', async () => {
  await signIn();
  const { database } = databases.getServerDatabaseAndOperator(server.url);
  const [own] = (await fetchSessions(server.url, 'me')) ?? [];
  expect(await scheduleSessionNotification(server.url)).toEqual({});

  await server.control('fault', { method: 'GET', path: '/sessions', status: 400 });
  await scheduleSessionNotification(server.url);
  vi.stubGlobal('navigator', { onLine: false });
  await cancelSessionNotification(server.url);
  expect(await getExpiredSession(database)).toEqual({ id: own?.id, notificationId: 7, expiresAt: own?.expires_at });
  vi.stubGlobal('navigator', { onLine: true });
  await cancelSessionNotification(server.url);
  expect(await getExpiredSession(database)).toEqual({});
});

test('this device finds its session by the surest sign that there is', async () => {
  await signIn();
  const session = (id: string, more: Partial<ApiSession>) => ({ id, create_at: 0, user_id: 'u1', ...more });
  const sessions = [session('other', { device_id: '' }), session('same system', { props: { os: 'ANDROID' } })];
  expect((await findSession(server.url, sessions))?.id).toBe('same system');
  await storeGlobal('deviceToken', 'token');
  const tokenFor = (url: string) => PushNotificationsSingleton.getDeviceTokenFor(url);
  sessions.push(session('token of another server', { device_id: await tokenFor('https://other.example.com') }));
  expect((await findSession(server.url, sessions))?.id).toBe('same system');
  sessions.push(session('same token', { device_id: await tokenFor(server.url) }));
  expect((await findSession(server.url, sessions))?.id).toBe('same token');
});
