import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { AppState } from 'react-native';
import { inTimeZone } from '@/utils/time/time_zone';

/** Today's date in a time zone, by default the device's, as a time of the device. Renders again at that midnight. */
export function useToday(timezone?: string): Date {
  const follow = useCallback((look: () => void) => subscribe(look, timezone), [timezone]);
  const day = useSyncExternalStore(follow, () => getToday(timezone));
  return useMemo(() => new Date(day), [day]);
}

function getToday(timezone?: string): number {
  const now = inTimeZone(new Date(), timezone);
  return new Date(now.getFullYear(), now.getMonth(), now.getDate()).getTime();
}

/** Also checks the date whenever the app comes back, since timers stand still while a phone sleeps. */
function subscribe(look: () => void, timezone?: string) {
  let timer: ReturnType<typeof setTimeout>;
  const awaitMidnight = () => {
    const untilMidnight = inTimeZone(new Date(), timezone).setHours(24, 0, 0, 0) - Date.now();
    timer = setTimeout(lookAndWait, untilMidnight);
  };
  const lookAndWait = () => {
    clearTimeout(timer);
    look();
    awaitMidnight();
  };
  awaitMidnight();
  const appState = AppState.addEventListener('change', lookAndWait);
  return () => {
    clearTimeout(timer);
    appState.remove();
  };
}
