/*
 * Checks which drafts are listed for a team and in what order, and that an observed draft goes on
 * reporting its changes. Each test opens its own database and stores drafts through the operator,
 * then reads them back with the queries.
 */
import { firstValueFrom } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { ids, newChannel, openTestOperator, save, settle } from '@/database/testing/test_database';
import { getDraft, observeDraftCount, observeFirstDraft, queryDraft, queryDraftsForTeam } from './draft';

vi.mock('@/utils/log');

test('a team’s drafts are all but those of other teams, also when their channel is gone', async () => {
  const { database, operator } = await openTestOperator();
  await save(
    database,
    newChannel(database, 'ours', { teamId: 'team1', type: 'O' }),
    newChannel(database, 'archived', { teamId: 'team1', type: 'O', deleteAt: 5 }),
    newChannel(database, 'theirs', { teamId: 'team2', type: 'P' }),
    newChannel(database, 'direct', { type: 'D' }),
    newChannel(database, 'group', { type: 'G' }),
  );
  // No channel was saved as "gone", which gives a draft whose team can't be known.
  const channels = ['ours', 'archived', 'theirs', 'direct', 'group', 'gone'];
  // The times run from 1 to 6 in the order of the channels, so the list comes back reversed: gone
  // 6, group 5, direct 4, archived 2, ours 1. Only theirs, with 3, drops out.
  const drafts = channels.map((channel_id, i) => ({ channel_id, root_id: 'p1', update_at: i + 1 }));
  await operator.handleDraft({ drafts, prepareRecordsOnly: false });
  const found = await queryDraftsForTeam(database, 'team1').fetch();
  expect(found.map(({ channelId }) => channelId)).toEqual(['gone', 'group', 'direct', 'archived', 'ours']);
  expect(await firstValueFrom(observeDraftCount(database, 'team1'))).toBe(5);
  // The drafts were stored for the thread p1, and without a root id getDraft looks for the draft
  // of the channel itself.
  expect(await getDraft(database, 'ours')).toBeUndefined();
  expect(ids([await getDraft(database, 'ours', 'p1')].flatMap((draft) => draft ?? []))).toBe(found[4]?.id);
});

test('the first draft is followed', async () => {
  const { database, operator } = await openTestOperator();
  const store = (message: string) =>
    operator.handleDraft({ drafts: [{ channel_id: 'c1', root_id: '', message }], prepareRecordsOnly: false });
  await store('a');
  const messages: (string | undefined)[] = [];
  // The empty list emits undefined once and is done. The stored draft emits "a" at once, and "b"
  // after the second store, which has the same channel and root id and so changes the observed
  // record.
  for (const drafts of [[], await queryDraft(database, 'c1').fetch()]) {
    observeFirstDraft(drafts).subscribe((draft) => messages.push(draft?.message));
  }
  await store('b');
  await settle();
  expect(messages).toEqual([undefined, 'a', 'b']);
});
