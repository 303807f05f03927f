const PAUSES_MS = [500, 1000, 2000, 4000, 8000, 16_000, 30_000, 60_000];

/**
 * Right after the first start the device lacks most of the app's code, and the network may be gone. So what can't be
 * fetched is asked for again, for two minutes.
 */
export async function loadPatiently<T>(load: () => T | Promise<T>): Promise<T> {
  for (const pause of PAUSES_MS) {
    try {
      return await load();
    } catch (error) {
      if (!(error instanceof TypeError)) throw error; // as which browsers report a failed fetch
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
  return load();
}
