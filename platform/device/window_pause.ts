import { storeLog } from '@platform/files/log_files';

const PAUSED = 'paused';
const LOG_PATIENCE_MS = 1000;

/** Ends all that this window does, its connections and timers too: it loads anew, and `wasPaused` tells it why. */
export function pauseWindow() {
  sessionStorage.setItem(PAUSED, 'true');
  restartApp();
}

/** Once for each pause: whoever reloads the page wants the app. */
export function wasPaused() {
  const paused = sessionStorage.getItem(PAUSED) !== null;
  sessionStorage.removeItem(PAUSED);
  return paused;
}

/** Stores the log first: it tells why. */
export function restartApp() {
  const patience = new Promise((resolve) => setTimeout(resolve, LOG_PATIENCE_MS));
  void Promise.race([storeLog(), patience]).then(() => location.reload());
}
