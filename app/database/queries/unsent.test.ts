/*
 * A single test follows the user's failed messages through `observeUnsentChannels` and
 * `observeUnsentThreads`. It stores failed posts in channels and as replies, checks where they
 * show while threads are collapsed, then makes sure that other new posts cause no database reads,
 * and finally turns collapsing off.
 */
import { expect, test, vi } from 'vitest';
import type { PostModel } from '@/database/models/post';
import {
  engine,
  newChannel,
  newPost,
  newRecord,
  openTestOperator,
  save,
  settle,
} from '@/database/testing/test_database';
import { observeUnsentChannels, observeUnsentThreads } from './unsent';

vi.mock('@/utils/log');

test('the conversations with the user’s own failed messages are known, at no cost for each new message', async () => {
  const { database, operator } = await openTestOperator();
  const collapse = (value: string) =>
    operator.handleConfigs({
      configs: [
        { id: 'CollapsedThreads', value },
        { id: 'Version', value: '9.0.0' },
      ],
      configsToDelete: [],
      prepareRecordsOnly: false,
    });
  // The id doubles as `pendingPostId`, and `values` may replace the `failed` mark.
  const failed = (id: string, values: Partial<PostModel>) =>
    newPost(database, id, { pendingPostId: id, props: { failed: true }, ...values });
  const systems = [
    { id: 'currentUserId', value: 'me' },
    { id: 'currentTeamId', value: 'ours' },
  ];
  await operator.handleSystem({ systems, prepareRecordsOnly: false });
  await collapse('always_on');
  const teams = { ours: 'ours', theirs: 'theirs', direct: '' };
  // `me:2` has no failed mark. `mean:3` starts with the same letters but lies outside the id range
  // from `me:` to `me;`, since "a" sorts after ";". The channel `boats` isn't stored, yet it is
  // reported, because channel ids come from the posts alone.
  await save(
    database,
    failed('me:1', { channelId: 'boats' }),
    failed('me:2', { channelId: 'under way', props: {} }),
    failed('mean:3', { channelId: 'of another user' }),
    ...Object.entries(teams).flatMap(([name, teamId], at) => [
      newChannel(database, name, { teamId }),
      newPost(database, `in ${name}`, { channelId: name }),
      newRecord(database, 'Thread', { id: `in ${name}` }),
      failed(`me:1${at}`, { channelId: name, rootId: `in ${name}` }),
    ]),
  );
  const seen: Record<string, string[]> = {};
  observeUnsentChannels(database).subscribe((channels) => Object.assign(seen, { channels: [...channels].sort() }));
  observeUnsentThreads(database).subscribe((threads) =>
    Object.assign(seen, { threads: threads.map(({ id }) => id).sort() }),
  );
  await settle();
  // Replies belong to their threads for now, so `boats` is the only channel. `in theirs` is
  // missing, as its channel is in a team other than the current one.
  expect(seen).toEqual({ channels: ['boats'], threads: ['in direct', 'in ours'] });

  // Spying starts after the first results have arrived, so only reads caused by the new posts are
  // recorded.
  const call = vi.spyOn(engine, 'call');
  await save(database, ...Array.from({ length: 150 }, (_, at) => newPost(database, `new${at}`)));
  await settle();
  expect(call.mock.calls.filter(([method]) => method === 'select')).toEqual([]);

  await collapse('disabled');
  // Replies now count for their channels, with no filter by team, so `theirs` appears too. Polling
  // waits until both subscriptions have caught up.
  await expect.poll(() => seen).toEqual({ channels: ['boats', 'direct', 'ours', 'theirs'], threads: [] });
});
