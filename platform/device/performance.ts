/**
 * The browser's own, with a mark "nativeLaunchStart" where the page began to load. A phone sets it when the app's
 * process starts.
 */
export const { performance } = globalThis;
performance.mark('nativeLaunchStart', { startTime: 0 });

let registeredLoad = false;

/** Notes that the time until the first screen was measured, or that measuring it was given up. */
export function setHasRegisteredLoad() {
  registeredLoad = true;
}

export const getHasRegisteredLoad = () => ({ hasRegisteredLoad: registeredLoad });

/** @internal */
export function resetRegisteredLoad() {
  registeredLoad = false;
}
