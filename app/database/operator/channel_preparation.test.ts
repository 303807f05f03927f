/*
 * Checks how channels and memberships are stored and deleted through the preparation functions, by
 * looking at the rows in a test database. Where a function returns models or promises of models,
 * the test writes them itself, through `store` or `batchRecords`, before it looks at the tables.
 * The deletion of a channel is checked by counting rows over all tables, which also reveals a row
 * left behind in a table that no assertion names.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Model } from '@/database/objects/model';
import { getChannelById } from '@/database/queries/channel';
import { newPost, newRecord, openTestOperator, save } from '@/database/testing/test_database';
import { apiChannel, apiMember } from '@/database/testing/test_records';
import {
  addChannelMembership,
  deleteChannelMembership,
  type PendingRecords,
  prepareAllMyChannels,
  prepareDeleteChannel,
  prepareMissingChannelsForAllTeams,
  prepareMyChannelsForTeam,
} from './channel_preparation';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

/**
 * Waits for all pending lists and writes them as one batch.
 */
const store = async (pending: PendingRecords) =>
  operator.batchRecords((await Promise.all(pending)).flat(), 'store channels');

const idsIn = async (table: string) => (await database.get(table).query().fetchIds()).sort();

test('channels are stored with all that belongs to them, and keep their counts', async () => {
  const memberCounts = () => database.select('select id, member_count from ChannelInfo order by id');
  // Stored before the channels arrive, so that the next step has a count it could overwrite.
  await operator.handleChannelInfo({ channelInfos: [{ id: 'c1', member_count: 12 }], prepareRecordsOnly: false });
  const channels = [apiChannel('c1', { header: 'Hello' }), apiChannel('c2')];
  const members = [apiMember('c1'), apiMember('c2')];
  await store(await prepareMyChannelsForTeam(operator, channels, { channelMembers: members }));
  expect(await memberCounts()).toEqual([
    { id: 'c1', member_count: 12 },
    { id: 'c2', member_count: 0 },
  ]);
  for (const table of ['Channel', 'MyChannel', 'MyChannelSettings']) expect(await idsIn(table)).toEqual(['c1', 'c2']);
  expect(await idsIn('ChannelMembership')).toEqual(['c1-me', 'c2-me']);

  // Here the count of `c1` is back at 0 although 12 was stored: unlike the call above, this one
  // doesn't keep counts.
  await store(prepareMissingChannelsForAllTeams(operator, channels, { channelMembers: members }));
  expect(await memberCounts()).toContainEqual({ id: 'c1', member_count: 0 });
});

test('a membership of a further channel is stored alone', async () => {
  await store(
    await prepareAllMyChannels(operator, [apiChannel('c1')], { channelMembers: [apiMember('c1'), apiMember('c2')] }),
  );
  expect(await idsIn('ChannelMembership')).toEqual(['c1-me', 'c2-me']);
  // `c2` has a membership but no channel in the input, so it gets no row in either table.
  expect([await idsIn('MyChannel'), await idsIn('MyChannelSettings')]).toEqual([['c1'], ['c1']]);
});

test('a deleted channel leaves only what was never sent, and others as they are', async () => {
  const channelIds = ['c1', 'c2'];
  await store(
    await prepareAllMyChannels(
      operator,
      channelIds.map((id) => apiChannel(id)),
      { channelMembers: channelIds.map((id) => apiMember(id)) },
    ),
  );
  // Builds the same twelve rows for either channel, linked to it directly, through its bookmark or
  // through its post. The equal sets are what makes halving the count below valid.
  const rowsOf = (channelId: string): Model[] => {
    const row = (table: string, id: string, values = {}) =>
      newRecord(database, table, { id: `${id}-${channelId}`, channelId, ...values });
    const ofPost = (table: string) => newRecord(database, table, { id: `r-${channelId}`, postId: `p-${channelId}` });
    const ofThread = { threadId: `p-${channelId}` };
    return [
      row('CategoryChannel', 't1'),
      row('CategoryChannel', 't2'),
      row('PostsInChannel', 'w'),
      row('ChannelBookmark', 'b', { fileId: `bookmarked-${channelId}` }),
      newRecord(database, 'File', { id: `bookmarked-${channelId}` }),
      newPost(database, `p-${channelId}`, { channelId }),
      ofPost('Reaction'),
      ofPost('File'),
      newRecord(database, 'PostsInThread', { id: `w-${channelId}`, rootId: `p-${channelId}` }),
      newRecord(database, 'Thread', { id: `p-${channelId}` }),
      newRecord(database, 'ThreadParticipant', { id: `u-${channelId}`, ...ofThread }),
      newRecord(database, 'ThreadsInTeam', { id: `t-${channelId}`, ...ofThread }),
    ];
  };
  await save(database, ...channelIds.flatMap(rowsOf));
  const countRows = async () => {
    const counts = [...database.tables.values()].map((table) => table.query().fetchCount());
    return (await Promise.all(counts)).reduce((sum, count) => sum + count, 0);
  };
  // Taken before the unsent records exist, so it covers two equal halves, one for each channel.
  const before = await countRows();
  // Both drafts and the unsent post belong to `c1`, and the reply draft even hangs on a post that
  // gets deleted; all three have to stay.
  await save(
    database,
    newRecord(database, 'Draft', { id: 'd', channelId: 'c1' }),
    newRecord(database, 'Draft', { id: 'reply', channelId: 'c1', rootId: 'p-c1' }),
    newPost(database, 'unsent', { channelId: 'c1', pendingPostId: 'unsent' }),
  );

  const channel = await getChannelById(database, 'c1');
  const models = channel ? await prepareDeleteChannel(channel) : [];
  expect(models[0]).toBe(channel);
  expect(new Set(models).size).toBe(models.length);
  await operator.batchRecords(models, 'delete');
  // With 34 rows before, for instance, 17 models are expected, and 17 + 3 rows left: the half of
  // `c2` and the three unsent records.
  expect([models.length, await countRows()]).toEqual([before / 2, before / 2 + 3]);
});

test('one membership is added and removed', async () => {
  expect(await addChannelMembership(operator, 'u1', 'c1')).toEqual({});
  await addChannelMembership(operator, 'u1', 'c2');
  // Gives the model back but writes nothing, which is why `c1-u1` is still there below.
  expect(
    (await deleteChannelMembership(operator, 'u1', { channelId: 'c1', prepareRecordsOnly: true })).models,
  ).toHaveLength(1);
  expect(await idsIn('ChannelMembership')).toEqual(['c1-u1', 'c2-u1']);
  await deleteChannelMembership(operator, 'u1', { channelId: 'c1', prepareRecordsOnly: false });
  // Removing what is gone already isn't an error and gives an empty list.
  expect(await deleteChannelMembership(operator, 'u1', { channelId: 'c1', prepareRecordsOnly: false })).toEqual({
    models: [],
  });
  expect(await idsIn('ChannelMembership')).toEqual(['c2-u1']);
  // Makes both calls below fail, to show that they resolve to an `error` and don't reject.
  await database.close();
  expect(await addChannelMembership(operator, 'u1', 'c1')).toEqual({ error: expect.any(Error) });
  expect(await deleteChannelMembership(operator, 'u1', { channelId: 'c2', prepareRecordsOnly: false })).toEqual({
    error: expect.any(Error),
  });
});
