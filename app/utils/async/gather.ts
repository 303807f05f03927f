/** The longest that a value waits, as a multiple of the pause after which values are sent. */
const MOST_PAUSES = 10;

interface Batch {
  values: Set<string>;
  /** When the batch is sent at the latest. */
  due: number;
  timer?: ReturnType<typeof setTimeout>;
}

/**
 * Gathers values that many parts of a screen ask for one by one, and passes those of each server to `send` together,
 * once `wait` milliseconds have gone by without another value for that server, and after `MOST_PAUSES` of these at the
 * latest.
 */
export function gather(wait: number, send: (serverUrl: string, values: string[]) => unknown) {
  const batches = new Map<string, Batch>();

  const sendNow = (serverUrl: string) => {
    const batch = batches.get(serverUrl);
    if (!batch) return;
    clearTimeout(batch.timer);
    batches.delete(serverUrl);
    send(serverUrl, [...batch.values]);
  };

  return {
    add(serverUrl: string, value: string) {
      const batch: Batch = batches.get(serverUrl) ?? { values: new Set(), due: Date.now() + MOST_PAUSES * wait };
      batches.set(serverUrl, batch);
      batch.values.add(value);
      clearTimeout(batch.timer);
      batch.timer = setTimeout(() => sendNow(serverUrl), Math.min(wait, batch.due - Date.now()));
    },

    /** Sends at once what was gathered for all servers but this one. */
    sendOthers(serverUrl: string) {
      for (const other of [...batches.keys()]) if (other !== serverUrl) sendNow(other);
    },
  };
}
