/*
 * Turns the connection's statistics into a score for the sound, once per interval. Each reading
 * keeps the audio entries, groups them by stream and compares them with the reading before,
 * because the packet counters are running totals. Both directions are summed up separately, and
 * the worse loss and jitter go into the score. The score goes to the listeners and the figures to
 * the peer, unless there is nothing to rate.
 */
import { Emitter } from '@/utils/emitter';
import type { Logger } from './logger';
import { parseSSRCStats, type SSRCStats, type StatsReport, type StreamStats } from './stats';

export interface MonitorConfig {
  peer: {
    getStats(): Promise<StatsReport>;
    /**
     * In seconds.
     */
    getRTT(): number;
    /**
     * `lossRate` is a share and `jitter` is in seconds, unlike the milliseconds that
     * `calculateMOS` takes.
     */
    handleMetrics(lossRate: number, jitter: number): void;
  };
  logger: Logger;
  /** In milliseconds. */
  monitorInterval: number;
}

/** One stream at this reading and at the one before. */
interface Change {
  now: StreamStats;
  before: StreamStats;
}

/** The quality in one direction. A field is undefined if nothing was sent. */
interface Quality {
  avgJitter?: number;
  avgLossRate?: number;
}

/** Regularly rates the sound of the call since the last reading, and emits a mean opinion score from 1 to 4.5. */
export class RTCMonitor extends Emitter<{ mos: [number] }> {
  readonly #config: MonitorConfig;
  #intervalID?: ReturnType<typeof setInterval>;
  /**
   * Keyed by SSRC. It is empty until the first reading.
   */
  #last: SSRCStats = {};

  constructor(config: MonitorConfig) {
    super();
    this.#config = config;
  }

  /**
   * A second call does nothing, since a second interval would overwrite the id of the first, which
   * could then not be cleared. The earliest score comes after two intervals.
   */
  start() {
    if (this.#intervalID) return;
    this.#config.logger.logDebug('RTCMonitor: starting');
    this.#intervalID = setInterval(() => void this.#read(), this.#config.monitorInterval);
  }

  /**
   * This also drops the listeners, so they must be added again before a restart.
   */
  stop() {
    if (!this.#intervalID) return;
    this.#config.logger.logDebug('RTCMonitor: stopping');
    clearInterval(this.#intervalID);
    this.#intervalID = undefined;
    this.clearCache();
    this.removeAllListeners();
  }

  /** Forgets the last reading. The next one gives no score, since there is nothing to compare it with. */
  clearCache() {
    this.#last = {};
  }

  async #read() {
    const { peer, logger } = this.#config;
    try {
      const report = await peer.getStats();
      const stats = parseSSRCStats(new Map([...report].filter(([, { kind }]) => kind === 'audio')));
      const changes = Object.entries(stats).flatMap(([ssrc, now]) => {
        // A stream that is new in this reading has no base yet and is left out until the next one.
        const before = this.#last[ssrc];
        return before ? [{ now, before }] : [];
      });
      // Stored before the rating, so that the next reading is compared with this one even if no
      // score comes out.
      this.#last = stats;
      this.#rate(incomingQuality(changes), outgoingQuality(changes));
    } catch (error) {
      logger.logErr('RTCMonitor:', error);
    }
  }

  #rate(incoming: Quality, outgoing: Quality) {
    const { peer, logger } = this.#config;
    const jitter = worse(incoming.avgJitter, outgoing.avgJitter);
    const lossRate = worse(incoming.avgLossRate, outgoing.avgLossRate);
    // Only undefined means unknown. A jitter or loss of 0 is a good result and is rated.
    if (jitter === undefined) return logger.logDebug('RTCMonitor: jitter could not be calculated');
    if (lossRate === undefined) return logger.logDebug('RTCMonitor: lossrate could not be calculated');

    // Half the round trip is taken as the way in one direction: 0.1 s becomes 50 ms.
    const latencyMs = (peer.getRTT() / 2) * 1000;
    const jitterMs = jitter * 1000;
    const inputs = `latency: ${latencyMs.toFixed(1)}ms jitter: ${jitterMs.toFixed(1)}ms`;
    logger.logDebug(`RTCMonitor: MOS inputs --> ${inputs} loss: ${(lossRate * 100).toFixed(2)}%`);
    const score = calculateMOS(latencyMs, jitterMs, lossRate);
    this.emit('mos', score);
    peer.handleMetrics(lossRate, jitter);
    logger.logDebug(`RTCMonitor: MOS --> ${score}`);
  }
}

/** A simplified E-model (ITU-T G.107). `lossRate` is the share of lost packets, from 0 to 1. */
export function calculateMOS(latencyMs: number, jitterMs: number, lossRate: number) {
  // Jitter counts twice, and 10 ms are always added: 50 ms with 10 ms of jitter gives 80.
  const latency = latencyMs + 2 * jitterMs + 10;
  // Both formulas give 4 at 160 ms, so the cost doesn't jump there. Above it, 10 ms cost a whole
  // point instead of a quarter.
  const delayCost = latency < 160 ? latency / 40 : (latency - 120) / 10;
  // Each percent of loss costs 2.5 points. With a latency of 80 and 1% loss, 93.2 - 2 - 2.5 =
  // 88.7, which scores about 4.306.
  const rating = 93.2 - delayCost - 2.5 * lossRate * 100;
  if (rating < 0) return 1;
  if (rating > 100) return 4.5;
  return 1 + 0.035 * rating + 0.000007 * rating * (rating - 60) * (100 - rating);
}

function incomingQuality(changes: Change[]): Quality {
  const streams = changes.flatMap(({ now, before }) => {
    const [got, sent, gotBefore, sentBefore] = [now.local.in, now.remote.out, before.local.in, before.remote.out];
    // The loss compares the server's count with the local one, so both are needed in both
    // readings.
    if (!got || !sent || !gotBefore || !sentBefore) return [];
    const received = got.packetsReceived - gotBefore.packetsReceived;
    // Skips statistics that weren't refreshed, and silent streams.
    if (got.timestamp <= gotBefore.timestamp || !received) return [];
    const missing = sent.packetsSent - got.packetsReceived;
    const missingBefore = sentBefore.packetsSent - gotBefore.packetsReceived;
    // Packets still under way also count as missing, so only the growth of the gap is a loss. A
    // negative gap before means that the server's count was behind the local one and is no usable
    // base.
    const lost = missingBefore >= 0 ? Math.max(0, missing - missingBefore) : 0;
    return [{ received, lost, jitter: got.jitter }];
  });
  const received = sum(streams.map((stream) => stream.received));
  return {
    avgJitter: average(streams.map(({ jitter }) => jitter)),
    avgLossRate: received > 0 ? sum(streams.map(({ lost }) => lost)) / received : undefined,
  };
}

/** Uses the server's reports about what it received from this device. */
function outgoingQuality(changes: Change[]): Quality {
  const reports = changes.flatMap(({ now, before }) => {
    const report = now.remote.in;
    if (!report || !before.remote.in || report.timestamp <= before.remote.in.timestamp) return [];
    // Without new packets, as when muted, the server's report says nothing about this interval.
    const isSending = now.local.out && now.local.out.packetsSent !== before.local.out?.packetsSent;
    return isSending ? [report] : [];
  });
  return {
    avgJitter: average(reports.map(({ jitter }) => jitter)),
    avgLossRate: average(reports.map(({ fractionLost }) => fractionLost)),
  };
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);

/**
 * Undefined for an empty list, where a division would give NaN.
 */
const average = (values: number[]) => (values.length ? sum(values) / values.length : undefined);

/**
 * If only one direction is known, it decides alone.
 */
const worse = (one: number | undefined, other: number | undefined) =>
  one === undefined && other === undefined ? undefined : Math.max(one ?? 0, other ?? 0);
