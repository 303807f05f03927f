/*
 * Checks the score formula with fixed inputs, then runs the monitor on two faked readings per
 * case. The expected figures are the loss rate and jitter handed to the peer, and the score is
 * recomputed from them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { calculateMOS, RTCMonitor } from './monitor';

afterEach(() => {
  vi.useRealTimers();
});

test.each([
  [0, 0, 0, 4.4044],
  [50, 10, 0.01, 4.3059],
  [150, 0, 0, 4.3189],
  [200, 30, 0.05, 3.3894],
  [0, 0, 0.4, 1],
])('latency %i ms, jitter %i ms and loss %f score %f', (latency, jitter, loss, score) =>
  expect(calculateMOS(latency, jitter, loss)).toBeCloseTo(score, 4),
);

const incoming = (packetsSent: number, packetsReceived: number, kind = 'audio') => [
  { type: 'inbound-rtp', kind, ssrc: 1, packetsReceived, jitter: 0.01 },
  { type: 'remote-outbound-rtp', kind, ssrc: 1, packetsSent },
];
const outgoing = (packetsSent: number) => [
  { type: 'outbound-rtp', kind: 'audio', ssrc: 2, packetsSent },
  { type: 'remote-inbound-rtp', kind: 'audio', ssrc: 2, fractionLost: 0.2, jitter: 0.03 },
];

// A loss is a growing gap between sent and received: 201 - 200 = 1 after a gap of 0, with 100
// packets received, gives 0.01. A shrinking gap, from 10 to 0, counts as no loss.
test.each([
  ['a lost packet', incoming(100, 100), incoming(201, 200), [0.01, 0.01]],
  ['late packets', incoming(100, 90), incoming(200, 200), [0, 0.01]],
  ['a worse way out', [...incoming(0, 0), ...outgoing(0)], [...incoming(9, 9), ...outgoing(9)], [0.2, 0.03]],
  ['being muted', [...incoming(0, 0), ...outgoing(9)], [...incoming(9, 9), ...outgoing(9)], [0, 0.01]],
  ['silence', incoming(9, 9), incoming(9, 9), undefined],
  ['a shared screen', incoming(0, 0, 'video'), incoming(20, 9, 'video'), undefined],
])('two readings with %s', async (_name, before, now, figures) => {
  // The clock must be faked before the readings are made: their timestamps then lie 1000 ms apart,
  // and a reading that isn't newer would be skipped.
  vi.useFakeTimers();
  const readings = [before, now];
  const getStats = async () =>
    new Map(readings.shift()?.map((entry) => [entry.type, { ...entry, timestamp: Date.now() }]));
  const peer = { getStats, getRTT: () => 0.1, handleMetrics: vi.fn() };
  const logger = { logDebug() {}, logErr() {}, logWarn() {}, logInfo() {} };
  const monitor = new RTCMonitor({ peer, logger, monitorInterval: 1000 });
  const scores: number[] = [];
  monitor.on('mos', (score) => scores.push(score));
  monitor.start();
  // Two intervals are needed, since the first reading only serves as the base for the second.
  await vi.advanceTimersByTimeAsync(2000);
  monitor.stop();

  const [loss = 0, jitter = 0] = figures ?? [];
  expect(peer.handleMetrics.mock.calls).toEqual(figures ? [figures] : []);
  // The round trip of 0.1 s gives a latency of 50 ms one way.
  expect(scores).toEqual(figures ? [calculateMOS(50, jitter * 1000, loss)] : []);
  expect(vi.getTimerCount()).toBe(0);
});
