/*
 * Runs the channel and people searches against a test store and compares the ids they yield, in
 * order. Each test starts with the people in `USERS` and the channels in `CHANNELS`, as seen by
 * the user `me`. The view times in the fixture decide many expected orders, so changing a time or
 * a name shifts results in several tables. `found` reads only a stream's first list, while the
 * live test subscribes and collects them.
 */
import { firstValueFrom, type Observable } from 'rxjs';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import type { Model } from '@/database/objects/model';
import { prepareAllMyChannels } from '@/database/operator/channel_preparation';
import { setCurrentUserId } from '@/database/operator/system_values';
import { ids, newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import { apiChannel, apiMember } from '@/database/testing/test_records';
import type { ApiChannel } from '@/types/channel';
import {
  observeArchiveChannelsByTerm,
  observeChannelsByName,
  observeDirectChannelsByTerm,
  observeJoinedChannelsByTerm,
  observeNotDirectChannelsByTerm,
  queryChannelsForAutocomplete,
  removeChannelsFromArchivedTeams,
  retrieveChannels,
} from './channel_search';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];

/**
 * `me` searches and `gone` has a deletion time, so neither may turn up among people without a
 * conversation, although both usernames begin with "jo". `ann` and `doe` have a direct message in
 * `CHANNELS`; the `new` ones have none.
 */
const USERS: Record<string, Partial<UserModel>> = {
  me: { username: 'jo.own' },
  ann: { username: 'ann', firstName: 'Ann', lastName: 'Lee', email: 'lee@example.com' },
  doe: { username: 'jo.doe', firstName: 'Jo' },
  new1: { username: 'jo_doe', firstName: 'Zoë', lastName: 'Doe' },
  new2: { username: 'joxdoe', nickname: 'Ace' },
  new3: { username: 'abe' },
  gone: { username: 'jo.gone', deleteAt: 5 },
};

/** Channels by id, each with the time of the user's last view and its other members. */
const CHANNELS: Record<string, [channel: Partial<ApiChannel>, last_viewed_at: number, members?: string[]]> = {
  dev: [{ display_name: 'Dev "100%" team' }, 10],
  devops: [{ display_name: 'DevOps', team_id: 't2' }, 20],
  oldDev: [{ display_name: 'Old dev', delete_at: 5 }, 40],
  olderDev: [{ display_name: 'Older dev', delete_at: 5 }, 30],
  withDoe: [{ type: 'D', team_id: '', display_name: 'Boss' }, 50, ['doe']],
  withAnn: [{ type: 'D', team_id: '', display_name: 'ann' }, 60, ['ann']],
  withSelf: [{ type: 'D', team_id: '', display_name: 'own' }, 5, []],
  group: [{ type: 'G', team_id: '', display_name: 'Annual party' }, 90, ['doe', 'ann']],
};

beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
  // The searches read the current user from the store to leave that person out, so the id must be
  // there before they run.
  await setCurrentUserId(operator, 'me');
  await save(
    database,
    ...Object.entries(USERS).map(([id, user]) => newRecord<UserModel>(database, 'User', { id, ...user })),
  );
  const channels = Object.entries(CHANNELS).map(([id, [channel]]) => apiChannel(id, channel));
  const members = Object.entries(CHANNELS).map(([id, [, last_viewed_at]]) => apiMember(id, { last_viewed_at }));
  // Lists members other than `me`, whose own memberships come from `members`. `withSelf` has
  // nobody else and adds no row here.
  const others = Object.entries(CHANNELS).flatMap(([channel_id, [, , users = []]]) =>
    users.map((user_id) => ({ channel_id, user_id })),
  );
  const models = await Promise.all([
    ...(await prepareAllMyChannels(operator, channels, { channelMembers: members, isCRTEnabled: false })),
    operator.handleChannelMembership({ channelMemberships: others, prepareRecordsOnly: true }),
  ]);
  await operator.batchRecords(models.flat(), 'search');
});

/**
 * Takes the first list and unsubscribes. The ids keep the order of the list, so comparisons check
 * the sorting too.
 */
const found = async (stream: Observable<Model[]>) => ids(await firstValueFrom(stream));

describe('finds', () => {
  // `lee` is found both ways: "Lee Ann" begins with it once the last name stands first, and "Ann
  // Lee" has it further on. `ann` puts the group last although it was viewed later, at 90 against
  // 60, because the type sorts before the time. `own` finds `withSelf` by its display name, not by
  // the user's own username.
  test.each([
    ['jo.d', 'withDoe', ''],
    ['jo', 'withDoe', ''],
    ['own', 'withSelf', ''],
    ['ann', 'withAnn group', ''],
    ['@ann', 'withAnn', ''],
    ['lee', 'withAnn', 'withAnn'],
    ['lee an', 'withAnn', ''],
    ['part', '', 'group'],
    ['oe', '', 'withDoe'],
    ['@', 'withAnn withDoe withSelf', ''],
  ])('direct and group messages by %j: at the start %j, elsewhere %j', async (term, start, elsewhere) => {
    expect(await found(observeDirectChannelsByTerm(database, term, { limit: 20, matchStart: true }))).toBe(start);
    expect(await found(observeDirectChannelsByTerm(database, term))).toBe(elsewhere);
  });

  // Signs in a term match other characters: `'100_` finds "100%" in its double quotes, and `%`
  // finds DevOps, which has no such sign. Archived channels come in reverse order, the view at 30
  // before the one at 40.
  test.each([
    ['dev', 'devops dev', '', 'olderDev oldDev'],
    ['ops', '', 'devops', ''],
    [`'100_`, '', 'dev', ''],
    ['%', 'devops dev', '', 'olderDev oldDev'],
    ['@dev', '', '', ''],
  ])(
    "the user's channels by %j: at the start %j, elsewhere %j, archived %j",
    async (term, start, elsewhere, archived) => {
      expect(await found(observeJoinedChannelsByTerm(database, term, { limit: 20, matchStart: true }))).toBe(start);
      expect(await found(observeJoinedChannelsByTerm(database, term))).toBe(elsewhere);
      expect(await found(observeArchiveChannelsByTerm(database, term))).toBe(archived);
    },
  );

  // The limit picks the latest view before the list is turned round, so 40 beats 30.
  test('of many archived channels those that were viewed last', async () =>
    expect(await found(observeArchiveChannelsByTerm(database, 'dev', 1))).toBe('oldDev'));

  // `jo` finds `doe`, whose full name is just Jo for want of a last name. Archived channels such
  // as `olderDev` count too.
  test.each([
    ['older dev', 'olderDev'],
    ['jo', 'withDoe'],
    ['@ann lee', 'withAnn'],
    ['@', ''],
  ])('what has exactly the name %j: %j', async (term, named) =>
    expect(await found(observeChannelsByName(database, term))).toBe(named),
  );

  // A dot also matches a blank or an underscore: `ZOË.d` finds "Zoë Doe", and `jo.d` finds both
  // jo_doe and joxdoe. `ann` finds nobody, since a direct message with that user exists.
  test.each([
    ['jo.d', 'new1 new2', ''],
    ['@zoe', 'new1', ''],
    ['zoe d', 'new1', ''],
    ['ZOË.d', 'new1', ''],
    ['doe, zoe', 'new1', ''],
    ['doe', 'new1', 'new1 new2'],
    ['doe z', 'new1', ''],
    ['doezoe', 'new1', ''], // as East Asian names are written
    ['ann', '', ''],
  ])('people without a conversation by %j: at the start %j, elsewhere %j', async (term, start, elsewhere) => {
    expect(await found(observeNotDirectChannelsByTerm(database, term, { limit: 20, matchStart: true }))).toBe(start);
    expect(await found(observeNotDirectChannelsByTerm(database, term))).toBe(elsewhere);
  });

  test('people who share a channel with the user stay among those without a conversation', async () => {
    // Only a direct message excludes a person, so joining the team channel `dev` must not hide
    // `new1`.
    const channelMemberships = [{ channel_id: 'dev', user_id: 'new1' }];
    await operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: false });
    expect(await found(observeNotDirectChannelsByTerm(database, '@zoe', { limit: 20, matchStart: true }))).toBe('new1');
  });

  // `devops` is missing in both modes because it belongs to t2. `ann` puts `withAnn` first, as its
  // display name is the whole term; `ann.lee` equals no display name, so the capital of "Annual
  // party" sorts it before "ann". The user's own username counts here, so `own` finds all four
  // conversations.
  test.each([
    ['dev', false, 'dev'],
    ['dev', true, 'dev oldDev olderDev'],
    ['ann', false, ''],
    ['ann', true, 'withAnn group'],
    ['ann.lee', true, 'group withAnn'],
    ['lee ann', true, 'group withAnn'],
    ['lee@ex', true, 'group withAnn'],
    ['own', true, 'withSelf group withDoe withAnn'],
  ])('channels to complete %j, for a search: %j', async (term, isSearch, expected) => {
    expect(ids(await queryChannelsForAutocomplete(database, term, { isSearch, teamId: 't1' }).fetch())).toBe(expected);
  });

  // Stored name and term are both folded, so either may hold the special form: STRASSE finds
  // Straßenfest, and straße finds Strassenfest.
  test.each([
    ['Общий чат', 'общ'],
    ['İşler', 'işl'],
    ['会議10', '会議１０'],
    ['ＡＢＣ　１０', 'abc 10'],
    ['Istanbul', 'İst'],
    ['Straßenfest', 'STRASSE'],
    ['Strassenfest', 'straße'],
  ])('%s by %s', async (display_name, term) => {
    const channels = [apiChannel('dev', { display_name, fake: true })];
    await operator.handleChannel({ channels, prepareRecordsOnly: false });
    expect(await found(observeJoinedChannelsByTerm(database, term, { limit: 20, matchStart: true }))).toBe('dev');
    expect(ids(await queryChannelsForAutocomplete(database, term, { isSearch: false, teamId: 't1' }).fetch())).toBe(
      'dev',
    );
  });

  // The 30 names from "A dev 0" on sort before "Dev" and exceed the limit of 25, so `named` would
  // be cut off if a whole-name match didn't come first.
  test('a channel whose whole name was typed is completed, however many others hold it', async () => {
    const others = Array.from({ length: 30 }, (_, at) => apiChannel(`d${at}`, { display_name: `A dev ${at}` }));
    await operator.handleChannel({ channels: others, prepareRecordsOnly: false });
    await operator.handleChannel({
      channels: [apiChannel('named', { display_name: 'Dev' })],
      prepareRecordsOnly: false,
    });
    const [first] = await queryChannelsForAutocomplete(database, 'dev', { isSearch: false, teamId: 't1' }).fetch();
    expect(first?.id).toBe('named');
  });

  test('no more than asked for', async () => {
    expect(await found(observeDirectChannelsByTerm(database, '@', { limit: 2, matchStart: true }))).toBe(
      'withAnn withDoe',
    );
    expect(await found(observeJoinedChannelsByTerm(database, 'dev', { limit: 1, matchStart: true }))).toBe('devops');
    expect(await found(observeNotDirectChannelsByTerm(database, 'jo', { limit: 1, matchStart: true }))).toBe('new1');
  });
});

// `new1` is the only one with a full name and `new2` the only one with a nickname, so each leads
// where that name is shown. The rest follow by username: abe, jo_doe, joxdoe.
test.each([
  ['username', 'new3 new1 new2'],
  ['full_name', 'new1 new3 new2'],
  ['nickname_full_name', 'new2 new1 new3'],
])('people shown by %s: whoever lacks that name comes last', async (value, expected) => {
  const configs = [{ id: 'TeammateNameDisplay', value }];
  await operator.handleConfigs({ configs, prepareRecordsOnly: false });
  expect(await found(observeNotDirectChannelsByTerm(database, '', { limit: 20, matchStart: true }))).toBe(expected);
});

test('a live search follows the store', async () => {
  const seen: string[] = [];
  observeDirectChannelsByTerm(database, 'jo', { limit: 20, matchStart: true }).subscribe((list) =>
    seen.push(ids(list)),
  );
  // The first list must arrive before the user is saved, or `seen` could miss it.
  await settle();
  // Only a user changes, so the search has to watch that table too. `withAnn` now matches and goes
  // first, viewed at 60 against 50.
  await save(database, newRecord<UserModel>(database, 'User', { id: 'ann', username: 'joann' }));
  await settle();
  expect(seen).toEqual(['withDoe', 'withAnn withDoe']);
});

test('channels are read back, on request those viewed last first, without those of teams that were left', async () => {
  const myChannels = ['dev', 'group', 'devops', 'unknown'].map((id) => ({ id }));
  expect(await found(retrieveChannels(database, myChannels, { orderedByLastViewedAt: true }))).toBe('group devops dev');
  // Without the option no order is promised, so the ids are sorted before comparing.
  expect((await found(retrieveChannels(database, myChannels))).split(' ').sort()).toEqual(['dev', 'devops', 'group']);
  expect(await found(retrieveChannels(database, []))).toBe('');
  const channels: ChannelModel[] = await firstValueFrom(
    retrieveChannels(database, myChannels, { orderedByLastViewedAt: true }),
  );
  // `devops` belongs to t2 and goes, while `group` has no team and stays.
  expect(ids(removeChannelsFromArchivedTeams(channels, new Set(['t1'])))).toBe('group dev');
});
