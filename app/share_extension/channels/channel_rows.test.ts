/*
 * Runs the observed channel lists against a test database, with the user "me" in the team "t1".
 * Each test stores channels through the operator and then compares the first value that the list
 * gives. The steps within a test build on the records stored before them.
 */
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, test } from 'vitest';
import { setCurrentUserId } from '@/database/operator/system_values';
import { openTestOperator } from '@/database/testing/test_database';
import { apiChannel, apiMember, apiTeam } from '@/database/testing/test_records';
import type { ApiChannel } from '@/types/channel';
import { observeFoundRows, observeRecentRows } from './channel_rows';

/**
 * Has the operator write the records at once instead of only preparing them.
 */
const common = { prepareRecordsOnly: false };
let server: Awaited<ReturnType<typeof openTestOperator>>;

beforeEach(async () => {
  server = await openTestOperator();
  await setCurrentUserId(server.operator, 'me');
  await joinTeam('t1');
});

/**
 * Stores the team and the user's membership, since the lists are limited to joined teams.
 */
async function joinTeam(id: string) {
  await server.operator.handleTeam({ teams: [apiTeam(id, { display_name: `Team ${id}` })], ...common });
  await server.operator.handleMyTeam({ myTeams: [{ id, roles: '' }], ...common });
}

/** Stores the channels as if the first had been viewed last, the second before it, and so on. */
async function store(channels: ApiChannel[]) {
  const myChannels = channels.map(({ id }, index) => apiMember(id, { id, last_viewed_at: 100 - index }));
  await server.operator.handleChannel({ channels, ...common });
  await server.operator.handleMyChannel({ channels, myChannels, isCRTEnabled: false, ...common });
}

/**
 * The name serves as the id too, so the expected ids read like names.
 */
const named = (name: string, values?: Partial<ApiChannel>) => apiChannel(name, { display_name: name, ...values });

/**
 * Takes one value and unsubscribes, so each call reads the store afresh.
 */
const find = async (term: string) =>
  (await firstValueFrom(observeFoundRows(server.database, term, 'en'))).map(({ id }) => id);

test('what begins with the term comes first and what is archived last, while there is room', async () => {
  const archived = { delete_at: 1 };
  // "Boat 10" is stored before "Boat 9", so the expected order proves that numbers are sorted by
  // value.
  await store([named('My boat'), named('Boat 10', archived), named('Boat 9', archived), named('Boats'), named('Quay')]);
  expect(await find('boat')).toEqual(['Boats', 'My boat', 'Boat 9', 'Boat 10']);
  expect(await find('ferry')).toEqual([]);

  // "Boats" and 18 boathouses make 19 that begin with the term. "My boat" is the 20th, and the
  // archived ones no longer get in.
  await store(Array.from({ length: 18 }, (_, index) => named(`Boathouse ${index}`)));
  expect((await find('boat')).slice(19)).toEqual(['My boat']);
  // Now 19 + 3 = 22 channels match, and the list is cut to 21.
  await store([named('Your boat'), named('Her boat')]);
  expect(await find('boat')).toHaveLength(21);
});

test('recent rows know the chat with oneself, and name teams only for someone who is in two', async () => {
  // Both halves of "me__me" are the user's own id, which marks the chat with oneself.
  await store([named('Quay'), named('Me', { type: 'D', team_id: '', name: 'me__me' }), named('Old', { delete_at: 1 })]);
  const recent = async () =>
    (await firstValueFrom(observeRecentRows(server.database))).map(({ id, isOwn, teamName }) => [id, isOwn, teamName]);
  expect(await recent()).toEqual([
    ['Quay', false, undefined],
    ['Me', true, undefined],
  ]);
  // A second team makes the names worth showing.
  await joinTeam('t2');
  expect((await recent())[0]).toEqual(['Quay', false, 'Team t1']);
});
