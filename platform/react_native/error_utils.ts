type ErrorHandler = (error: unknown, isFatal: boolean) => void;

const report: ErrorHandler = (error) => console.error(error);
let handler = report;
let watching = false;

const tell = (error: unknown, { isFatal }: { isFatal: boolean }) => handler(error, isFatal);

/** Calls the global handler for every script error that nobody caught. A rejected promise isn't fatal. */
export const ErrorUtils = {
  getGlobalHandler: () => handler,

  setGlobalHandler(next: ErrorHandler) {
    handler = next;
    if (watching || !globalThis.window) return;
    watching = true;
    // Some events have no error: they are mere notices of the browser, like "ResizeObserver loop …".
    window.addEventListener('error', ({ error }) => error != null && tell(error, { isFatal: true }));
    window.addEventListener('unhandledrejection', ({ reason }) => tell(reason, { isFatal: false }));
  },

  reset() {
    handler = report;
  },
};
