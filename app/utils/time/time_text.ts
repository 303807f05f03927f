import { knownTimeZone } from '@platform/text/time_zone';
import type { IntlShape } from 'react-intl';
import { t } from '@/i18n/messages';
import type { UserTimezone } from '@/types/user';
import { onceForEach } from '@/utils/async/once_for_each';
import { logDebug } from '@/utils/log';
import { getTimezone } from '@/utils/user/user';
import { inTimeZone } from './time_zone';

/** The name of a time zone, or a user's time zone settings. Without either, the device's zone is used. */
export type TimeZoneChoice = string | UserTimezone | null;

/** How a person reads times. */
export interface Clock {
  timezone?: TimeZoneChoice;
  /** Whether the clock has 24 hours. */
  isMilitaryTime?: boolean;
}

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const UNITS = [
  ['year', 365 * DAY],
  ['month', 30 * DAY],
  ['day', DAY],
  ['hour', HOUR],
  ['minute', MINUTE],
] as const;

/**
 * "5 minutes ago". Anything less than a minute is "now", and so is the future: it comes from a server whose clock is ahead
 * of the device's.
 */
export function formatRelativeTime(intl: IntlShape, value: Date | number, now = Date.now()): string {
  const distance = Math.min(Number(value) - now, 0);
  const [unit, length] = UNITS.find(([, length]) => Math.abs(distance) >= length) ?? [];
  if (!unit) return intl.formatRelativeTime(0, 'second', { numeric: 'auto' });
  return intl.formatRelativeTime(Math.trunc(distance / length), unit);
}

/** "12 minutes": a duration in the largest unit of which it has at least one. */
export function formatDuration(intl: IntlShape, milliseconds: number): string {
  const [unit, length] = UNITS.find(([, length]) => milliseconds >= length) ?? ['second', 1000];
  return intl.formatNumber(Math.max(0, Math.round(milliseconds / length)), {
    style: 'unit',
    unit,
    unitDisplay: 'long',
  });
}

/** "9:05" on a 24-hour clock, otherwise as the language writes times on a 12-hour clock. */
export function formatTimeOfDay(
  intl: IntlShape,
  value: Date | number,
  { timezone, isMilitaryTime = false }: Clock = {},
): string {
  const timeZone = knownTimeZone(zoneOf(timezone));
  const instant = new Date(value);
  if (!isMilitaryTime) return Number.isNaN(instant.getTime()) ? String(instant) : clockOf(intl, timeZone)(instant);
  const time = inTimeZone(instant, timeZone);
  return `${intl.formatNumber(time.getHours())}:${intl.formatNumber(time.getMinutes(), { minimumIntegerDigits: 2 })}`;
}

/** Keeps the formatters by language and zone. react-intl keeps them too, but serialises their options for each time. */
function clockOf(intl: IntlShape, timeZone: string) {
  const clocks = clocksOf(intl);
  const clock = clocks.get(timeZone) ?? createClock(intl.locale, timeZone);
  clocks.set(timeZone, clock);
  return clock;
}

const clocksOf = onceForEach((_: IntlShape) => new Map<string, ReturnType<typeof createClock>>());

/** Remembers the last text, since neighbouring posts are often of the same minute. */
function createClock(locale: string, timeZone: string) {
  const { format } = new Intl.DateTimeFormat(locale, { hour: 'numeric', minute: '2-digit', hour12: true, timeZone });
  let last = { minute: Number.NaN, text: '' };
  return (instant: Date) => {
    const minute = Math.floor(instant.getTime() / MINUTE);
    if (minute !== last.minute) last = { minute, text: format(instant) };
    return last.text;
  };
}

interface FormatDateOptions extends Clock {
  format?: Intl.DateTimeFormatOptions;
}

/** `isMilitaryTime` matters only to a format with hours. */
export function formatDate(
  intl: IntlShape,
  value: Date | number,
  { format = { dateStyle: 'medium' }, timezone, isMilitaryTime = false }: FormatDateOptions = {},
): string {
  // Without a zone, a formatter that react-intl keeps would stay in the one that the device was in.
  const write = (timeZone = knownTimeZone()) =>
    intl.formatters
      .getDateTimeFormat(intl.locale, { ...format, ...(isMilitaryTime ? DAY_HOURS : HALF_DAY_HOURS), timeZone })
      .format(value);
  try {
    return write(zoneOf(timezone));
  } catch (error) {
    logDebug('Failed to format date', { locale: intl.locale, timezone }, error);
  }
  try {
    return write();
  } catch (error) {
    logDebug('Failed to format default date', { locale: intl.locale }, error);
    return intl.formatMessage({ id: t('date.unknown'), defaultMessage: 'Unknown' });
  }
}

const DAY_HOURS = { hourCycle: 'h23' } as const;
const HALF_DAY_HOURS = { hour12: true } as const;

const zoneOf = (timezone?: TimeZoneChoice) =>
  (typeof timezone === 'string' ? timezone : getTimezone(timezone)) || undefined;
