/*
 * Runs the channel and bookmark handlers against a test database and checks which models come back
 * and what the rows then hold. The usual pattern is that a first call stores a starting state, a
 * second one sends a change, and the returned list tells whether it led to a write. An empty list
 * means that nothing differed enough to be stored. Calls with `prepareRecordsOnly: true` leave
 * their models unwritten, so a later look at the rows needs a call with `now`.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { ChannelInfoModel } from '@/database/models/channel_info';
import type { MyChannelModel } from '@/database/models/my_channel';
import { openTestOperator } from '@/database/testing/test_database';
import { apiChannel, apiMember } from '@/database/testing/test_records';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import { logWarning } from '@/utils/log';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

/**
 * Spread into a call whose result has to be in the database before the next step.
 */
const now = { prepareRecordsOnly: false };

test('nothing to store is logged and gives an empty list', async () => {
  const results = await Promise.all([
    operator.handleChannel({ channels: [], prepareRecordsOnly: true }),
    operator.handleChannelInfo({ channelInfos: [], prepareRecordsOnly: true }),
    operator.handleChannelMembership({ channelMemberships: undefined, prepareRecordsOnly: true }),
    operator.handleMyChannel({ myChannels: [apiMember('c1')], channels: [], prepareRecordsOnly: true }),
    operator.handleMyChannelSettings({ settings: [], prepareRecordsOnly: true }),
    operator.handleChannelBookmark({ bookmarks: [], prepareRecordsOnly: false }),
  ]);
  expect(results.flat()).toEqual([]);
  const warnings = vi.mocked(logWarning).mock.calls.flat();
  expect(warnings).toContain('An empty "channelInfos" array has been passed to the handleChannelInfo method');
  expect(warnings).toContain('An empty or undefined "channels" array has been passed to the handleMyChannel method');
});

// The last column is what the prepared model must contain; undefined stands for no model at all.
// The second record has type `O` where `G` is stored, so the first row also shows that neither a
// new type nor new texts count as long as `update_at` and `delete_at` are equal.
test.each<[string, Partial<ApiChannel>, object | undefined]>([
  ['unchanged', { display_name: 'New', header: 'New' }, undefined],
  ['newer', { display_name: 'New', update_at: 2, group_constrained: true }, { displayName: 'New', updateAt: 2 }],
  ['archived', { delete_at: 9 }, { deleteAt: 9 }],
  ['named after its members', { display_name: 'Ann, Bob', fake: true }, { displayName: 'Ann, Bob' }],
])('a stored channel, %s', async (_name, change, expected) => {
  await operator.handleChannel({ channels: [apiChannel('c1', { type: 'G' })], ...now });
  const models = await operator.handleChannel({
    channels: [apiChannel('c1', { type: 'O', ...change })],
    prepareRecordsOnly: true,
  });
  expect(models).toEqual(expected ? [expect.objectContaining(expected)] : []);
});

test("a channel's stored counts outlive a record without them", async () => {
  const counts = { member_count: 12, guest_count: 1, pinned_post_count: 2, files_count: 3 };
  await operator.handleChannelInfo({ channelInfos: [{ id: 'c1', ...counts }], ...now });
  // The stored header is already empty and the missing counts aren't taken as 0, so nothing is
  // left to write.
  expect(
    await operator.handleChannelInfo({ channelInfos: [{ id: 'c1', header: '' }], prepareRecordsOnly: true }),
  ).toEqual([]);
  // A count of 0 is a value and replaces 12, while `files_count`, which is missing, stays at 3.
  await operator.handleChannelInfo({ channelInfos: [{ id: 'c1', header: 'Hello', member_count: 0 }], ...now });
  expect(await database.get<ChannelInfoModel>('ChannelInfo').find('c1')).toMatchObject({
    header: 'Hello',
    purpose: '',
    memberCount: 0,
    filesCount: 3,
  });
});

test('memberships are told apart by channel and user', async () => {
  const member = (user_id: string, { schemeAdmin = false }: { schemeAdmin?: boolean } = {}) => ({
    channel_id: 'c1',
    user_id,
    scheme_admin: schemeAdmin,
  });
  await operator.handleChannelMembership({ channelMemberships: [member('u1'), member('u3')], ...now });
  const channelMemberships = [member('u1'), member('u2'), member('u3', { schemeAdmin: true })];
  const models = await operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: true });
  // `c1-u1` is absent because its record equals the stored one. `u3` is updated, as its
  // `scheme_admin` went from false to true.
  expect(models.map(({ id, isNew, schemeAdmin }) => [id, isNew, schemeAdmin])).toEqual([
    ['c1-u2', true, false],
    ['c1-u3', false, true],
  ]);
});

describe("the user's own view of a channel", () => {
  const channel = apiChannel('c1', {
    total_msg_count: 10,
    total_msg_count_root: 6,
    last_post_at: 500,
    last_root_post_at: 400,
  });
  // Against the totals above, 10 - 7 leaves 3 unread messages, and 6 - 5 leaves 1 when replies
  // don't count.
  const member = apiMember('c1', { msg_count: 7, msg_count_root: 5, mention_count: 2, mention_count_root: 1 });
  // More messages are read here than the channel's total of 10; the result has to be 0, not -2.
  const read = { msg_count: 12, msg_count_root: 6, mention_count: 0, mention_count_root: 0 };

  // The expected values are message count, mentions, unread state and time of the last post. With
  // collapsed threads the root fields are used, hence 400 in the third row; in the fourth,
  // `last_root_post_at` is 0 and the time falls back to `last_post_at`, 500.
  test.each<[string, boolean, Partial<ApiChannelMembership>, Partial<ApiChannel>, unknown[]]>([
    ['counts unread messages', false, {}, {}, [3, 2, true, 500]],
    ['is read', false, read, {}, [0, 0, false, 500]],
    ['counts threads alone', true, {}, {}, [1, 1, true, 400]],
    ['is read, but for replies', true, read, { last_root_post_at: 0 }, [0, 0, false, 500]],
  ])('%s, with collapsed threads: %j', async (_name, isCRTEnabled, memberValues, channelValues, expected) => {
    // Frozen, so that a handler that writes to its input makes the test fail.
    const myChannels = [Object.freeze({ ...member, ...memberValues })];
    const channels = [{ ...channel, ...channelValues }];
    const [model] = await operator.handleMyChannel({ channels, myChannels, isCRTEnabled, prepareRecordsOnly: true });
    expect(model?.id).toBe('c1');
    expect([model?.messageCount, model?.mentionsCount, model?.isUnread, model?.lastPostAt]).toEqual(expected);
  });

  // Leaves out `isCRTEnabled`. The expected 1 is the root count, 6 - 5; without collapsed threads
  // it would be 3.
  test('asks the settings about collapsed threads when nobody says it', async () => {
    await operator.handleConfigs({
      configs: [
        { id: 'CollapsedThreads', value: 'always_on' },
        { id: 'Version', value: '9.11.0' },
      ],
      ...now,
    });
    const [model] = await operator.handleMyChannel({
      channels: [channel],
      myChannels: [member],
      prepareRecordsOnly: true,
    });
    expect(model?.messageCount).toBe(1);
  });

  test('is rewritten for news only, and keeps what belongs to the device', async () => {
    const store = (change: Partial<ApiChannelMembership>, channels = [channel]) =>
      operator.handleMyChannel({ channels, myChannels: [{ ...member, ...change }], isCRTEnabled: false, ...now });
    await store({ last_viewed_at: 100 });
    const stored = await database.get<MyChannelModel>('MyChannel').find('c1');
    // Sets the device's own fields directly on the row, so that the later writes can be shown to
    // leave them alone.
    await database.write(
      () => stored.update((row) => Object.assign(row, { viewedAt: 50, lastFetchedAt: 60, manuallyUnread: true })),
      'device',
    );
    // 90 is earlier than the stored 100 and the counts are the same, so there is no write.
    expect(await store({ last_viewed_at: 90 })).toEqual([]);
    expect(await store({ msg_count: 6 })).toHaveLength(1);
    expect(await store({ mention_count: 1 })).toHaveLength(1);

    await store({ last_viewed_at: 200 });
    const device = { viewedAt: 50, lastFetchedAt: 60, manuallyUnread: true };
    expect(stored).toMatchObject({ lastViewedAt: 200, messageCount: 3, ...device });

    // Without the channel's total, the count of read messages doesn't tell how many are unread.
    const others = [apiChannel('c2')];
    expect(await store({ last_viewed_at: 200 }, others)).toEqual([]);
    await store({ last_viewed_at: 300, roles: 'channel_admin' }, others);
    expect(stored).toMatchObject({ lastViewedAt: 300, messageCount: 3, isUnread: true, lastPostAt: 500, ...device });
  });

  test('has settings, stored when they differ', async () => {
    const store = (mark_unread: 'all' | 'mention') =>
      operator.handleMyChannelSettings({ settings: [apiMember('c1', { notify_props: { mark_unread } })], ...now });
    await store('all');
    expect(await store('all')).toEqual([]);
    await store('mention');
    expect(await database.select('select * from MyChannelSettings')).toEqual([
      { id: 'c1', notify_props: '{"mark_unread":"mention"}' },
    ]);
  });
});

describe('bookmarks', () => {
  const file = { id: 'f1', name: 'plan.pdf', extension: 'pdf', size: 1 };
  const bookmark: ApiChannelBookmark = {
    id: 'b1',
    create_at: 1,
    update_at: 1,
    delete_at: 0,
    channel_id: 'c1',
    owner_id: 'u1',
    file_id: 'f1',
    file,
    display_name: 'Plan',
    sort_order: 0,
    type: 'file',
  };
  // Each change becomes one bookmark based on `b1`, so all of them carry file `f1` unless a change
  // says otherwise.
  const store = (...changes: Partial<ApiChannelBookmark>[]) =>
    operator.handleChannelBookmark({
      bookmarks: changes.map((change) => ({ ...bookmark, ...change })),
      prepareRecordsOnly: false,
    });
  const stored = async () => [
    ...(await database.get('ChannelBookmark').query().fetchIds()),
    ...(await database.get('File').query().fetchIds()),
  ];

  test('are written at once with their files, and go with them', async () => {
    // `b2` was never stored, so its deletion mustn't take away `f1`, which `b1` needs.
    await store({}, { id: 'b2', delete_at: 2 });
    expect(await stored()).toEqual(['b1', 'f1']);
    expect(await store({ display_name: 'Same time' })).toEqual([]);
    // The second model belongs to the file, which goes along with its updated bookmark.
    expect(await store({ sort_order: 1 })).toEqual([expect.objectContaining({ sortOrder: 1 }), expect.anything()]);
    expect(await store({ delete_at: 3, update_at: 3 })).toHaveLength(2);
    expect(await stored()).toEqual([]);
  });

  test('that replace another one keep its file', async () => {
    await store({});
    // Both refer to `f1`. The deletion comes second in the input but first in the file list, so
    // the file's last record is that of `b2` and the file stays.
    await store({ id: 'b2', original_id: 'b1' }, { delete_at: 4 });
    expect(await stored()).toEqual(['b2', 'f1']);
  });
});
