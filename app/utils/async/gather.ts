interface Batch {
  values: Set<string>;
  timer?: ReturnType<typeof setTimeout>;
}

/**
 * For what many parts of a screen ask for one by one. Gathers it, apart for each server, and sends it together after
 * `wait` milliseconds without another request.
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
      const batch: Batch = batches.get(serverUrl) ?? { values: new Set() };
      batches.set(serverUrl, batch);
      batch.values.add(value);
      clearTimeout(batch.timer);
      batch.timer = setTimeout(() => sendNow(serverUrl), wait);
    },

    /** What waits for other servers goes out at once. */
    sendOthers(serverUrl: string) {
      for (const other of [...batches.keys()]) if (other !== serverUrl) sendNow(other);
    },
  };
}
