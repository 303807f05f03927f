import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';

/** Renders the component again when a new day begins in the device's time zone. */
export const useTurnOfDay = (): unknown => useSyncExternalStore(subscribe, () => new Date().toDateString());

/** Also checks the date whenever the app comes back, since timers stand still while a phone sleeps. */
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
