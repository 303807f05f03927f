import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { noteServerTime } from '@/state/server_clock';
import { getFriendlyDate } from '@/utils/time/friendly_date';
import { isCustomStatusExpired } from '@/utils/user/user';
import { calculateExpiryTime, isUnchanged, reducer, statusAtOpening, type WorkingStatus } from './working_status';

const timezone = { useAutomaticTimezone: 'false', automaticTimezone: '', manualTimezone: 'Asia/Kolkata' };
const userWith = (customStatus: object) => ({ timezone, props: { customStatus } });

// A Saturday; in India it is 10:17:45.
beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2027-01-02T04:47:45Z') }));
afterEach(() => void vi.useRealTimers());

test.each<[WorkingStatus['duration'], string, string, string?]>([
  ['', 'en', ''],
  ['thirty_minutes', 'en', '2027-01-02T05:17:00.000Z'],
  ['four_hours', 'en', '2027-01-02T08:47:00.000Z'],
  ['today', 'en', '2027-01-02T18:29:59.999Z'],
  ['this_week', 'en', '2027-01-02T18:29:59.999Z'],
  ['this_week', 'de', '2027-01-03T18:29:59.999Z'],
  ['date_and_time', 'en', '2027-03-01T09:00:00.000Z', '2027-03-01T09:00Z'],
  ['date_and_time', 'en', '2027-01-02T05:00:00.000Z', '2027-01-02T04:30Z'], // picked in the past
])('"%s" in %s ends at %s', (duration, locale, end, picked = '') => {
  const working = { emoji: '', text: 'a', duration, expiresAt: new Date(picked) };
  expect(calculateExpiryTime(working, { timezone }, locale)).toBe(end);
});

test.each([-60, 60])('with a clock that is wrong by %i minutes, a status lasts as long for everybody', (minutes) => {
  const now = Date.now();
  vi.setSystemTime(now + minutes * 60_000);
  for (const server of ['https://a.example', 'https://b.example']) noteServerTime(server, now, { askedAt: Date.now() });
  const working = { emoji: '', text: 'a', duration: 'thirty_minutes', expiresAt: new Date() } as const;
  const expires_at = calculateExpiryTime(working, { timezone }, 'en');
  expect(expires_at).toBe('2027-01-02T05:17:00.000Z');
  const isOver = (end: string) => isCustomStatusExpired(userWith({ text: 'a', duration: 'one_hour', expires_at: end }));
  expect([isOver(expires_at), isOver('2027-01-02T04:40:00Z')]).toEqual([false, true]);
  expect(getFriendlyDate(getIntlShape('en'), now - 300_000)).toBe('5 mins ago');
  // A single server that tells another time is the one that is wrong.
  noteServerTime('https://b.example', Date.now(), { askedAt: Date.now() });
  expect(isOver(expires_at)).toBe(minutes > 0);
});

test('a status that stands is opened and not sent again; one that has run out is gone, and is sent anew', () => {
  const status = { emoji: 'house', text: 'At home', duration: 'one_hour' };
  const standing = userWith({ ...status, expires_at: '2027-01-02T05:00:00Z' });
  const over = userWith({ ...status, expires_at: '2027-01-02T04:00:00Z' });
  const working = statusAtOpening(standing);
  expect(working).toMatchObject(status);
  expect([isUnchanged(working, standing), isUnchanged(working, over)]).toEqual([true, false]);
  expect(statusAtOpening(over)).toMatchObject({ emoji: '', text: '', duration: 'today' });
  expect(statusAtOpening(userWith({ text: 'a', duration: 'constructor' })).duration).toBe('');
});

test('a pasted text stays on one line', () => {
  expect(reducer(statusAtOpening(), { type: 'text', value: 'a\nb\r\nc' }).text).toBe('a b c');
});
