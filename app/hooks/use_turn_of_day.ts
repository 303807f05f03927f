import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';

/** Draws the component again when another day has begun on the device's calendar. */
export const useTurnOfDay = (): unknown => useSyncExternalStore(subscribe, () => new Date().toDateString());

/** Timers stand still while a phone sleeps, so a return to the app counts too. */
function subscribe(look: () => void) {
  let timer: ReturnType<typeof setTimeout>;
  const awaitMidnight = () => {
    const untilMidnight = new Date().setHours(24, 0, 0, 0) - Date.now();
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
