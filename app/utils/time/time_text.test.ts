/*
 * Checks the texts for spans, times of day and dates against one fixed moment, 07:05 UTC on 9 May
 * 2026. Languages, zones and clocks vary around it, and unusable zones and dates must still give a
 * text. A log sink shows which failures are reported.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { loadTranslation } from '@/i18n/catalogues';
import { getIntlShape } from '@/i18n/messages';
import { setLogSink } from '@/utils/log';
import { formatDate, formatRelativeTime, formatTimeOfDay } from './time_text';

const english = getIntlShape('en');
const time = Date.UTC(2026, 4, 9, 7, 5);
/**
 * The switch comes as a text here and as a boolean in a case below; both must work. In May, Kyiv
 * is 3 hours ahead of UTC and Tokyo 9, hence 10:05 and 16:05.
 */
const kyiv = { useAutomaticTimezone: 'true', automaticTimezone: 'Europe/Kyiv', manualTimezone: 'Asia/Tokyo' };

afterEach(() => setLogSink());

test.each([
  [0, 'now'],
  [-59, 'now'],
  [-60, '1 minute ago'],
  [-2 * 3600 + 1, '1 hour ago'],
  [-15 * 86_400, '15 days ago'],
  [-59 * 86_400, '1 month ago'],
  [-800 * 86_400, '2 years ago'],
  [600, 'now'],
])('%i seconds from now: %s', (seconds, text) =>
  expect(formatRelativeTime(english, time + seconds * 1000, time)).toBe(text),
);

// Must be done before the cases below ask for texts in these languages.
await Promise.all(['de', 'ja'].map(loadTranslation));

test.each([
  ['en', 'UTC', true, '7:05'],
  ['en', 'UTC', false, '7:05 AM'],
  ['de', kyiv, false, '10:05 AM'],
  ['en', { ...kyiv, useAutomaticTimezone: false }, true, '16:05'],
  ['ja', 'Asia/Tokyo', false, '午後4:05'],
  ['ar', 'UTC', false, '7:05 AM'], // its texts are English
])('the time of day in %s, zone %j, on a 24-hour clock %s: %s', (locale, zone, isMilitaryTime, text) =>
  expect(formatTimeOfDay(getIntlShape(locale), time, { timezone: zone, isMilitaryTime })).toBe(text),
);

test('without a usable zone, times and dates are the device’s', () => {
  const log = vi.fn();
  setLogSink(log);
  const device = formatTimeOfDay(english, time);
  for (const zone of ['', null, { ...kyiv, automaticTimezone: '' }, 'Nowhere/Land']) {
    expect(formatTimeOfDay(english, time, { timezone: zone })).toBe(device);
    expect(formatDate(english, time, { timezone: zone })).toBe('May 9, 2026');
  }
  // Of the four zones only "Nowhere/Land" makes `formatDate` throw and log before it tries again
  // with the device's zone. The empty ones count as no choice, and `formatTimeOfDay` replaces an
  // unknown zone without logging.
  expect(log).toHaveBeenCalledOnce();
  expect(log).toHaveBeenCalledWith('debug', expect.stringContaining('Failed to format date'));
});

test('dates take a format, and one that is none is unknown', () => {
  expect(formatTimeOfDay(english, new Date('soon'))).toBe('Invalid Date');
  expect(formatDate(english, time, { format: { month: 'long', year: 'numeric' }, timezone: 'UTC' })).toBe('May 2026');
  const format = { day: 'numeric', hour: 'numeric', minute: 'numeric' } as const;
  // Midnight tells the clocks apart: 12:00 AM on the one, and 00:00, not 24:00, on the other.
  const midnight = Date.UTC(2026, 4, 9);
  expect(formatDate(english, midnight, { format, timezone: 'UTC' })).toBe('9, 12:00 AM');
  expect(formatDate(english, midnight, { format, timezone: 'UTC', isMilitaryTime: true })).toBe('9, 00:00');
  // `NaN` fails at both attempts and each one logs, so the sink is a silent one.
  setLogSink(() => {});
  expect(formatDate(english, Number.NaN)).toBe('Unknown');
});
