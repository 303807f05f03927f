/*
 * Compares the texts for moments before a fixed noon, mostly in pairs on either side of a limit.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { getFriendlyDate } from './friendly_date';

afterEach(() => void vi.useRealTimers());

// 116 seconds are 1.93 minutes, rounded to 1.9 and cut to 1; 117 seconds are 1.95, which rounds to
// 2.0.
test.each([
  ['2025-03-15T13:00', 'Now'],
  ['2025-03-15T11:59:01', 'Now'],
  ['2025-03-15T11:58:04', '1 min ago'],
  ['2025-03-15T11:58:03', '2 mins ago'],
  ['2025-03-14T12:00:01', '24 hours ago'],
  ['2025-03-14T11:00', 'Yesterday'],
  ['2025-02-20T12:00', '23 days ago'],
  ['2025-02-14T12:00', '1 month ago'],
  ['2024-12-10T12:00', '3 months ago'],
  ['2024-03-20T12:00', '12 months ago'],
  ['2024-03-14T12:00', '1 year ago'],
])('at noon on 15 March 2025, %s is "%s"', (time, text) => {
  // Without an offset, both this time and those of the table are read in the device's zone, in
  // which the function compares days too.
  vi.setSystemTime(new Date('2025-03-15T12:00'));
  expect(getFriendlyDate(getIntlShape('en'), new Date(time).getTime())).toBe(text);
});
