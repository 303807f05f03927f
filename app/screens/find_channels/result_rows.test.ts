/*
 * Checks which rows a term gives and in what order, by running `observeFound` and `resultRows`
 * together on a test database. Before each test a database is opened in which the user `me`
 * belongs to the team `t1`. The tests then store channels and people, and `rowsFor` returns the
 * keys of the rows as one string to compare. Channels given as `fromServer` are not stored. The
 * last test uses `observeFound` alone, to see how terms wait for each other.
 */
import { BehaviorSubject, firstValueFrom, of } from 'rxjs';
import { beforeEach, expect, test } from 'vitest';
import { setCurrentUserId } from '@/database/operator/system_values';
import { openTestOperator } from '@/database/testing/test_database';
import { apiChannel, apiMember, apiTeam, apiUser } from '@/database/testing/test_records';
import type { ApiChannel } from '@/types/channel';
import { FOREIGN_WORDS } from '@/utils/text/testing/foreign_words';
import { observeFound } from './found';
import { keyOf, resultRows } from './result_rows';

/**
 * Makes the handlers write their records at once, so that the searches that follow find them.
 */
const common = { prepareRecordsOnly: false };
let server: Awaited<ReturnType<typeof openTestOperator>>;

beforeEach(async () => {
  server = await openTestOperator();
  await setCurrentUserId(server.operator, 'me');
  await server.operator.handleTeam({ teams: [apiTeam('t1')], ...common });
  await server.operator.handleMyTeam({ myTeams: [{ id: 't1', roles: '' }], ...common });
});

/** Stores channels of which the user is a member. */
async function store(channels: ApiChannel[]) {
  // Channels earlier in the array count as viewed later: the first gets 100, the second 99. Within
  // a group that is ordered by last view, the expected order is therefore that of the array.
  const myChannels = channels.map(({ id }, index) => apiMember(id, { id, last_viewed_at: 100 - index }));
  await server.operator.handleChannel({ channels, ...common });
  await server.operator.handleMyChannel({ channels, myChannels, isCRTEnabled: false, ...common });
}

const named = (id: string, display_name: string, values: Partial<ApiChannel> = {}) =>
  apiChannel(id, { display_name, ...values });

/**
 * `firstValueFrom` takes one result and then ends the search, so the store must be filled
 * beforehand. After further writes this has to be called again.
 */
async function rowsFor(term: string, fromServer: ApiChannel[] = [], { showsArchived = true } = {}) {
  const found = await firstValueFrom(observeFound(server.database, of(term)));
  const view = {
    term,
    threads: 'Threads',
    teamIds: new Set(['t1']),
    currentTeamId: 't1',
    showsArchived,
    locale: 'en',
    teammateNameDisplay: 'username',
  };
  return resultRows(found, fromServer, view).map(keyOf).join(' ');
}

// For `th`, the threads row and `The yard` begin with the term, and `On the pier` contains it.
// Then come `theo`, the archived `North`, and the offered channels that begin with it, oldest post
// first. `tim` precedes `Youth` by name, and the archived `Bath` is last. `The` drops the threads
// row, since `Threads` doesn't begin with it.
test.each([
  ['th', 'thread mine other theo archived offered1 offered2 tim offered gone'],
  ['The', 'mine other theo offered2'],
  ['@th', 'theo tim'],
  ['threads!', ''],
])('for %j the best matches come first, and each once', async (term, rows) => {
  await store([
    named('other', 'On the pier'),
    named('mine', 'The yard'),
    named('left', 'The team that I left', { team_id: 't2' }),
    named('archived', 'North', { delete_at: 1 }),
  ]);
  const users = [apiUser('tim', { nickname: 'Smith' }), apiUser('theo'), apiUser('ann')];
  await server.operator.handleUsers({ users, ...common });
  // `mine` is also in the store and must not appear twice. `foreign` belongs to a team that the
  // user isn't in, and `old` doesn't contain the term, like a late answer to an earlier search.
  const fromServer = [
    named('offered', 'Youth'),
    named('offered2', 'The newest', { last_post_at: 2 }),
    named('offered1', 'Thursdays', { last_post_at: 1 }),
    named('mine', 'The yard'),
    named('gone', 'Bath', { delete_at: 1 }),
    named('foreign', 'The others', { team_id: 't2' }),
    named('old', 'For an earlier term'),
  ];
  expect(await rowsFor(term, term.startsWith('@') ? [] : fromServer)).toBe(rows);
});

test.each(Object.values(FOREIGN_WORDS))(
  '$typedChannel finds $channel, joined or not',
  async ({ channel, typedChannel }) => {
    await store([named('joined', channel)]);
    // The last form splits accented letters into a base letter and a combining mark, so é becomes
    // two code points. The stored and the offered channel must both be found by each form.
    for (const term of [typedChannel, typedChannel.toUpperCase(), channel.toLowerCase(), channel.normalize('NFD')]) {
      expect(await rowsFor(term, [named('offered', channel)])).toBe('joined offered');
    }
  },
);

// The two parts of the word are written together, with a space, or with a zero-width non-joiner
// (U+200C). The stored names use these three spellings too, so each term has to match across them.
test.each(['گزارشهای', 'گزارش های', 'گزارش\u200cهای'])(
  '%j finds channels and people, however the parts of the word are joined',
  async (term) => {
    await store([named('joined', 'گزارشهای ماه'), named('parted', 'همه گزارش\u200cهای ما')]);
    await server.operator.handleUsers({ users: [apiUser('eve', { nickname: 'گزارش هایی' })], ...common });
    expect(await rowsFor(term)).toBe('joined parted eve');
  },
);

test('of channels with the same name, that of the current team comes first', async () => {
  // Without this membership, the channels of `t2` would be dropped as those of a team that the
  // user has left.
  await server.operator.handleTeam({ teams: [apiTeam('t2')], ...common });
  await server.operator.handleMyTeam({ myTeams: [{ id: 't2', roles: '' }], ...common });
  await store([
    named('hall', 'Town Hall'),
    named('theirs', 'Town Square', { team_id: 't2' }),
    named('gate', 'Town Gate', { team_id: 't2' }),
    named('ours', 'Town Square'),
  ]);
  // By last view the order would be `hall`, `theirs`, `gate`, `ours`. `ours` moves up to just
  // before its namesake `theirs`, and nothing else changes place.
  expect(await rowsFor('town')).toBe('hall ours theirs gate');
});

test('a list that is full of channels ends at 21, and keeps its last rows for people', async () => {
  // 19 names begin with the term and 4 only contain it. As 19 is below the limit of 20, the second
  // group is still added, which makes 23 rows. The list is then full, so `offered` isn't added,
  // and the cut leaves 21.
  await store(Array.from({ length: 23 }, (_, index) => named(`c${index}`, index < 19 ? 'Boat' : 'My boat')));
  expect((await rowsFor('boat', [named('offered', 'Boats')])).split(' ')).toHaveLength(21);
  await server.operator.handleUsers({ users: [apiUser('boatman'), apiUser('gull', { nickname: 'Boat' })], ...common });
  // Five channels and both people are sure of a place, which leaves 21 - 7 = 14 for others. So
  // `c0` to `c18` stay, followed by the two people.
  const rows = (await rowsFor('boat')).split(' ');
  expect(rows).toHaveLength(21);
  expect(rows.slice(18).sort()).toEqual(['boatman', 'c18', 'gull']);
});

test('a channel whose whole name was typed comes first, however many conversations match', async () => {
  const gulls = Array.from({ length: 25 }, (_, index) =>
    named(`c${index}`, `Gull, ${index}`, { team_id: '', type: 'G' }),
  );
  const boats = Array.from({ length: 25 }, (_, index) => named(`b${index}`, `Gull boat ${index}`));
  // `gull` is stored last and so was viewed longest ago: only its whole name can bring it to the
  // top.
  await store([...gulls, ...boats, named('gull', 'Gull')]);
  const memberships = gulls.map(({ id }) => ({ id: `${id}-me`, channel_id: id, user_id: 'me' }));
  await server.operator.handleChannelMembership({ channelMemberships: memberships, ...common });
  const rows = (await rowsFor('gull')).split(' ');
  expect([rows[0], rows.length]).toEqual(['gull', 21]);
  // Five rows are kept for channels of teams: `gull` and four boats. The group messages were
  // viewed later than the boats and take the other 16.
  expect(rows.filter((id) => id.startsWith('b'))).toHaveLength(4);
});

test('of what has the whole typed name, a conversation comes first, and what is archived or to be joined isn’t missed', async () => {
  // Creates a person with whom the user has a direct channel. `Person u3` doesn't contain `gull`,
  // so that channel can only be found by the username `gullen3`.
  const writesTo = async (id: string, username: string) => {
    await server.operator.handleUsers({ users: [apiUser(id, { username })], ...common });
    const channelMemberships = [{ id: `dm-${id}`, channel_id: `dm-${id}`, user_id: id }];
    await server.operator.handleChannelMembership({ channelMemberships, ...common });
    return named(`dm-${id}`, `Person ${id}`, { team_id: '', type: 'D' });
  };
  const people = await Promise.all(Array.from({ length: 25 }, (_, index) => writesTo(`u${index}`, `gullen${index}`)));
  const boats = Array.from({ length: 25 }, (_, index) => named(`b${index}`, `Gull boat ${index}`));
  const archived = named('archived', 'Gull', { delete_at: 1 });
  await store([...people, ...boats, archived, await writesTo('gull', 'gull')]);
  const rows = (await rowsFor('gull', [named('offered', 'Gull')])).split(' ');
  // Kept are five boats and the two other namesakes, `archived` and `offered`, which leaves 14
  // rows for conversations, `dm-gull` being the first. That makes 19 rows, and the namesakes
  // follow at 19 and 20.
  expect([rows[0], ...rows.slice(19)]).toEqual(['dm-gull', 'archived', 'offered']);
});

test('archived channels show only where the server lets people view them', async () => {
  // Both are archived channels from the store. `Gull` is the whole term and `Old gull` contains
  // it, and by name they come in this order too, before anything offered by the server.
  await store([named('named', 'Gull', { delete_at: 1 }), named('joined', 'Old gull', { delete_at: 1 })]);
  const fromServer = [named('offered', 'Gulls', { delete_at: 1 }), named('open', 'Gulls')];
  expect(await rowsFor('gull', fromServer)).toBe('named joined open offered');
  expect(await rowsFor('gull', fromServer, { showsArchived: false })).toBe('open');
});

test('while a search is under way, only the newest term waits for its turn', async () => {
  await store([named('boat', 'Boat'), named('quay', 'Quay'), named('yard', 'Yard')]);
  const terms = new BehaviorSubject('b');
  const seen: string[] = [];
  const subscription = observeFound(server.database, terms).subscribe(({ channelsMatchStart }) =>
    seen.push(channelsMatchStart.map(({ id }) => id).join()),
  );
  // Both terms arrive before the search for `b` has given results. `y` replaces `q` while waiting,
  // so `q` is never searched for.
  terms.next('q');
  terms.next('y');
  await expect.poll(() => seen.at(-1)).toBe('yard');
  // `boat` shows that the first search was allowed to finish, and the missing `quay` that the term
  // in between was skipped.
  expect(seen).toEqual(['boat', 'yard']);
  subscription.unsubscribe();
});
