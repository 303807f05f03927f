/*
 * Tests sidebar categories, conversations and team membership by sending requests to a test server
 * as signed-in people. Before each test ann and bob sign in and bob gets the boats channel, whose
 * team the paths use. State is checked by asking the server again, and events by looking at what a
 * connected client has heard.
 */
import type { PlainClient } from '@server/testing/plain_client';
import { TestServer } from '@server/testing/test_server';
import { beforeEach, expect, test } from 'vitest';
import { ServerErrors } from '@/constants/server_errors';
import type { ApiCategories, ApiCategory } from '@/types/category';
import type { ApiChannel } from '@/types/channel';
import type { ApiTeam } from '@/types/team';

const server = new TestServer();
let ann: PlainClient;
let bob: PlainClient;
let boats: ApiChannel;

beforeEach(async () => {
  ann = await server.signIn('ann');
  bob = await server.signIn('bob');
  boats = await bob.channel('boats');
});

/**
 * Asks the server each time, so a test compares stored state and not the answer to its own change.
 */
const categories = async () => {
  const path = `/users/me/teams/${boats.team_id}/channels/categories`;
  return (await bob.ask<ApiCategories>('GET', path)).categories;
};

test('a favourite is in one category only, and goes back without moving the categories', async () => {
  const before = await categories();
  const [favorites, channels] = before;
  if (!favorites || !channels) throw new Error('Categories are missing');
  // Sends both categories in one request: the source without boats and the target with boats in
  // front. Each sort_order is sent as a tenth of what was read, yet the last check wants the old
  // values back: an order read as 10 goes out as 1 and must be read as 10 again.
  const move = (into: ApiCategory, from: ApiCategory) =>
    bob.ask('PUT', `/users/me/teams/${boats.team_id}/channels/categories`, [
      { ...from, sort_order: from.sort_order / 10, channel_ids: from.channel_ids.filter((id) => id !== boats.id) },
      { ...into, sort_order: into.sort_order / 10, channel_ids: [boats.id, ...into.channel_ids] },
    ]);
  await move(favorites, channels);
  const [full, rest] = await categories();
  expect([full?.channel_ids, rest?.channel_ids.includes(boats.id)]).toEqual([[boats.id], false]);
  if (full && rest) await move(rest, full);
  const after = await categories();
  expect(after.map(({ id, sort_order }) => [id, sort_order])).toEqual(before.map((one) => [one.id, one.sort_order]));
  expect(after[1]?.channel_ids[0]).toBe(boats.id);
});

test('a deleted category leaves its channels to the standard one', async () => {
  await categories();
  const path = `/users/me/teams/${boats.team_id}/channels/categories`;
  const wood = await bob.ask<ApiCategory>('POST', path, { display_name: 'Wood', channel_ids: [boats.id] });
  expect((await categories()).map(({ display_name }) => display_name)).toEqual([
    'Favorites',
    'Wood',
    'Channels',
    'Direct Messages',
  ]);
  await bob.ask('DELETE', `${path}/${wood.id}`);
  // With Wood gone, index 1 is the standard Channels category again, and boats is expected at its
  // front.
  expect((await categories())[1]?.channel_ids[0]).toBe(boats.id);
});

test('a conversation is made once, and a group can become a private channel of a common team', async () => {
  const [eve, kim] = await Promise.all([server.signIn('eve'), server.signIn('kim')]);
  const direct = await bob.ask<ApiChannel>('POST', '/channels/direct', [eve.id, bob.id]);
  // The same pair asked for by the other person must give the same channel id.
  expect(await eve.ask('POST', '/channels/direct', [eve.id, bob.id])).toMatchObject({ id: direct.id });

  // Kim connects before the group is made so that the event can reach her; the poll then waits for
  // it to arrive.
  await kim.connect();
  const group = await bob.ask<ApiChannel>('POST', '/channels/group', [bob.id, eve.id, kim.id]);
  await expect.poll(() => kim.heard).toEqual(['group_added']);
  const teams = await bob.ask<ApiTeam[]>('GET', `/channels/${group.id}/common_teams`);
  expect(teams.map(({ name }) => name)).toEqual(['harbour']);

  // Uses fetch and reads the body itself, because the first call is meant to be refused. That
  // refusal must leave the group unchanged, or the second call could not convert it under its old
  // id.
  const convert = (name: string) =>
    bob.fetch('POST', `/channels/${group.id}/convert_to_channel?team-id=${boats.team_id}`, {
      body: {
        name,
        display_name: 'Us',
      },
    });
  expect(await (await convert('boats')).json()).toMatchObject({ id: ServerErrors.DUPLICATE_CHANNEL_NAME });
  expect(await (await convert('us')).json()).toMatchObject({ id: group.id, type: 'P', team_id: boats.team_id });
});

test('who is removed from a team hears of that alone, and may come back', async () => {
  await bob.connect();
  const path = `/teams/${boats.team_id}/members`;
  await ann.ask('DELETE', `${path}/${bob.id}`);
  // The list must hold leave_team alone, so an extra event for each lost channel would fail the
  // test.
  await expect.poll(() => bob.heard).toEqual(['leave_team']);
  expect((await bob.ask<ApiChannel[]>('GET', '/users/me/channels')).map(({ type }) => type)).toEqual(['D', 'G']);

  await bob.ask('POST', path, { user_id: bob.id, team_id: boats.team_id });
  const names = (await bob.ask<ApiChannel[]>('GET', '/users/me/channels')).map(({ name }) => name);
  // The pattern keeps names made of lowercase letters and hyphens, which drops direct channels,
  // whose names contain underscores. The exact list also shows that boats does not come back with
  // the team membership.
  expect(names.filter((name) => /^[a-z-]+$/.test(name))).toEqual(['town-square', 'off-topic']);
});
