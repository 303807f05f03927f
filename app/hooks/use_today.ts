import { inTimeZone } from '@/utils/time/time_zone';
import { useAsOfNow } from './use_as_of_now';

/** Today's date in a time zone, by default the device's, as the time at which it begins in UTC. */
export const useToday = (timezone?: string): number =>
  useAsOfNow(() => {
    const now = inTimeZone(new Date(), timezone);
    return Date.UTC(now.getFullYear(), now.getMonth(), now.getDate());
  });
