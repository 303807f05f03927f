/*
 * Checks how system values are read, followed and written, each test on a newly opened database.
 * `store` writes a value under any key, past the setters, and `watch` records what a stream emits.
 * The two tables compare the result before a key has a row with the result afterwards; the tests
 * after them cover fallbacks, combined writes and a database that was closed.
 */
import type { Observable } from 'rxjs';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import * as values from '@/database/operator/system_values';
import { openTestOperator, settle } from '@/database/testing/test_database';
import { logError } from '@/utils/log';
import * as system from './system';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

/**
 * A text that holds JSON is read back parsed: '["t1","t2"]' reaches the getter as a list, while
 * "verified" stays a text.
 */
const store = (id: string, value: unknown) =>
  operator.handleSystem({ systems: [{ id, value }], prepareRecordsOnly: false });

/** Everything that a stream has emitted so far. */
function watch<T>(stream: Observable<T>): T[] {
  const values: T[] = [];
  stream.subscribe((value) => values.push(value));
  return values;
}

describe('a value', () => {
  const granular = { team: [{ team_id: 't1', post_duration: 3 }], channel: [] };
  // Each row gives the key, the getter, the result without a row, the stored value and the result
  // with it. For some keys a missing row and an empty value must differ: `getExpiredSession` gives
  // undefined for the first and an empty object for the second.
  test.each([
    ['currentUserId', system.getCurrentUserId, '', 'u1', 'u1'],
    ['WebSocket', system.getLastFullSync, 0, '1700000000000', 1700000000000],
    ['teamHistory', system.getTeamHistory, [], '["t1","t2"]', ['t1', 't2']],
    ['recentReactions', system.getRecentReactions, [], ['smile'], ['smile']],
    ['expandedLinks', system.getExpandedLinks, {}, '{"a":"b"}', { a: 'b' }],
    ['lastUnreadChannelId', system.getLastUnreadChannelId, '', 'c1', 'c1'],
    ['pushVerificationStatus', system.getPushVerificationStatus, '', 'verified', 'verified'],
    ['sessionExpiration', system.getExpiredSession, undefined, '', {}],
    ['dataRetentionPolicies', system.getGlobalDataRetentionPolicy, undefined, '', {}],
    ['granularDataRetentionPolicies', system.getGranularDataRetentionPolicies, undefined, granular, granular],
    [
      'granularDataRetentionPolicies',
      system.getGranularDataRetentionPolicies,
      undefined,
      '',
      { team: [], channel: [] },
    ],
    ['lastDataRetentionRun', system.getLastGlobalDataRetentionRun, undefined, '', 0],
  ])('of %s is read', async (key, get, absent, value, expected) => {
    expect(await get(database)).toEqual(absent);
    await store(key, value);
    expect(await get(database)).toEqual(expected);
  });

  // The columns are the same as above, with a stream in place of the getter. The dismissed banner
  // is passed on unconverted, so the text "2027" arrives as a number.
  test.each([
    ['currentTeamId', system.observeCurrentTeamId, '', 't1', 't1'],
    ['onlyUnreads', system.observeOnlyUnreads, false, 'true', true],
    ['globalThreadsTab', system.observeGlobalThreadsTab, 'all', 'unreads', 'unreads'],
    ['pushVerificationStatus', system.observePushVerificationStatus, 'unknown', 'verified', 'verified'],
    ['expandedLinks', system.observeExpandedLinks, {}, '{"a":"b"}', { a: 'b' }],
    ['recentMentions', system.observeRecentMentions, [], '["p1"]', ['p1']],
    ['LastServerVersionCheck', system.observeLastServerVersionCheck, 0, 5, 5],
    ['lastDismissedBanner', system.observeLastDismissedAnnouncement, undefined, '2027', 2027],
  ])('of %s is followed', async (key, observe, absent, value, expected) => {
    const values = watch<unknown>(observe(database));
    await settle();
    // A write to an unrelated key must not make the stream emit, which is why exactly two values
    // are expected below.
    await store('other', value);
    await store(key, value);
    await settle();
    expect(values).toEqual([absent, expected]);
  });
});

test('without an unread channel it is the current one', async () => {
  await values.setCurrentChannelId(operator, 'c1');
  const ids = watch(system.observeLastUnreadChannelId(database));
  await settle();
  // The unread channel "c2" replaces "c1". The change of the current channel to "c3" then stays
  // silent, because the stream follows the unread one, and shows only once that is cleared.
  for (const [key, id] of [
    ['lastUnreadChannelId', 'c2'],
    ['currentChannelId', 'c3'],
    ['lastUnreadChannelId', ''],
  ] as const) {
    await store(key, id);
    await settle();
  }
  expect(ids).toEqual(['c1', 'c2', 'c3']);
});

test('the current user, team and channel are stored together; what is missing stays, what is empty is cleared', async () => {
  await values.setCurrentUserId(operator, 'u1');
  const result = await values.setCurrentTeamAndChannelId(operator, 't1', 'c1');
  expect(result).toEqual({ currentTeamId: 't1', currentChannelId: 'c1' });
  // This only prepares the records; nothing is stored until the batch below. The undefined team
  // gets no change, so "t1" remains, while the empty channel id overwrites "c1".
  const models = await values.prepareCommonSystemValues(operator, { currentChannelId: '', currentTeamId: undefined });
  await operator.batchRecords(models, 'clear');
  expect(await system.getCommonSystemValues(database)).toEqual({
    currentChannelId: '',
    currentTeamId: 't1',
    currentUserId: 'u1',
    lastUnreadChannelId: '',
  });
});

test('the next sync is made a complete one only where there was one', async () => {
  // Without a stored sync time there is nothing to reset, so no record comes back. After a time of
  // 5 was stored, one record does, and the time reads as 0.
  expect(await values.resetLastFullSync(operator)).toEqual([]);
  await values.setLastFullSync(operator, 5);
  expect(await values.resetLastFullSync(operator)).toHaveLength(1);
  expect(await system.getLastFullSync(database)).toBe(0);
});

test('a closed database gives the values of an empty one, which the log tells, and setters give the error', async () => {
  // The mocked log is shared by the tests in this file, so earlier calls have to be forgotten
  // first.
  vi.mocked(logError).mockClear();
  // A row that was never stored is an ordinary case and isn't logged. After the close the result
  // is the same, and only the log tells the two apart.
  expect(await system.getExpiredSession(database)).toBeUndefined();
  expect(logError).not.toHaveBeenCalled();
  await database.close();
  expect(await system.getExpiredSession(database)).toBeUndefined();
  expect(logError).toHaveBeenCalledWith('Unable to read System sessionExpiration', expect.any(Error));
  expect(await system.getCurrentUserId(database)).toBe('');
  // The setter resolves to an object with the error instead of rejecting, so callers have to look
  // at the result.
  expect(await values.setCurrentTeamId(operator, 't1')).toEqual({ error: expect.any(Error) });
});
