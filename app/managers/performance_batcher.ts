import { Platform } from '@platform/react_native/platform';
import { toMilliseconds } from '@/constants/duration';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getConfigValue } from '@/database/queries/config';
import type { ApiPerformanceMetric, PerformanceReport } from '@/types/system';
import { logDebug } from '@/utils/log';

export type SendReport = (serverUrl: string, report: PerformanceReport) => Promise<unknown>;

const MAX_BATCH_SIZE = 100;
const INTERVAL_TIME = toMilliseconds({ seconds: 60 });

/** Collects the measurements for a server and sends them together, if the server wants them. */
export class Batcher {
  readonly serverUrl: string;
  readonly #send: SendReport;
  #batch: ApiPerformanceMetric[] = [];
  #timer?: ReturnType<typeof setTimeout>;
  #isWanted: Promise<boolean> = Promise.resolve(false);

  constructor(serverUrl: string, send: SendReport) {
    this.serverUrl = serverUrl;
    this.#send = send;
  }

  addToBatch(metric: ApiPerformanceMetric): void {
    if (!this.started()) this.start();
    logDebug('Performance metric:', metric);
    this.#batch.push(metric);
    if (this.#batch.length >= MAX_BATCH_SIZE) void this.sendBatch();
  }

  /** For a page that may close at once: it uses `#isWanted`, which was read from the database when the batch began. */
  forceSend(): Promise<void> {
    return this.sendBatch(this.#isWanted);
  }

  async sendBatch(isWanted = this.fetchClientPerformanceSetting()): Promise<void> {
    this.clearTimeout();
    if (!this.#batch.length) return;
    const report = this.getReport();
    this.#batch = [];
    if (await isWanted) await this.#send(this.serverUrl, report);
  }

  getReport(): PerformanceReport {
    const times = this.#batch.map(({ timestamp }) => timestamp);
    const start = Math.min(...times);
    return {
      version: '0.1.0',
      labels: { platform: Platform.OS, agent: 'rnapp' },
      start,
      end: Math.max(start + 1, ...times),
      counters: [],
      histograms: this.#batch,
    };
  }

  started(): boolean {
    return this.#timer !== undefined;
  }

  start(): void {
    this.#isWanted = this.fetchClientPerformanceSetting();
    this.#timer = setTimeout(() => void this.sendBatch(), INTERVAL_TIME);
  }

  clearTimeout(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  async fetchClientPerformanceSetting(): Promise<boolean> {
    const server = DatabaseManagerSingleton.serverDatabases[this.serverUrl];
    if (!server) return false;
    // A logout may close the database during this.
    return (await getConfigValue(server.database, 'EnableClientMetrics').catch(() => undefined)) === 'true';
  }
}
