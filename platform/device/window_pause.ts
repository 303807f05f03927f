import { storeLog } from '@platform/files/log_files';
import { closeNotes, markForNextPage, takeMark } from '@platform/files/notes';

const PAUSED = 'paused';
const LOG_PATIENCE_MS = 1000;

/**
 * Ends all that this window does, its connections and timers too, by reloading it. The app asks `wasPaused` before it
 * starts.
 */
export function pauseWindow() {
  markForNextPage(PAUSED);
  restartApp();
}

/** Whether `pauseWindow` has reloaded this page. True only once, since a person who reloads it again wants the app. */
export const wasPaused = () => takeMark(PAUSED);

/**
 * Reloads a page that the browser has kept for "back" and shows again. Later pages may have sent or changed the texts
 * that this page still holds, so it stores none of them before it ends.
 */
export function renewKeptPage() {
  closeNotes();
  location.reload();
}

/** Reloads the page, after storing the log, which may tell why. */
export function restartApp() {
  const patience = new Promise((resolve) => setTimeout(resolve, LOG_PATIENCE_MS));
  void Promise.race([storeLog(), patience]).then(() => location.reload());
}
