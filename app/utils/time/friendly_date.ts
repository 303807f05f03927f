/*
 * Writes how long ago something was, in one message with one unit. Up to a day the elapsed seconds
 * alone decide; after that the calendar has a say as well, in the device's time zone. The checks
 * run from the shortest span to the longest and each relies on those before it, so their order
 * matters.
 */
import { trueNow } from '@platform/device/clock';
import type { IntlShape, MessageDescriptor } from 'react-intl';
import { DateTime } from '@/constants';
import { isYesterday } from '@/constants/duration';
import { t } from '@/i18n/messages';

const { MINUTE, HOUR, DAY, DAYS_30, DAYS_31, DAYS_365, DAYS_366 } = DateTime.SECONDS;

/** "2 mins ago". A month, or a year, has passed when the calendar is at the same day again. */
export function getFriendlyDate({ formatMessage }: IntlShape, value: number, sourceDate = trueNow()): string {
  const elapsed = (sourceDate - value) / 1000;
  const [then, now] = [new Date(value), new Date(sourceDate)];
  // Rounds to tenths before it cuts, so that 1.95 counts as 2 but 1.9 as 1. The minimum is for
  // short months: from 15 February to 15 March are 28 days, 0.9 of 30, which would give "0
  // months".
  const ago = (message: MessageDescriptor, unit: number) =>
    formatMessage(message, { count: Math.max(1, Math.floor(Math.round((10 * elapsed) / unit) / 10)) });

  // A `value` in the future makes `elapsed` negative and ends here too.
  if (elapsed < MINUTE) return formatMessage(NOW);
  if (elapsed < HOUR) return ago(MINUTES, MINUTE);
  if (elapsed < DAY) return ago(HOURS, HOUR);
  const hasComeRound = now.getDate() >= then.getDate();
  // Comes after the hours, so 23 hours ago stays "23 hours ago" even if that was yesterday.
  if (elapsed < DAYS_31 && isYesterday(then, now)) return formatMessage(YESTERDAY);
  // On 15 March, 20 February is 23 days ago, since the 20th hasn't come again, but 14 February is
  // a month ago.
  if (elapsed < DAYS_31 && (now.getMonth() === then.getMonth() || !hasComeRound)) return ago(DAYS, DAY);
  // Another year isn't enough: in March 2025, December 2024 is 3 months ago, and on the 15th, 20
  // March 2024 is still 12 months ago.
  const isFullYear = now.getFullYear() !== then.getFullYear() && now.getMonth() >= then.getMonth() && hasComeRound;
  return elapsed < DAYS_366 && !isFullYear ? ago(MONTHS, DAYS_30) : ago(YEARS, DAYS_365);
}

const NOW = { id: t('friendly_date.now'), defaultMessage: 'Now' };
const YESTERDAY = { id: t('friendly_date.yesterday'), defaultMessage: 'Yesterday' };
const MINUTES = {
  id: t('friendly_date.minsAgo'),
  defaultMessage: '{count} {count, plural, one {min} other {mins}} ago',
};
const HOURS = {
  id: t('friendly_date.hoursAgo'),
  defaultMessage: '{count} {count, plural, one {hour} other {hours}} ago',
};
const DAYS = { id: t('friendly_date.daysAgo'), defaultMessage: '{count} {count, plural, one {day} other {days}} ago' };
const MONTHS = {
  id: t('friendly_date.monthsAgo'),
  defaultMessage: '{count} {count, plural, one {month} other {months}} ago',
};
const YEARS = {
  id: t('friendly_date.yearsAgo'),
  defaultMessage: '{count} {count, plural, one {year} other {years}} ago',
};
