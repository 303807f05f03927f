/** Marks and measures, with the mark that a phone sets when the app's process starts. */
export const { performance } = globalThis;
performance.mark('nativeLaunchStart', { startTime: 0 });

let registeredLoad = false;

/** Raised once the time until the first screen is measured or given up. */
export function setHasRegisteredLoad() {
  registeredLoad = true;
}

export const getHasRegisteredLoad = () => ({ hasRegisteredLoad: registeredLoad });

/** @internal */
export function resetRegisteredLoad() {
  registeredLoad = false;
}
