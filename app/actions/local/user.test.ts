/*
 * Fills a test store with three users, removes the ended statuses and reads back whose status is
 * left.
 */
import { expect, test } from 'vitest';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import { apiUser } from '@/database/testing/test_records';
import { removeEndedStatuses } from './user';

test('only custom statuses that have ended leave the store', async () => {
  const { operator, read } = await openTestStore();
  const status = (text: string, endsIn?: number) => {
    // Without `endsIn`, `end` is undefined and no `expires_at` is written.
    const end = endsIn && { duration: 'one_hour', expires_at: new Date(Date.now() + endsIn).toISOString() };
    return apiUser(text, { props: { customStatus: JSON.stringify({ emoji: 'tea', text, ...end }) } });
  };
  const users = [status('ended', -1000), status('lasting', 60_000), status('endless')];
  await operator.handleUsers({ users, prepareRecordsOnly: false });
  await removeEndedStatuses(serverUrl);
  // Removal empties `customStatus` but keeps the user, so 'tea' vanishes from that row's `props`.
  expect(await read("select id from User where props like '%tea%' order by id")).toEqual(['endless', 'lasting']);
});
