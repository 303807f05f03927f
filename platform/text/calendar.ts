/**
 * The ends of days and weeks. A date with a time zone of its own (`TZDateMini`) is counted by the clocks of that zone,
 * and the result has the same zone.
 */
import { TZDateMini } from '@date-fns/tz';

interface WeekInfo {
  firstDay: number;
}
/**
 * Browsers have turned the property `weekInfo` into a method:
 * https://developer.mozilla.org/en-US/docs/Web/JavaScript/Reference/Global_Objects/Intl/Locale/getWeekInfo
 */
type WeekLocale = Intl.Locale & { getWeekInfo?: () => WeekInfo; weekInfo?: WeekInfo };

/** The last millisecond of the day, or of a later one. */
export function endOfDay(time: Date, daysAhead = 0) {
  const end = time instanceof TZDateMini ? new TZDateMini(time, time.timeZone) : new Date(time);
  end.setDate(end.getDate() + daysAhead);
  end.setHours(23, 59, 59, 999);
  return end;
}

/** The week begins as is usual where the language is spoken. */
export function endOfWeek(time: Date, locale: string) {
  const begun = (time.getDay() - firstDayOfWeek(locale) + 7) % 7;
  return endOfDay(time, 6 - begun);
}

/** 1 is Monday, 7 is Sunday. */
function firstDayOfWeek(tag: string) {
  const locale: WeekLocale = new Intl.Locale(tag);
  return (locale.getWeekInfo?.() ?? locale.weekInfo)?.firstDay ?? 1;
}
