import type { ClientResponse } from '@platform/http/client_response';
import type { RequestMetrics } from '@platform/http/metrics';
import { Platform } from '@platform/react_native/platform';
import { getFormattedFileSize } from '@/utils/file/file_size';
import { logDebug, logInfo } from '@/utils/log';

export type Occasion = 'Cold Start' | 'DeepLink' | 'Login' | 'Notification' | 'Server Switch' | 'WebSocket Reconnect';

/**
 * Names a data load, whose requests are measured together. What a load leaves for later is measured apart, as "…
 * Deferred".
 */
export type GroupLabel = Occasion | `${Occasion} Deferred`;

export const NetworkRequestMetrics = {
  /** In megabits per second. */
  AverageSpeed: 'mobile_network_requests_average_speed',
  /** In milliseconds. */
  EffectiveLatency: 'mobile_network_requests_effective_latency',
  /** In seconds. */
  ElapsedTime: 'mobile_network_requests_elapsed_time',
  /** In milliseconds. */
  Latency: 'mobile_network_requests_latency',
  TotalCompressedSize: 'mobile_network_requests_total_compressed_size',
  TotalParallelRequests: 'mobile_network_requests_total_parallel_requests',
  TotalRequests: 'mobile_network_requests_total_requests',
  TotalSequentialRequests: 'mobile_network_requests_total_sequential_requests',
  TotalSize: 'mobile_network_requests_total_size',
} as const;

type Collector = (metric: string, value: number, of: { serverUrl: string; groupLabel: GroupLabel }) => void;

let collect: Collector = () => {};

/** Sets the function that reports the numbers to the server. It is injected because it needs a client itself. */
export function setNetworkRequestCollector(collector: Collector) {
  collect = collector;
}

interface RequestGroup {
  activeCount: number;
  startTime: number;
  totalSize: number;
  totalCompressedSize: number;
  /** How often each URL was requested, with the metrics of its first response. */
  urls: Map<string, { count: number; metrics?: RequestMetrics }>;
  completion?: ReturnType<typeof setTimeout>;
}

/** Measures each data load of a server, and reports it when the load is over. */
export class RequestGroups {
  readonly #serverUrl: string;
  readonly #groups = new Map<GroupLabel, RequestGroup>();

  constructor(serverUrl: string) {
    this.#serverUrl = serverUrl;
  }

  /** Sends a request and adds its metrics to the group of its data load. */
  async measure(label: GroupLabel, url: string, send: () => Promise<ClientResponse>) {
    const group = this.initTrackGroup(label);
    group.activeCount++;
    const response = await send().finally(() => this.decrementRequestCount(label, group));
    trackRequest(group, url, response.metrics);
    return response;
  }

  /** The group of a data load, which begins with the first call. */
  initTrackGroup(label: GroupLabel) {
    const known = this.#groups.get(label);
    if (known) return known;
    const group: RequestGroup = {
      activeCount: 0,
      startTime: Date.now(),
      totalSize: 0,
      totalCompressedSize: 0,
      urls: new Map(),
    };
    this.#groups.set(label, group);
    return group;
  }

  /** Reports the group once no request has followed for a moment, since an answer often leads to the next request. */
  decrementRequestCount(label: GroupLabel, group: RequestGroup) {
    group.activeCount--;
    clearTimeout(group.completion);
    group.completion = setTimeout(() => {
      if (!group.activeCount) this.handleRequestCompletion(label, group);
    }, getAverageLatency(group));
  }

  handleRequestCompletion(groupLabel: GroupLabel, group: RequestGroup) {
    this.#groups.delete(groupLabel);
    logDebug(`Group "${groupLabel}" completed.`);
    sendTelemetryEvent(group, Date.now() - group.startTime, { serverUrl: this.#serverUrl, groupLabel });
  }
}

export function trackRequest(group: RequestGroup, url: string, metrics?: RequestMetrics) {
  const known = group.urls.get(url);
  if (known) known.count++;
  else group.urls.set(url, { count: 1, metrics });
  group.totalSize += metrics?.size ?? 0;
  group.totalCompressedSize += metrics?.compressedSize ?? 0;
}

const LATENCY_UNTIL_KNOWN = 100;

/** In milliseconds. */
export function getAverageLatency({ urls }: RequestGroup) {
  const latencies = Array.from(urls.values(), ({ metrics }) => metrics?.latency ?? 0);
  return latencies.length ? sum(latencies) / latencies.length : LATENCY_UNTIL_KNOWN;
}

export function sendTelemetryEvent(
  group: RequestGroup,
  elapsed: number,
  of: { serverUrl: string; groupLabel: GroupLabel },
) {
  const { urls, totalSize, totalCompressedSize } = group;
  const parallel = parallelGroupsOf([...urls.values()].flatMap(({ metrics }) => metrics ?? []));
  const counts = parallel.map(({ requests }) => requests.length);
  const latency = getAverageLatency(group);
  const seconds = elapsed / 1000;
  const effectiveLatency = sum(parallel.map((one) => one.latency));
  const speed = averageSpeed(parallel, seconds - effectiveLatency / 1000);

  const lines = [
    `Telemetry Event on ${Platform.OS} for Server ${of.serverUrl}`,
    `Group: "${of.groupLabel}"`,
    `Total Requests: ${urls.size} URLs`,
    `Max Concurrency: ${Math.max(0, ...counts.filter((count) => count > 1))}`,
    `Parallel Groups: ${parallel.length}`,
    `Requests in Each Group: ${counts.join(', ')}`,
    `Total Compressed Size: ${getFormattedFileSize(totalCompressedSize)}`,
    `Total Size: ${getFormattedFileSize(totalSize)}`,
    `Elapsed Time: ${seconds} seconds (${elapsed} ms)`,
    `Average Request Latency: ${latency} ms`,
    `Effective Latency: ${effectiveLatency} ms`,
    `Average Speed: ${speed.toFixed(4)} Mbps`,
    '',
  ];
  logInfo(lines.join(`\n${' '.repeat(12)}`));
  const repeated = [...urls].filter(([, { count }]) => count > 1);
  const listed = repeated.map(([url, requests], index) => `${index + 1} - ${url} ${JSON.stringify(requests)}`);
  if (listed.length) logDebug(['Duplicate URLs:', ...listed].join('\n'));

  collect(NetworkRequestMetrics.AverageSpeed, speed, of);
  collect(NetworkRequestMetrics.EffectiveLatency, effectiveLatency, of);
  collect(NetworkRequestMetrics.ElapsedTime, seconds, of);
  collect(NetworkRequestMetrics.Latency, latency, of);
  collect(NetworkRequestMetrics.TotalCompressedSize, totalCompressedSize, of);
  collect(NetworkRequestMetrics.TotalRequests, urls.size, of);
  collect(NetworkRequestMetrics.TotalSequentialRequests, parallel.length, of);
  collect(NetworkRequestMetrics.TotalSize, totalSize, of);
  for (const count of counts) collect(NetworkRequestMetrics.TotalParallelRequests, count, of);
}

/** Requests that ran at the same time. `endTime` is when the first of them ended. */
interface ParallelGroup {
  startTime: number;
  endTime: number;
  latency: number;
  requests: RequestMetrics[];
}

function parallelGroupsOf(requests: readonly RequestMetrics[]) {
  const groups: ParallelGroup[] = [];
  for (const request of requests.toSorted((one, other) => one.startTime - other.startTime)) {
    const { startTime, endTime, latency } = request;
    const group = groups.find((earlier) => earlier.endTime >= startTime);
    if (group) {
      group.requests.push(request);
      group.endTime = Math.min(group.endTime, endTime);
      group.latency = Math.max(group.latency, latency);
    } else {
      groups.push({ startTime, endTime, latency, requests: [request] });
    }
  }
  for (const group of groups.slice(0, -1)) group.latency = latencyWithin(group);
  return groups;
}

/** The longest latency in the group. A request that was still waiting when the group ended counts up to that end. */
const latencyWithin = ({ startTime, endTime, requests }: ParallelGroup) =>
  Math.max(
    ...requests.map((request) =>
      request.startTime + request.latency > endTime ? endTime - startTime : request.latency,
    ),
  );

/** In megabits per second. */
function averageSpeed(groups: readonly ParallelGroup[], transferSeconds: number) {
  const bytes = sum(groups.flatMap(({ requests }) => requests.map(({ compressedSize }) => compressedSize)));
  return transferSeconds > 0 ? (bytes * 8) / transferSeconds / 1_000_000 : 0;
}

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);
