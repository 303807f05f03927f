import { parseICEStats, type RTCCandidatePairStats, type StatsReport } from '@/calls/actions/rtc/stats';
import { logDebug, logError } from '@/utils/log';

const ROUND_INTERVAL = 2000;
const DURATION = 30_000;

/** During the first 30 s of a call, or until `signal`, reports each network path that works to the server. */
export function collectICEStats(
  peer: { getStats(): Promise<StatsReport> },
  sendMetric: (metric: { metric_name: string; data: string }) => void,
  signal: AbortSignal,
) {
  const start = Date.now();
  const states = new Map<string, string>();

  function note(pair: RTCCandidatePairStats) {
    const { id, state, local, remote } = pair;
    if (states.get(id) === state) return;
    states.set(id, state);
    const data = JSON.stringify({ state, local: kindOf(local), remote: kindOf(remote) });
    logDebug('calls: ice candidate pair stats', data);
    if (state === 'succeeded' && local && remote) sendMetric({ metric_name: 'client_ice_candidate_pair', data });
  }

  async function round() {
    if (signal.aborted) return;
    try {
      Object.values(parseICEStats(await peer.getStats()))
        .flat()
        .forEach(note);
    } catch (error) {
      logError('failed to parse ICE stats', error);
    }
    if (Date.now() - start < DURATION) setTimeout(round, ROUND_INTERVAL);
  }

  void round();
}

/** Leaves out the candidate's address and other details, which belong neither in a log nor in a metric. */
const kindOf = (candidate: RTCCandidatePairStats['local']) =>
  candidate && { type: candidate.candidateType, protocol: candidate.protocol };
