// Reads the browser's statistics of a peer connection. Times are in seconds, but `timestamp` is in milliseconds.
import { ensureNumber, ensureString } from '@/utils/values';

type Entry = Readonly<Record<string, unknown>>;

/** The keys are the entries' ids. */
export type StatsReport = ReadonlyMap<string, Entry>;

export type RTCLocalInboundStats = ReturnType<typeof newRTCLocalInboundStats>;
export type RTCLocalOutboundStats = ReturnType<typeof newRTCLocalOutboundStats>;
export type RTCRemoteInboundStats = ReturnType<typeof newRTCRemoteInboundStats>;
export type RTCRemoteOutboundStats = ReturnType<typeof newRTCRemoteOutboundStats>;
export type RTCCandidatePairStats = ReturnType<typeof newRTCCandidatePairStats>;

/** What this device and the server report about one stream of packets. */
export interface StreamStats {
  local: { in?: RTCLocalInboundStats; out?: RTCLocalOutboundStats };
  remote: { in?: RTCRemoteInboundStats; out?: RTCRemoteOutboundStats };
}

export type SSRCStats = Record<string, StreamStats>;

/** Both parts of a report. @public */
export const parseRTCStats = (report: StatsReport) => ({
  ssrcStats: parseSSRCStats(report),
  iceStats: parseICEStats(report),
});

export function parseSSRCStats(report: StatsReport) {
  const stats: SSRCStats = {};
  for (const entry of report.values()) {
    if (typeof entry.ssrc !== 'number') continue;
    const stream = stats[entry.ssrc] ?? { local: {}, remote: {} };
    stats[entry.ssrc] = stream;
    if (entry.type === 'inbound-rtp') stream.local.in = newRTCLocalInboundStats(entry);
    if (entry.type === 'outbound-rtp') stream.local.out = newRTCLocalOutboundStats(entry);
    if (entry.type === 'remote-inbound-rtp') stream.remote.in = newRTCRemoteInboundStats(entry);
    if (entry.type === 'remote-outbound-rtp') stream.remote.out = newRTCRemoteOutboundStats(entry);
  }
  return stats;
}

/** Groups the candidate pairs by their state. Nominated pairs come first, then those with a higher priority. */
export function parseICEStats(report: StatsReport) {
  const pairs = [...report.values()]
    .filter(({ type }) => type === 'candidate-pair')
    .map((entry) => newRTCCandidatePairStats(entry, report))
    .sort((one, other) => Number(other.nominated) - Number(one.nominated) || other.priority - one.priority);
  const stats: Record<string, RTCCandidatePairStats[]> = {};
  for (const pair of pairs) stats[pair.state] = [...(stats[pair.state] ?? []), pair];
  return stats;
}

export const newRTCLocalInboundStats = (entry: Entry) => ({
  ...texts(entry, 'mid', 'kind', 'trackIdentifier'),
  ...numbers(entry, 'timestamp', 'packetsReceived', 'packetsLost', 'packetsDiscarded', 'bytesReceived'),
  ...numbers(entry, 'nackCount', 'pliCount', 'jitter', 'jitterBufferDelay'),
});

export const newRTCLocalOutboundStats = (entry: Entry) => ({
  ...texts(entry, 'mid', 'kind'),
  ...numbers(entry, 'timestamp', 'packetsSent', 'bytesSent', 'retransmittedPacketsSent', 'retransmittedBytesSent'),
  ...numbers(entry, 'nackCount', 'pliCount', 'targetBitrate'),
});

export const newRTCRemoteInboundStats = (entry: Entry) => ({
  ...texts(entry, 'kind'),
  ...numbers(entry, 'timestamp', 'packetsLost', 'fractionLost', 'jitter', 'roundTripTime'),
});

export const newRTCRemoteOutboundStats = (entry: Entry) => ({
  ...texts(entry, 'kind'),
  ...numbers(entry, 'timestamp', 'packetsSent', 'bytesSent'),
});

export const newRTCCandidatePairStats = (entry: Entry, report: StatsReport) => ({
  ...texts(entry, 'id', 'state'),
  ...numbers(entry, 'timestamp', 'priority', 'packetsSent', 'packetsReceived'),
  ...numbers(entry, 'currentRoundTripTime', 'totalRoundTripTime'),
  nominated: entry.nominated === true,
  local: report.get(ensureString(entry.localCandidateId)),
  remote: report.get(ensureString(entry.remoteCandidateId)),
});

/** Makes a function that reads fields of an entry. Browsers don't report all: a missing one becomes 0 or "". */
const pick =
  <Value>(read: (value: unknown) => Value) =>
  <Key extends string>(entry: Entry, ...keys: Key[]) =>
    Object.fromEntries(keys.map((key) => [key, read(entry[key])])) as Record<Key, Value>;

const numbers = pick(ensureNumber);
const texts = pick(ensureString);
