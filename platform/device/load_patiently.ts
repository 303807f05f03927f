const PAUSES_MS = [500, 1000, 2000, 4000, 8000, 16_000, 30_000, 60_000];

/**
 * Right after the first start the device lacks most of the app's code, and the network may be gone. So what can't be
 * fetched is asked for again, for two minutes.
 */
export async function loadPatiently<T>(load: () => T | Promise<T>): Promise<T> {
  let last: unknown;
  for (const pause of PAUSES_MS) {
    try {
      return await load();
    } catch (error) {
      // A failed fetch is a TypeError, and a new one each time. Code that fails by itself gives its only one again.
      if (!(error instanceof TypeError) || error === last) throw error;
      last = error;
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
  return load();
}
