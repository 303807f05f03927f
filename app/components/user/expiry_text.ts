import { trueNow } from '@platform/device/clock';
import type { IntlShape } from 'react-intl';
import { t } from '@/i18n/messages';
import { formatDate, formatTimeOfDay } from '@/utils/time/time_text';
import { inTimeZone } from '@/utils/time/time_zone';

export interface ExpiryWording {
  /** Whether to begin with "Until", or with "until" for the middle of a line. */
  showPrefix?: boolean | 'lowerCase';
  /** Whether to say "Today" for each time of the current day. Otherwise only the time is given. */
  showToday?: boolean;
  /** Whether to include the time of day. By default only today and tomorrow have one, except for the end of today. */
  showTimeCompulsory?: boolean;
  withinBrackets?: boolean;
}

interface Options extends ExpiryWording {
  /** The user's time zone, or "" for the device's. */
  timezone: string;
  isMilitaryTime: boolean;
}

const UNTIL = { id: t('custom_status.expiry.until'), defaultMessage: 'Until' };
const AT = { id: t('custom_status.expiry.at'), defaultMessage: 'at' };
const TODAY = { id: t('custom_status.expiry_time.today'), defaultMessage: 'Today' };
const TOMORROW = { id: t('custom_status.expiry_time.tomorrow'), defaultMessage: 'Tomorrow' };

const FORMATS = {
  withinWeek: { weekday: 'long' },
  withinYear: { month: 'short', day: 'numeric' },
  afterYear: { dateStyle: 'medium' },
} as const;

/** Says when a custom status ends, for example "(Until Tomorrow at 9:00 AM)". Returns "" for an invalid time. */
export function expiryText(
  intl: IntlShape,
  expiry: Date,
  { now = new Date(trueNow()), ...options }: { now?: Date } & Options,
): string {
  if (Number.isNaN(expiry.getTime())) return '';
  const { timezone, isMilitaryTime } = options;
  const isNear = Number(expiry) !== endOfDay(now, 0, timezone) && Number(expiry) <= endOfDay(now, 1, timezone);
  const day = dayText(intl, expiry, { ...options, now });
  const time = (options.showTimeCompulsory ?? isNear) && formatTimeOfDay(intl, expiry, { timezone, isMilitaryTime });
  const words = [prefixText(intl, options), day, day && time && intl.formatMessage(AT), time];
  const text = words.filter(Boolean).join(' ');
  return options.withinBrackets ? `(${text})` : text;
}

function prefixText(intl: IntlShape, { showPrefix }: ExpiryWording) {
  const text = showPrefix && intl.formatMessage(UNTIL);
  return text && showPrefix === 'lowerCase' ? text.toLocaleLowerCase(intl.locale) : text;
}

function dayText(intl: IntlShape, expiry: Date, { timezone, showToday, now }: { now: Date } & Options) {
  const time = expiry.getTime();
  const endOfToday = endOfDay(now, 0, timezone);
  if (time <= endOfToday) return showToday || time === endOfToday ? intl.formatMessage(TODAY) : '';
  if (time <= endOfDay(now, 1, timezone)) return intl.formatMessage(TOMORROW);
  const isThisYear = inTimeZone(expiry, timezone).getFullYear() === inTimeZone(now, timezone).getFullYear();
  const ofThisYear = time > endOfDay(now, 6, timezone) ? FORMATS.withinYear : FORMATS.withinWeek;
  return formatDate(intl, expiry, { format: isThisYear ? ofThisYear : FORMATS.afterYear, timezone });
}

function endOfDay(now: Date, daysAhead: number, timezone: string) {
  const day = inTimeZone(now, timezone);
  day.setDate(day.getDate() + daysAhead);
  return day.setHours(23, 59, 59, 999);
}
