/*
 * Checks that dates bound to a zone are read, changed and rounded by that zone's clock and not by
 * the device's, and that an unknown zone falls back to the device's.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  getCurrentMomentForTimezone,
  getDeviceTimezone,
  getRoundedTime,
  getUtcOffsetForTimeZone,
  inTimeZone,
} from './time_zone';

afterEach(() => vi.useRealTimers());

test('a moment has the hours of its zone, also across a change of the clocks', () => {
  // Half an hour before Berlin's clocks go forward, so the offset is still 60 minutes.
  vi.useFakeTimers({ now: new Date('2024-03-31T00:30:00Z') });
  const moment = getCurrentMomentForTimezone('Europe/Berlin');
  expect([moment.getHours(), getUtcOffsetForTimeZone('Europe/Berlin')]).toEqual([1, 60]);
  // The end of that day is already in summer time, 2 hours ahead of UTC, so the setter must use
  // the new offset.
  moment.setHours(23, 59, 59, 999);
  expect(moment.toISOString()).toBe('2024-03-31T21:59:59.999Z');
  expect(getUtcOffsetForTimeZone('America/St_Johns')).toBe(-150);
});

test.each(['', undefined, 'Mars/Olympus'])('the zone "%s" counts as that of the device', (zone) => {
  const now = new Date();
  expect(inTimeZone(now, zone).getHours()).toBe(now.getHours());
  expect(getUtcOffsetForTimeZone(zone)).toBe(getUtcOffsetForTimeZone(getDeviceTimezone()));
});

// 10:07 is 7 minutes past, so 23 are added. 10:30:15 is 0 minutes past and comes back unchanged,
// with its seconds.
test.each([
  ['10:07:45.123', '10:30:00.000'],
  ['10:59:59.000', '11:00:00.000'],
  ['10:30:15.000', '10:30:15.000'],
])('%s is rounded up to %s in every zone', (time, rounded) => {
  expect(getRoundedTime(new Date(`2024-05-01T${time}Z`)).toISOString()).toBe(`2024-05-01T${rounded}Z`);
  // Nepal's offset has a quarter of an hour, so its half hours aren't those of UTC: 10:30 there is
  // 04:45 UTC.
  const inNepal = getRoundedTime(inTimeZone(new Date(`2024-05-01T${time}+05:45`), 'Asia/Kathmandu'));
  expect(inNepal.getTime()).toBe(Date.parse(`2024-05-01T${rounded}+05:45`));
});
