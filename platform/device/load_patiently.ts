import { ConnectionError } from '@platform/http/connection_error';
import { addNetworkListener } from './network_state';

const PAUSES_MS = [500, 1000, 2000, 4000, 8000, 16_000, 30_000, 60_000];
/** What Vite says when the style sheet of code can't be fetched. */
const LOST_STYLES = /^Unable to preload CSS/;
/** How many calls of `loadPatiently` wait for code that couldn't be fetched three times or more. */
let waiting = 0;

/** Whether something can't go on, since its code couldn't be fetched for a while. */
export const isCodeMissing = () => waiting > 0;

/**
 * Loads code, and tries again for two minutes while the code can't be fetched: after the first start the device still
 * lacks most of the app's code, and the network may be gone. When the device gets a network again, it tries at once,
 * and the two minutes begin anew. In the end it fails with a `ConnectionError`. The build puts this around every
 * `import()` of the app.
 */
export async function loadPatiently<T>(load: () => T | Promise<T>): Promise<T> {
  let last: unknown;
  for (let tries = 0; ; ) {
    try {
      return await load();
    } catch (error) {
      // `import()` gives a new TypeError each time the code can't be fetched. Code that itself fails while loading
      // gives the same error each time.
      const isLost = error instanceof TypeError || (error instanceof Error && LOST_STYLES.test(error.message));
      if (!isLost || error === last) throw error;
      if (tries === PAUSES_MS.length) throw new ConnectionError('host', String(error));
      last = error;
      lookForNewVersion().catch(() => {}); // without a network it looks at the next try
    }
    const isMissing = Number(tries > 1); // the first two failures are nothing yet
    waiting += isMissing;
    tries = (await isOnlineWithin(PAUSES_MS[tries])) ? 0 : tries + 1;
    waiting -= isMissing;
  }
}

/** Waits so many milliseconds, or until the device gets a network. Tells whether it got one. */
export const isOnlineWithin = (pause?: number) =>
  new Promise<boolean>((resolve) => {
    const end = (isOnline: boolean) => {
      clearTimeout(timer);
      subscription.remove();
      resolve(isOnline);
    };
    const timer = setTimeout(() => end(false), pause);
    const subscription = addNetworkListener(({ reachable }) => reachable && end(true));
  });

/**
 * After two releases the host no longer has the code of this version. `installServiceWorker` then offers the new one.
 */
const lookForNewVersion = async () => (await globalThis.navigator?.serviceWorker?.getRegistration())?.update();

/**
 * Makes a function that gives code, and loads it with the first call. For what is called often: an `import()` costs the
 * page a millisecond each time, even when the code is there.
 */
export function loadOnce<T>(load: () => Promise<T>): () => Promise<T> {
  let loaded: Promise<T> | undefined;
  return () => {
    loaded ??= load().catch((error) => {
      loaded = undefined;
      throw error;
    });
    return loaded;
  };
}
