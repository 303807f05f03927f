/**
 * Timers that also count while the app is in the background. Browsers delay the timers of hidden pages by up to a
 * minute and stop them while a page is frozen, so what is due runs as soon as the page comes back.
 */
interface Timer {
  due: number;
  work: () => void;
  timeout: ReturnType<typeof setTimeout>;
}

const timers = new Map<number, Timer>();
let lastId = 0;
let watching = false;

export const BackgroundTimer = {
  start(work: () => void, delay: number) {
    watch();
    const id = ++lastId;
    timers.set(id, { due: Date.now() + delay, work, timeout: setTimeout(() => run(id), delay) });
    return id;
  },

  stop(id: number) {
    clearTimeout(timers.get(id)?.timeout);
    timers.delete(id);
  },

  reset() {
    for (const id of timers.keys()) this.stop(id);
  },
};

function watch() {
  if (watching || !globalThis.window) return;
  watching = true;
  // In the capture phase, so that due work has run before listeners of `AppState` hear that the app is active.
  window.addEventListener('visibilitychange', runDue, { capture: true });
  window.addEventListener('pageshow', runDue, { capture: true });
}

function runDue() {
  for (const [id, { due }] of timers) if (due <= Date.now()) run(id);
}

function run(id: number) {
  const timer = timers.get(id);
  BackgroundTimer.stop(id);
  timer?.work();
}
