import { TZDateMini, tzOffset } from '@date-fns/tz';
import { trueNow } from '@platform/device/clock';
import { getTimeZone, knownTimeZone } from '@platform/text/time_zone';
import { CUSTOM_STATUS_TIME_PICKER_INTERVALS_IN_MINUTES } from '@/constants/custom_status';

const MINUTE_MS = 60_000;

export const getDeviceTimezone = getTimeZone;

/** The same moment as a date whose getters and setters use the given time zone. */
export const inTimeZone = (time: Date, zone?: string | null): Date => new TZDateMini(time, knownTimeZone(zone));

export const getCurrentMomentForTimezone = (zone?: string | null) => inTimeZone(new Date(trueNow()), zone);

/** The zone's current offset from UTC in minutes; positive east of Greenwich. */
export const getUtcOffsetForTimeZone = (zone?: string | null) => tzOffset(knownTimeZone(zone), new Date());

/** Rounds up to a full or half hour of the time's own zone. A time within such a minute keeps its seconds. */
export function getRoundedTime(time: Date) {
  const past = time.getMinutes() % CUSTOM_STATUS_TIME_PICKER_INTERVALS_IN_MINUTES;
  if (!past) return time;
  const minute = Math.floor(time.getTime() / MINUTE_MS);
  const rounded = new Date((minute + CUSTOM_STATUS_TIME_PICKER_INTERVALS_IN_MINUTES - past) * MINUTE_MS);
  return time instanceof TZDateMini ? inTimeZone(rounded, time.timeZone) : rounded;
}
