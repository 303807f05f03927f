/** What a request took: times in milliseconds since 1970, sizes in bytes. */
export interface RequestMetrics {
  startTime: number;
  endTime: number;
  /** From the request's start until the answer began. */
  latency: number;
  size: number;
  /** As sent over the network. */
  compressedSize: number;
}

const LONGEST_WAIT_MS = 1000;

interface Waiting {
  address: string;
  since: number;
  take(entry: PerformanceResourceTiming): void;
}

/**
 * Requests whose measures haven't come yet. An observer receives the measures one by one, since the browser's own list
 * is full after 250: https://developer.mozilla.org/en-US/docs/Web/API/Performance/setResourceTimingBufferSize
 */
const waiting = new Set<Waiting>();
let observing = false;

/** Makes a request to this path, and adds its metrics to the answer. */
export async function withMetrics<T extends object>(path: string, request: () => Promise<T>) {
  observeRequests();
  const address = new URL(path, location.origin).href;
  const measure: Waiting = { address, since: performance.now(), take: () => {} };
  const taken = new Promise<PerformanceResourceTiming>((resolve) => {
    measure.take = resolve;
  });
  waiting.add(measure);
  try {
    const answer = await request();
    const tooLate = new Promise<undefined>((resolve) => setTimeout(resolve, LONGEST_WAIT_MS));
    const entry = await Promise.race([taken, tooLate]);
    return { ...answer, metrics: entry && metricsOf(entry) };
  } finally {
    waiting.delete(measure);
  }
}

function observeRequests() {
  if (observing) return;
  observing = true;
  const observer = new PerformanceObserver((list) => {
    for (const entry of list.getEntries()) if (entry instanceof PerformanceResourceTiming) handOver(entry);
  });
  observer.observe({ type: 'resource' });
}

function handOver(entry: PerformanceResourceTiming) {
  const measure = [...waiting].find(({ address, since }) => address === entry.name && since <= entry.startTime);
  if (!measure) return;
  waiting.delete(measure);
  measure.take(entry);
}

function metricsOf(entry: PerformanceResourceTiming): RequestMetrics {
  return {
    startTime: performance.timeOrigin + entry.startTime,
    endTime: performance.timeOrigin + entry.responseEnd,
    latency: entry.responseStart - entry.startTime,
    size: entry.decodedBodySize,
    compressedSize: entry.encodedBodySize,
  };
}
