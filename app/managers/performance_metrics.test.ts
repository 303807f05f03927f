import { getHasRegisteredLoad, performance, resetRegisteredLoad } from '@platform/device/performance';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PerformanceReport } from '@/types/system';
import { logWarning } from '@/utils/log';
import { PerformanceMetricsManagerSingleton as metrics } from './performance_metrics';

const HARBOUR = 'https://harbour.example';
const LIGHTHOUSE = 'https://lighthouse.example';

const settings = vi.hoisted(() => ({ EnableClientMetrics: 'true' }));
vi.mock('@/database/queries/config', () => ({ getConfigValue: async () => settings.EnableClientMetrics }));
vi.mock('@/database/manager/database_manager', () => ({
  DatabaseManagerSingleton: { serverDatabases: { 'https://harbour.example': {}, 'https://lighthouse.example': {} } },
}));
vi.mock('@/utils/log');

const send = vi.fn(async (_serverUrl: string, _report: PerformanceReport) => {});
const sent = () => send.mock.calls.map(([, { histograms }]) => histograms.map(({ metric }) => metric));

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  settings.EnableClientMetrics = 'true';
  metrics.setUp(send);
});
afterEach(() => {
  metrics.reset();
  resetRegisteredLoad();
  vi.restoreAllMocks();
  vi.clearAllMocks();
  vi.useRealTimers();
});

function addRequests(count: number, serverUrl = HARBOUR) {
  for (let i = 0; i < count; i++) metrics.collectNetworkRequestData('size', i, { serverUrl, groupLabel: 'Login' });
}

test('measurements go out a minute after the first of them, or a hundred together', async () => {
  const start = Date.now();
  addRequests(1);
  await vi.advanceTimersByTimeAsync(59_999);
  expect(send).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(send).toHaveBeenCalledExactlyOnceWith(HARBOUR, {
    version: '0.1.0',
    labels: { platform: 'android', agent: 'rnapp' },
    start,
    end: start + 1,
    counters: [],
    histograms: [{ metric: 'size', value: 0, timestamp: start, label: { network_request_group: 'Login' } }],
  });

  addRequests(101);
  await vi.advanceTimersByTimeAsync(0);
  expect(sent().map(({ length }) => length)).toEqual([1, 100]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent().map(({ length }) => length)).toEqual([1, 100, 1]);
});

test('leaving the app sends what there is, to the servers that want it', async () => {
  addRequests(2);
  addRequests(3, LIGHTHOUSE);
  addRequests(4, 'https://removed.example');
  for (const state of ['active', 'background', 'inactive', 'active']) metrics.onAppStateChange(state);
  await vi.advanceTimersByTimeAsync(0);
  expect(send.mock.calls.map(([serverUrl]) => serverUrl)).toEqual([HARBOUR, LIGHTHOUSE]);

  settings.EnableClientMetrics = 'false';
  addRequests(100);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(send).toHaveBeenCalledTimes(2);
});

test('a start is measured once, by the screen that it leads to', async () => {
  metrics.setLoadTarget('HOME');
  metrics.finishLoad('CHANNEL', HARBOUR);
  for (const server of [HARBOUR, LIGHTHOUSE]) metrics.finishLoad('HOME', server);
  resetRegisteredLoad();
  metrics.skipLoadMetric();
  metrics.finishLoad('HOME', HARBOUR);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent()).toEqual([['mobile_load']]);
  expect(send.mock.lastCall?.[1].histograms[0]?.value).toBeGreaterThan(0);
});

test('a start without a beginning is given up after four tries', async () => {
  const find = vi.spyOn(performance, 'getEntriesByName').mockReturnValue([]);
  metrics.setLoadTarget('HOME');
  metrics.finishLoad('HOME', HARBOUR);
  await vi.advanceTimersByTimeAsync(299);
  expect([find.mock.calls.length, getHasRegisteredLoad().hasRegisteredLoad]).toEqual([3, false]);
  await vi.advanceTimersByTimeAsync(1000);
  expect([find.mock.calls.length, getHasRegisteredLoad().hasRegisteredLoad]).toEqual([4, true]);
  expect(logWarning).toHaveBeenCalledOnce();
});

test('a switch counts once from its start, and the time to interaction stays here', async () => {
  metrics.endMetric('mobile_team_switch', HARBOUR);
  metrics.startMetric('mobile_team_switch');
  for (const server of [HARBOUR, LIGHTHOUSE]) metrics.endMetric('mobile_team_switch', server);

  expect(metrics.measureTimeToInteraction()).toBeUndefined();
  metrics.startTimeToInteraction({ startTime: performance.now() - 50 });
  expect(metrics.measureTimeToInteraction()?.duration).toBeGreaterThanOrEqual(50);
  expect(metrics.measureTimeToInteraction()).toBeUndefined();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent()).toEqual([['mobile_team_switch']]);
});
