/*
 * Checks that a changed value in a raw record reaches the right column, and that an unchanged
 * record causes no write. Samples, keyed by table name, pair a raw record with the handler that
 * stores it and with variants that change one field at a time. For each table of the server
 * schema, the test stores the record, then a variant, and compares the raw rows to learn which
 * columns took a new value. The last test follows one post through storing, conversion back to the
 * API shape, deletion and storing again. One database serves the whole run, so rows left by one
 * test are still there in the next unless they are cleared.
 */
import { expect, test, vi } from 'vitest';
import type { PostModel } from '@/database/models/post';
import { serverSchema } from '@/database/schema/server';
import { openTestOperator } from '@/database/testing/test_database';
import { apiChannel, apiMember, apiTeam, apiUser } from '@/database/testing/test_records';
import type { ApiPost } from '@/types/post';
import { prepareAsDeleted } from './post_deletion';

// Vitest hoists this call above the imports, so the operator already gets the mocked log module
// when it loads.
vi.mock('@/utils/log');

/**
 * Opened once for all tests here. The test of a table ends with its sample still stored, which is
 * why the post test at the end clears `Post` before it starts.
 */
const { database, operator } = await openTestOperator();
/**
 * Spread into the handlers' options. The tests read the tables right after a handler resolves, so
 * the rows have to be written by then and not just prepared.
 */
const now = { prepareRecordsOnly: false };

/**
 * `others` and `dated` shape the variants that are stored, while `kept` belongs to the
 * expectation: its columns are added to those seen changing. For example, the category of a
 * preference becomes 'notifications' through `others`, where the default would give
 * 'display_settingsother'.
 */
interface Options<Raw> {
  /** Other values for fields that don't take just any value. */
  others?: Partial<Raw>;
  /**
   * A field that the server changes whenever it changes another one. Without that, the handler wouldn't store the
   * record.
   */
  dated?: keyof Raw;
  /** Columns that no server record changes: only the device sets them, or nobody does. */
  kept?: string[];
}

/** A record that has a value for each column of its table, and the handler that stores it. */
const sample = <Raw extends object>(
  raw: Raw,
  store: (raw: Raw) => Promise<unknown>,
  { others, dated, kept = [] }: Options<Raw> = {},
) => ({
  kept,
  // Stores the untouched record. It runs before each variant to set the starting point, and twice
  // in a row at the end to show that a repeated record isn't written.
  store: () => store(raw),
  storeChanged: Object.entries(raw).map(([field, value]) => () => {
    // A value in `others` wins over the derived one. In the `MyChannel` sample, `total_msg_count`
    // goes from 10 to 5 that way, while `last_post_at` has no entry there and goes from 10 to 11.
    const changed = { ...raw, [field]: others?.[field as keyof Raw] ?? another(value) };
    // The date is set on top of the changed field. For a post, the variant of `message` is
    // 'Helloother' with `update_at` 11 in place of 10. When the changed field is the date itself,
    // both steps derive the same value from the original record, so it's still 11.
    return store(dated ? { ...changed, [dated]: another(raw[dated]) } : changed);
  }),
});

/**
 * Derives a value of the same type that differs from the given one: 1 becomes 2, false becomes
 * true, [] becomes ['other'] and '' becomes 'other'. Fields that accept only certain values need
 * an entry in `others` instead.
 */
function another(value: unknown): unknown {
  if (typeof value === 'number') return value + 1;
  if (typeof value === 'boolean') return !value;
  if (Array.isArray(value)) return [...value, 'other'];
  // Since `typeof null` is 'object', null becomes { other: 'other' }. Arrays have been dealt with
  // above, or they would be spread into a plain object here.
  return typeof value === 'object' ? { ...value, other: 'other' } : `${value}other`;
}

/**
 * Serves as the `Post` sample, as the base of the posts in a stretch, and as the source of the
 * altered post in the last test. Each field is spelled out, since variants are made just for the
 * fields that are present.
 */
const post: ApiPost = {
  id: 'p1',
  create_at: 10,
  update_at: 10,
  edit_at: 0,
  delete_at: 0,
  is_pinned: false,
  user_id: 'u1',
  channel_id: 'c1',
  root_id: '',
  original_id: '',
  message: 'Hello',
  message_source: '',
  type: '',
  props: {},
  pending_post_id: '',
  prev_post_id: '',
  metadata: { embeds: [] },
};

/**
 * Passes no `order`, unlike `storeStretch`, which lists its two posts with the later one first.
 */
const storePost = (changed: ApiPost) =>
  operator.handlePosts({ actionType: '', posts: [changed], prepareRecordsOnly: false });

/** Stores one post at each end of a span of time. */
const storeStretch = (earliest: number, latest: number, place: Partial<ApiPost>) =>
  operator.handlePosts({
    actionType: 'RECEIVED_IN_CHANNEL',
    order: [`${latest}`, `${earliest}`],
    posts: [earliest, latest].map((create_at) => ({ ...post, ...place, id: `${create_at}`, create_at })),
    prepareRecordsOnly: false,
  });

/**
 * Passed whole as the options of the three link samples, whose raw records carry no times. `Group`
 * adds its own `description` to the same columns.
 */
const linkTimes = { kept: ['created_at', 'updated_at', 'deleted_at'] };

/**
 * The keys must equal the table names of the schema, as the test looks samples up by them. The
 * type drops each sample's own raw type, so that different records fit in one object. Both stretch
 * samples replace `earliest` by 9: the default, 11, would lie inside the stored stretch from 10 to
 * 20, whereas 9 reaches beyond it. `latest` needs no such entry, since 21 is already outside.
 */
const samples: Record<string, Pick<ReturnType<typeof sample>, 'kept' | 'store' | 'storeChanged'>> = {
  Category: sample(
    {
      id: 'a',
      team_id: 't1',
      type: 'custom' as const,
      display_name: 'A',
      sorting: 'alpha' as const,
      sort_order: 10,
      muted: false,
      channel_ids: [],
    },
    (category) => operator.handleCategories({ categories: [category], ...now }),
    { kept: ['collapsed'] },
  ),
  CategoryChannel: sample({ id: 't1_c1', category_id: 'a', channel_id: 'c1', sort_order: 1 }, (place) =>
    operator.handleCategoryChannels({ categoryChannels: [place], ...now }),
  ),
  Channel: sample(
    apiChannel('c1', { shared: false, group_constrained: false }),
    (channel) => operator.handleChannel({ channels: [channel], ...now }),
    { dated: 'update_at' },
  ),
  ChannelBookmark: sample(
    {
      id: 'b1',
      create_at: 1,
      update_at: 1,
      delete_at: 0,
      channel_id: 'c1',
      owner_id: 'u1',
      file_id: 'f1',
      display_name: 'Plan',
      sort_order: 1,
      link_url: '',
      image_url: '',
      emoji: '',
      type: 'link' as const,
      original_id: '',
      parent_id: '',
    },
    (bookmark) => operator.handleChannelBookmark({ bookmarks: [bookmark], prepareRecordsOnly: false }),
    { dated: 'update_at', kept: ['delete_at'] },
  ),
  ChannelInfo: sample(
    { id: 'c1', guest_count: 1, member_count: 1, pinned_post_count: 1, files_count: 1, header: 'a', purpose: 'a' },
    (info) => operator.handleChannelInfo({ channelInfos: [info], ...now }),
  ),
  ChannelMembership: sample({ channel_id: 'c1', user_id: 'u1', scheme_admin: false }, (member) =>
    operator.handleChannelMembership({ channelMemberships: [member], ...now }),
  ),
  Config: sample({ id: 'SiteName', value: 'Ours' }, (config) => operator.handleConfigs({ configs: [config], ...now })),
  CustomEmoji: sample({ id: 'e1', name: 'party' }, (emoji) => operator.handleCustomEmojis({ emojis: [emoji], ...now })),
  Draft: sample({ channel_id: 'c1', root_id: '', message: 'a', files: [], metadata: {}, update_at: 1 }, (draft) =>
    operator.handleDraft({ drafts: [draft], ...now }),
  ),
  File: sample(
    {
      id: 'f1',
      post_id: 'p1',
      name: 'cat.png',
      extension: 'png',
      size: 1,
      mime_type: 'image/png',
      width: 1,
      height: 1,
      mini_preview: 'a',
      localPath: 'a',
    },
    (file) => operator.handleFiles({ files: [file], prepareRecordsOnly: false }),
  ),
  Group: sample(
    { id: 'g1', name: 'cooks', display_name: 'Cooks', source: 'ldap', remote_id: 'r1', member_count: 1 },
    (group) => operator.handleGroups({ groups: [group], ...now }),
    { kept: ['description', ...linkTimes.kept] },
  ),
  GroupChannel: sample(
    { channelId: 'c1', id: 'g1' },
    ({ channelId, id }) => operator.handleGroupChannelsForChannel({ channelId, groups: [{ id }], ...now }),
    linkTimes,
  ),
  GroupMembership: sample(
    { userId: 'u1', id: 'g1' },
    ({ userId, id }) => operator.handleGroupMembershipsForMember({ userId, groups: [{ id }], ...now }),
    linkTimes,
  ),
  GroupTeam: sample(
    { teamId: 't1', id: 'g1' },
    ({ teamId, id }) => operator.handleGroupTeamsForTeam({ teamId, groups: [{ id }], ...now }),
    linkTimes,
  ),
  MyChannel: sample(
    { ...apiMember('c1', { msg_count: 5 }), total_msg_count: 10, last_post_at: 10 },
    ({ total_msg_count, last_post_at, ...member }) => {
      // The flat sample is split here, because the handler takes the totals from the channel and
      // the rest from the membership. Both sides use the member's `channel_id`, so a variant that
      // changes it still gives a matching pair.
      const channels = [{ id: member.channel_id, total_msg_count, last_post_at }];
      return operator.handleMyChannel({ channels, myChannels: [member], isCRTEnabled: false, ...now });
    },
    { others: { total_msg_count: 5 }, kept: ['manually_unread', 'viewed_at', 'last_fetched_at'] },
  ),
  MyChannelSettings: sample({ channel_id: 'c1', notify_props: {} }, (settings) =>
    operator.handleMyChannelSettings({ settings: [settings], ...now }),
  ),
  MyTeam: sample({ id: 't1', roles: 'team_user' }, (myTeam) => operator.handleMyTeam({ myTeams: [myTeam], ...now })),
  Post: sample(post, storePost, { dated: 'update_at', kept: ['delete_at'] }),
  PostsInChannel: sample(
    { channel_id: 'c1', earliest: 10, latest: 20 },
    ({ earliest, latest, ...place }) => storeStretch(earliest, latest, place),
    { others: { earliest: 9 } },
  ),
  PostsInThread: sample(
    { root_id: 'p1', earliest: 10, latest: 20 },
    ({ earliest, latest, ...place }) => storeStretch(earliest, latest, place),
    { others: { earliest: 9 } },
  ),
  Preference: sample(
    { category: 'display_settings', name: 'clock', user_id: 'u1', value: 'on' },
    (preference) => operator.handlePreferences({ preferences: [preference], ...now }),
    { others: { category: 'notifications' } },
  ),
  Reaction: sample(
    { post_id: 'p1', user_id: 'u1', emoji_name: 'smile', create_at: 1 },
    (reaction) =>
      operator.handleReactions({
        postsReactions: [{ post_id: reaction.post_id, reactions: [reaction] }],
        prepareRecordsOnly: false,
      }),
    { kept: ['create_at'] },
  ),
  Role: sample({ id: 'r1', name: 'cook', permissions: [] }, (role) => operator.handleRole({ roles: [role], ...now })),
  System: sample({ id: 'recentReactions', value: [] }, (system) =>
    operator.handleSystem({ systems: [system], ...now }),
  ),
  Team: sample(
    apiTeam('t1', { group_constrained: false, last_team_icon_update: 1 }),
    (team) => operator.handleTeam({ teams: [team], ...now }),
    { dated: 'update_at' },
  ),
  TeamChannelHistory: sample({ id: 't1', channel_ids: [] }, (history) =>
    operator.handleTeamChannelHistory({ teamChannelHistories: [history], ...now }),
  ),
  TeamMembership: sample({ team_id: 't1', user_id: 'u1', scheme_admin: false }, (member) =>
    operator.handleTeamMemberships({ teamMemberships: [member], ...now }),
  ),
  TeamSearchHistory: sample({ team_id: 't1', term: 'cake', display_term: 'cake', created_at: 1 }, (search) =>
    operator.handleTeamSearchHistory({ teamSearchHistories: [search], ...now }),
  ),
  TeamThreadsSync: sample({ id: 't1', earliest: 1, latest: 1 }, async (sync) =>
    operator.batchRecords(await operator.handleTeamThreadsSync({ data: [sync], prepareRecordsOnly: true }), 'test'),
  ),
  Thread: sample(
    {
      id: 'p1',
      reply_count: 1,
      last_reply_at: 1,
      last_viewed_at: 1,
      is_following: false,
      unread_replies: 1,
      unread_mentions: 1,
      lastFetchedAt: 1,
    },
    (thread) => operator.handleThreads({ threads: [thread], prepareRecordsOnly: false }),
    { kept: ['viewed_at'] },
  ),
  ThreadsInTeam: sample({ thread_id: 'p1', team_id: 't1' }, ({ thread_id, team_id }) =>
    operator.handleThreadInTeam({ threadsMap: { [team_id]: [{ id: thread_id }] }, prepareRecordsOnly: false }),
  ),
  ThreadParticipant: sample({ thread_id: 'p1', id: 'u1' }, (participant) =>
    operator.handleThreadParticipants({
      threadsParticipants: [{ thread_id: participant.thread_id, participants: [participant] }],
      prepareRecordsOnly: false,
    }),
  ),
  User: sample(
    apiUser('u1', {
      last_picture_update: 1,
      notify_props: {},
      props: {},
      timezone: { useAutomaticTimezone: 'true', automaticTimezone: '', manualTimezone: '' },
      is_bot: false,
      remote_id: 'r1',
      status: 'away',
      terms_of_service_id: 'a',
      terms_of_service_create_at: 1,
    }),
    (user) => operator.handleUsers({ users: [user], ...now }),
    { others: { roles: 'system_guest' }, dated: 'update_at' },
  ),
};

/**
 * The table name is quoted because `Group` is also an SQL keyword.
 */
const empty = (table: string) =>
  database.write(() => database.execute([{ sql: `delete from "${table}"` }], [table]), 'empty');

// Makes one test per table of the schema, so a new table is covered without a change here, but
// fails until it has a sample.
test.each(serverSchema.tables)(
  '$name stores a change of each column, and nothing unchanged',
  async ({ name, columns }) => {
    const record = samples[name];
    if (!record) throw new Error(`A sample of ${name} is missing`);
    const { store, storeChanged, kept } = record;
    // Reads raw rows rather than models, so that the keys are column names and can be compared
    // with those of the schema.
    const read = () => database.select(`select * from "${name}"`);
    // A set, because one column may change in several rounds, as the `dated` one does in each.
    const changed = new Set<string>();
    for (const storeOther of storeChanged) {
      await store();
      const before = await read();
      await storeOther();
      const after = await read();
      // Gives the next round a fresh start. Otherwise a row added by this variant would be part of
      // the next `before`, and its values would count as known.
      await empty(name);
      for (const column of Object.keys(columns)) {
        // Compares with the values of all earlier rows, not row by row, since a changed key may
        // add a second row. If 'c1other' appears beside 'c1', the key column counts as changed,
        // but columns in which both rows agree don't.
        const known = before.map((row) => row[column]);
        if (after.some((row) => !known.includes(row[column]))) changed.add(column);
      }
    }
    // Fails in both directions. A column that no variant changed and that isn't in `kept` is
    // missing from the left side, and a `kept` column that did change appears there twice.
    expect([...changed, ...kept].sort()).toEqual(Object.keys(columns).sort());

    // The last round has emptied the table, so the record is stored anew. Subscribing comes after
    // that, so that the listener is there just for the second, identical store.
    await store();
    const written = vi.fn();
    const listening = database.changes.subscribe(written);
    await store();
    listening.unsubscribe();
    expect(written).not.toHaveBeenCalled();
  },
);

/** What a deleted post keeps. Any other column may tell what somebody has written. */
const KEPT_WHEN_DELETED = [
  ...['id', 'channel_id', 'create_at', 'edit_at', 'is_pinned', 'original_id', 'pending_post_id'],
  ...['previous_post_id', 'root_id', 'type', 'update_at', 'user_id'],
];

test('a post is sent again with each column but its place in the list, and a deleted one is emptied', async () => {
  await empty('Post');
  const changed = Object.entries(post).map(([field, value]) => [field, another(value)]);
  // Every field gets a new value, so that columns which are empty in the plain post hold something
  // that deletion can be seen to clear. `delete_at` goes back to 0, as it would otherwise become 1
  // and the post would arrive already deleted.
  await storePost({ ...post, ...Object.fromEntries(changed), delete_at: 0 });
  const [stored] = await database.get<PostModel>('Post').query().fetch();
  if (!stored) throw new Error('The post isn’t stored');
  const read = async () => (await database.select('select * from Post'))[0] ?? {};
  const before = await read();
  // Converted while the row still has its content, because the deletion below clears it.
  const sentAgain = await stored.toApi();

  await operator.batchRecords([prepareAsDeleted(stored)], 'test');
  const deleted = await read();
  // A column counts as kept when its raw value is the same before and after. `delete_at` is not in
  // the expected list, so the deletion has to change it.
  const kept = Object.keys(before).filter((column) => deleted[column] === before[column]);
  expect(kept.sort()).toEqual(KEPT_WHEN_DELETED.sort());

  await empty('Post');
  await storePost(sentAgain);
  // The row made from the converted post must equal the first one in each column except
  // `previous_post_id`, which held 'other' and comes back empty.
  expect(await read()).toEqual({ ...before, previous_post_id: '' });
});
