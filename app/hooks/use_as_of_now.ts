import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';

const MINUTE = 60_000;

/**
 * Keeps what depends on the clock, the date or the device's time zone true while it is on screen. `read` is asked again
 * at each full minute, and must give the same value until something has changed.
 */
export const useAsOfNow = <Value>(read: () => Value): Value => useSyncExternalStore(followTime, read);

/** Looks at each full minute, and whenever the app leaves or comes back: timers stand still while a phone sleeps. */
export function followTime(look: () => void) {
  let timer: ReturnType<typeof setTimeout>;
  const awaitMinute = () => {
    timer = setTimeout(lookAndWait, MINUTE - (Date.now() % MINUTE));
  };
  const lookAndWait = () => {
    clearTimeout(timer);
    look();
    awaitMinute();
  };
  awaitMinute();
  const appState = AppState.addEventListener('change', lookAndWait);
  return () => {
    clearTimeout(timer);
    appState.remove();
  };
}
