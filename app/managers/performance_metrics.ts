import { getHasRegisteredLoad, performance, setHasRegisteredLoad } from '@platform/device/performance';
import { AppState } from 'react-native';
import { setNetworkRequestCollector } from '@/client/rest/metrics';
import type { ApiPerformanceMetric } from '@/types/system';
import { logDebug, logWarning } from '@/utils/log';
import { Batcher, type SendReport } from './performance_batcher';

/** The screen that the start leads to. When it shows, the start is over and its duration is known. */
type LoadTarget = 'CHANNEL' | 'HOME' | 'THREAD';

const LAUNCH = 'nativeLaunchStart';
const LOAD = 'mobile_load';
const INTERACTION = 'tti';

const RETRY_TIME = 100;
const MAX_RETRIES = 3;

/** Measures how long the person waits, and reports it to the servers that want to know. */
class PerformanceMetricsManager {
  #send: SendReport = async () => {};
  #batchers = new Map<string, Batcher>();
  #isActive = true;
  #target?: LoadTarget;
  #subscription?: { remove(): void };

  /** Must be called once, at the start of the app. */
  setUp(send: SendReport): void {
    this.reset();
    this.#send = send;
    this.#isActive = AppState.currentState === 'active';
    this.#subscription = AppState.addEventListener('change', (state) => this.onAppStateChange(state));
    setNetworkRequestCollector(this.collectNetworkRequestData);
  }

  setLoadTarget(target: LoadTarget): void {
    this.#target = target;
  }

  /** Every screen that can be a `LoadTarget` calls this when it first shows. */
  finishLoad(target: LoadTarget, serverUrl: string, attempt = 0): void {
    if (target !== this.#target || getHasRegisteredLoad().hasRegisteredLoad) return;
    const load = measureSince(LAUNCH, LOAD);
    if (!load && attempt < MAX_RETRIES) {
      setTimeout(() => this.finishLoad(target, serverUrl, attempt + 1), RETRY_TIME);
      return;
    }
    if (load) this.#add(serverUrl, { metric: LOAD, value: load.duration });
    else logWarning('We could not retrieve the mobile load metric');
    setHasRegisteredLoad();
  }

  /** Leaves this start of the app out of the measurements. */
  skipLoadMetric(): void {
    setHasRegisteredLoad();
  }

  startMetric(metric: string): void {
    performance.mark(metric);
  }

  /** Measures nothing unless `startMetric` was called before. */
  endMetric(metric: string, serverUrl: string): void {
    const measure = measureSince(metric, `${metric}_measure`);
    performance.clearMarks(metric);
    if (measure) this.#add(serverUrl, { metric, value: measure.duration });
  }

  startTimeToInteraction(options?: PerformanceMarkOptions): void {
    performance.mark(INTERACTION, options);
  }

  /** The result is logged, but not sent to a server. */
  measureTimeToInteraction(): PerformanceMeasure | undefined {
    const measure = measureSince(INTERACTION, 'TTI');
    performance.clearMarks(INTERACTION);
    if (measure) logDebug('Time to Interaction', measure.duration);
    return measure;
  }

  collectNetworkRequestData = (
    metric: string,
    value: number,
    { serverUrl, groupLabel }: { serverUrl: string; groupLabel: string },
  ): void => {
    this.#add(serverUrl, { metric, value, label: { network_request_group: groupLabel } });
  };

  onAppStateChange(state: string): void {
    const wasActive = this.#isActive;
    this.#isActive = state === 'active';
    if (wasActive && !this.#isActive) for (const batcher of this.#batchers.values()) void batcher.forceSend();
  }

  reset(): void {
    this.#subscription?.remove();
    for (const batcher of this.#batchers.values()) batcher.clearTimeout();
    this.#batchers.clear();
    this.#target = undefined;
  }

  #add(serverUrl: string, metric: Omit<ApiPerformanceMetric, 'timestamp'>) {
    const batcher = this.#batchers.get(serverUrl) ?? new Batcher(serverUrl, this.#send);
    this.#batchers.set(serverUrl, batcher);
    batcher.addToBatch({ ...metric, timestamp: Date.now() });
  }
}

function measureSince(mark: string, name: string) {
  if (!performance.getEntriesByName(mark, 'mark').length) return undefined;
  const measure = performance.measure(name, mark);
  performance.clearMeasures(name);
  return measure;
}

export const PerformanceMetricsManagerSingleton = new PerformanceMetricsManager();
