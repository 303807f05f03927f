import { TZDateMini } from '@date-fns/tz';
import { expect, test } from 'vitest';
import { endOfDay, endOfWeek } from './calendar';
import { offsetAt } from './time_zone';

const NEW_YORK = 'America/New_York';

test.each([
  ['2026-01-15T12:00Z', NEW_YORK, -300],
  ['2026-03-08T06:59Z', NEW_YORK, -300],
  ['2026-03-08T07:00Z', NEW_YORK, -240],
  ['2026-07-01T00:00Z', 'Asia/Kathmandu', 345],
])('at %s the clocks of %s are %i minutes ahead', (at, zone, minutes) => {
  expect(offsetAt(Date.parse(at), zone)).toBe(minutes);
});

test('a zone that nobody knows counts as the device’s own', () => {
  const now = Date.now();
  expect(offsetAt(now, 'Nowhere/Land')).toBe(0 - new Date(now).getTimezoneOffset());
});

test.each([
  // The day on which the clocks go forward has 23 hours.
  ['2026-03-08T05:00Z', endOfDay, '2026-03-09T03:59:59.999Z'],
  ['2026-03-07T17:00Z', (time: Date) => endOfDay(time, 1), '2026-03-09T03:59:59.999Z'],
  // A Saturday in New York, a Sunday in Greenwich.
  ['2026-06-14T01:00Z', (time: Date) => endOfWeek(time, 'en'), '2026-06-14T03:59:59.999Z'],
  ['2026-06-14T01:00Z', (time: Date) => endOfWeek(time, 'de'), '2026-06-15T03:59:59.999Z'],
  ['2026-06-14T01:00Z', (time: Date) => endOfWeek(time, 'fa'), '2026-06-20T03:59:59.999Z'],
])('from %s, days and weeks end by the zone’s clocks and the language’s calendar', (from, move, to) => {
  const end = move(new TZDateMini(from, NEW_YORK));
  expect(new Date(end).toISOString()).toBe(to);
});
