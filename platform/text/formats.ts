/** Formats in a language. Each is made once, since making one costs far more than using it. */
import { TZDateMini } from '@date-fns/tz';
import { knownTimeZone } from './time_zone';

const UNITS = [
  ['year', 365 * 24 * 3600],
  ['month', 30 * 24 * 3600],
  ['day', 24 * 3600],
  ['hour', 3600],
  ['minute', 60],
  ['second', 1],
] as const;

/** "15:30", "3:30 PM" */
export function formatTime(instant: number, locale: string, { zone = '', isMilitaryTime = false } = {}) {
  const timeZone = knownTimeZone(zone);
  if (isMilitaryTime) {
    const time = new TZDateMini(instant, timeZone);
    return `${digits(locale, 1).format(time.getHours())}:${digits(locale, 2).format(time.getMinutes())}`;
  }
  // Some languages put a narrow blank before "PM", which few fonts have.
  return twelveHours(locale, timeZone).format(instant).replace('\u202f', ' ');
}

/** "5 minutes ago", "tomorrow" */
export function formatRelativeTime(instant: number, locale: string, now = Date.now()) {
  const seconds = Math.round((instant - now) / 1000);
  const [unit, length] = UNITS.find(([, size]) => Math.abs(seconds) >= size) ?? (['second', 1] as const);
  return relative(locale).format(Math.trunc(seconds / length), unit);
}

const digits = keep(
  (locale: string, minimumIntegerDigits: number) => new Intl.NumberFormat(locale, { minimumIntegerDigits }),
);
const twelveHours = keep(
  (locale: string, timeZone: string) =>
    new Intl.DateTimeFormat(locale, { hour: 'numeric', minute: '2-digit', hourCycle: 'h12', timeZone }),
);
const relative = keep((locale: string) => new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }));

function keep<Key extends (string | number)[], Format>(make: (...key: Key) => Format) {
  const made = new Map<string, Format>();
  return (...key: Key) => {
    const name = key.join(' ');
    const format = made.get(name) ?? make(...key);
    made.set(name, format);
    return format;
  };
}
