const PAUSED = 'paused';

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

export const restartApp = () => location.reload();
