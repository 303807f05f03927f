/*
 * Fixes the wording that expiryText gives for several distances between now and the expiry. Both
 * times are read as Tokyo's by the added +09:00, so the results do not depend on the zone of the
 * machine.
 */
import { expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { type ExpiryWording, expiryText } from './expiry_text';

const IN_TOKYO = { timezone: 'Asia/Tokyo', isMilitaryTime: false };
const NOW = '2026-03-10T08:00'; // a Tuesday, but still Monday in UTC

type Wording = ExpiryWording & { isMilitaryTime?: boolean };

const write = (time: string, wording: Wording, now = NOW) =>
  expiryText(getIntlShape('en'), new Date(`${time}+09:00`), { ...IN_TOKYO, ...wording, now: new Date(`${now}+09:00`) })
    // Some versions of the locale data use a narrow blank before "PM".
    .replaceAll(/\s/g, ' ');

// From Tuesday the 10th, Monday the 16th is the sixth day ahead and still a weekday; the first
// moment of the 17th is a date. The text "never" makes an invalid Date, hence the empty result
// even with a prefix.
test.each<[string, Wording, string]>([
  ['2026-03-10T15:30', { showPrefix: true, withinBrackets: true }, '(Until 3:30 PM)'],
  ['2026-03-12T01:00', { showPrefix: 'lowerCase', withinBrackets: true }, '(until Thursday)'],
  ['2026-03-10T15:30', { showToday: true, isMilitaryTime: true }, 'Today at 15:30'],
  ['2026-03-10T15:30', { showToday: true, showTimeCompulsory: false }, 'Today'],
  ['2026-03-10T23:59:59.999', {}, 'Today'],
  ['2026-03-11T00:00', {}, 'Tomorrow at 12:00 AM'],
  ['2026-03-11T23:59:59.999', {}, 'Tomorrow at 11:59 PM'],
  ['2026-03-12T01:00', {}, 'Thursday'],
  ['2026-03-16T23:00', { showTimeCompulsory: true }, 'Monday at 11:00 PM'],
  ['2026-03-17T00:00', {}, 'Mar 17'],
  ['never', { showPrefix: true }, ''],
])('an expiry at %s with %o reads "%s"', (time, wording, text) => expect(write(time, wording)).toBe(text));

// The 2nd of January is three days ahead, so within one year it would be a weekday.
test('a day of the next year has its year, however near it is', () =>
  expect(write('2027-01-02T10:00', {}, '2026-12-30T10:00')).toBe('Jan 2, 2027'));
