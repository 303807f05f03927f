/*
 * Checks when `RequestGroups` reports a data load and which numbers it derives. The clock is fake
 * and starts at 0, so the times in the made-up metrics match those at which the answers arrive.
 * What the collector receives lands in `reported`, without the common prefix of the metric names.
 */
import type { RequestMetrics } from '@platform/http/metrics';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RequestGroups, setNetworkRequestCollector } from './metrics';

const reported: [string, number][] = [];

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  reported.length = 0;
  setNetworkRequestCollector((metric, value) => {
    reported.push([metric.replace('mobile_network_requests_', ''), value]);
  });
});
afterEach(() => {
  vi.useRealTimers();
  setNetworkRequestCollector(() => {});
});

const groups = new RequestGroups('https://chat.example.com');

/** Measures a request that runs from one time to another, in milliseconds. Its answer begins half-way. */
const request = (url: string, from: number, to: number) =>
  groups.measure('Login', url, async () => {
    // The timer runs for `to`, not for `to - from`, so requests must be created at time 0 to end
    // on time.
    await new Promise((resolve) => setTimeout(resolve, to));
    const sizes = { size: 2_000_000, compressedSize: 1_000_000 };
    const metrics: RequestMetrics = { startTime: from, endTime: to, latency: (to - from) / 2, ...sizes };
    return { ok: true, code: 200, headers: {}, metrics };
  });

test('a load is reported when nothing of it has been under way for a while', async () => {
  const all = [request('/a', 0, 200), request('/b', 100, 300), request('/c', 250, 450), request('/a', 0, 400)];
  // The last answer comes at 450 ms. The average latency known by then is 100 ms, from `/a` and
  // `/b`, so the report is due at 550 ms.
  await vi.advanceTimersByTimeAsync(549);
  await Promise.all(all);
  expect(reported).toEqual([]);

  await vi.advanceTimersByTimeAsync(1);
  // The second `/a` adds to the sizes, but not to the URLs, the speed or the latency. `/b`
  // overlaps `/a`, while `/c` begins at 250, after `/a` ended at 200: two groups with 100 ms of
  // latency each. So 24 megabits take 0.55 - 0.2 = 0.35 seconds.
  expect(reported).toEqual([
    ['average_speed', 24 / 0.35],
    ['effective_latency', 200],
    ['elapsed_time', 0.55],
    ['latency', 100],
    ['total_compressed_size', 4_000_000],
    ['total_requests', 3],
    ['total_sequential_requests', 2],
    ['total_size', 8_000_000],
    ['total_parallel_requests', 2],
    ['total_parallel_requests', 1],
  ]);
});

test('requests without an answer count too', async () => {
  const failing = groups.measure('Cold Start', '/a', async () => {
    throw new Error('no answer');
  });
  await expect(failing).rejects.toThrow('no answer');
  // No URL was recorded, so the wait is the 100 ms that hold until a latency is known.
  await vi.advanceTimersByTimeAsync(100);
  expect(reported).toContainEqual(['total_requests', 0]);
  expect(reported).toContainEqual(['average_speed', 0]);
});
