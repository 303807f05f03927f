/*
 * Checks the order in which `parseICEStats` lists candidate pairs, and which of them
 * `collectICEStats` passes on as metrics while it polls a fake peer for half a minute.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { parseICEStats } from '@/calls/actions/rtc/stats';
import { logDebug } from '@/utils/log';
import { collectICEStats } from './ice_stats';

vi.mock('@/utils/log');

afterEach(() => {
  vi.useRealTimers();
});

const candidate = { id: 'here', candidateType: 'host', protocol: 'udp', usernameFragment: 'hush' };
const pair = (id: string, state: string, more = {}) => ({
  ...{ id, state, type: 'candidate-pair', localCandidateId: 'here', remoteCandidateId: 'here' },
  ...more,
});
const reportOf = (...pairs: { id: string }[]) => new Map([candidate, ...pairs].map((entry) => [entry.id, entry]));

test('nominated pairs come first, then those of higher priority', () => {
  const report = reportOf(
    pair('low', 'succeeded'),
    pair('high', 'succeeded', { priority: 9 }),
    pair('chosen', 'succeeded', { priority: 1, nominated: true }),
  );
  expect(parseICEStats(report).succeeded?.map(({ id }) => id)).toEqual(['chosen', 'high', 'low']);
});

test('a pair is reported once when it succeeds, and nothing is read after half a minute', async () => {
  vi.useFakeTimers();
  // The first read finds `one` in progress and the later ones find it succeeded, so it is sent at
  // that change and not repeated. `half` is never sent, because its remote candidate isn't in the
  // report.
  const getStats = vi
    .fn(async () => reportOf(pair('one', 'succeeded'), pair('half', 'succeeded', { remoteCandidateId: 'unknown' })))
    .mockResolvedValueOnce(reportOf(pair('one', 'in-progress')));
  const send = vi.fn();
  collectICEStats({ getStats }, send, new AbortController().signal);
  // Rounds run at 0 s, 2 s and so on. The one at 30 s still reads, but sets no further timer.
  await vi.advanceTimersByTimeAsync(30_000);

  const kind = { type: 'host', protocol: 'udp' };
  const data = JSON.stringify({ state: 'succeeded', local: kind, remote: kind });
  expect(send.mock.calls).toEqual([[{ metric_name: 'client_ice_candidate_pair', data }]]);
  // `hush` is the candidate's `usernameFragment`, which `kindOf` must keep out of the log.
  expect(JSON.stringify(vi.mocked(logDebug).mock.calls)).not.toContain('hush');
  expect(vi.getTimerCount()).toBe(0);
});
