import { expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost } from '@/types/post';
import { fetchLinkedPosts, PermalinkVisit } from './permalink';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/utils/device');
vi.mock('@/utils/log');

const { server, getAnn, getBob, getBoats, read, fault, requests } = openTestChannels();

/** Posts in a new public channel, in the team where the author has the channel `channelName`. */
async function postBeside(channelName: string, authorName: string) {
  const author = await server.signIn(authorName);
  const { team_id } = await author.channel(channelName);
  const about = { team_id, name: 'oil', display_name: 'Oil', type: 'O' };
  const { id } = await author.ask<ApiChannel>('POST', '/channels', about);
  return { author, teamId: team_id, channelId: id, postId: (await author.post(id, 'Ordered')).id };
}

const teamsOfBob = async () =>
  (await getBob().ask<{ name: string }[]>('GET', '/users/me/teams')).map(({ name }) => name).sort();
/** Waits first, since actions don't wait until a team is left. */
const settledTeams = () => new Promise((resolve) => setTimeout(resolve, 300)).then(teamsOfBob);

test('a post in one of the user’s channels needs no question, and no request once it is stored', async () => {
  const { id, channel_id: channelId } = await getAnn().post(getBoats().id, 'Look');
  const find = () => new PermalinkVisit(server.url).find(id, 'harbour');
  expect(await find()).toEqual({ channelId, rootId: '' });
  const fetch = () => fetchLinkedPosts(server.url, id, { place: { channelId, rootId: '' }, isCRTEnabled: false });
  await fault('GET', '/thread', { status: 500 });
  expect((await fetch()).failure).toBeDefined();
  expect((await fetch()).postIds).toHaveLength(6);
  await fault('GET', '/posts/', { status: 500, times: 9 });
  expect(await find()).toEqual({ channelId, rootId: '' });
  expect(await fetch()).toEqual({ postIds: [id] });
});

test('without a connection a stored post stands alone, and one that isn’t stored may exist', async () => {
  const { id, channel_id: channelId } = await getAnn().post(getBoats().id, 'Look');
  const fetch = () => fetchLinkedPosts(server.url, id, { place: { channelId, rootId: '' }, isCRTEnabled: false });
  await fetch();
  await fault('GET', '.', { drop: true, times: 99 });
  expect(await fetch()).toEqual({ postIds: [id] });
  const visit = new PermalinkVisit(server.url);
  expect([await visit.find('unknown', 'harbour'), visit.failure]).toEqual([undefined, expect.any(Error)]);
});

test('with collapsed threads a reply has up to five neighbours on each side, from its thread', async () => {
  const channelId = getBoats().id;
  const root = await getAnn().post(channelId, 'Who sails?');
  const replies: ApiPost[] = [];
  for (let number = 0; number < 11; number++) {
    replies.push(await getAnn().post(channelId, `Reply ${number}`, { root_id: root.id }));
  }
  const ids = replies.map(({ id }) => id);
  const around = async (id = '') =>
    (await fetchLinkedPosts(server.url, id, { place: { channelId, rootId: root.id }, isCRTEnabled: true })).postIds;
  expect(await around(ids[7])).toEqual(ids.slice(2));
  expect(await around(ids[0])).toEqual([root.id, ...ids.slice(0, 6)]);
  expect(await around('deleted')).toBeUndefined();
});

test.each([
  ['declines', ['harbour']],
  ['fails to join', ['harbour']],
  ['joins', ['harbour', 'lighthouse']],
])('who %s is afterwards in %s', async (answer, teams) => {
  const { teamId, channelId, postId } = await postBeside('lamps', 'kim');
  const visit = new PermalinkVisit(server.url);
  const prompt = { channelName: 'Oil', teamId, joinedTeamName: 'Lighthouse', isPrivate: false };
  expect(await visit.find(postId, 'lighthouse')).toEqual({ channelId, rootId: '', prompt });
  if (answer === 'fails to join') await fault('POST', '/channels/.*/members', { status: 403 });
  if (answer !== 'declines') expect(await visit.join(teamId, channelId)).toBe(answer === 'joins');
  await visit.end();
  await expect.poll(settledTeams).toEqual(teams);
});

test('the team is left at once for a post that is missing, or in another team', async () => {
  expect(await new PermalinkVisit(server.url).find('missing', 'lighthouse')).toBeUndefined();
  await expect.poll(settledTeams).toEqual(['harbour']);
  const { id } = await getAnn().post(getBoats().id, 'Look');
  expect(await new PermalinkVisit(server.url).find(id, 'lighthouse')).toEqual({ channelId: getBoats().id, rootId: '' });
  await expect.poll(settledTeams).toEqual(['harbour']);
});

test.each([
  ['team', '/teams/[^/]+/members$'],
  ['channel', '/channels/[^/]+/members$'],
])('an end while the %s is being joined leaves the team', async (what, path) => {
  const { teamId, channelId, postId } = await postBeside('lamps', 'kim');
  await fault('POST', path, { delay: 300 });
  const visit = new PermalinkVisit(server.url);
  const work = visit.find(postId, 'lighthouse').then(() => what === 'channel' && visit.join(teamId, channelId));
  const isJoining = async () => (await requests()).some((line) => new RegExp(`^POST ${path}`).test(line));
  await expect.poll(isJoining).toBe(true);
  await Promise.all([visit.end(), work]);
  await expect.poll(settledTeams).toEqual(['harbour']);
  expect(await read(`select id from Channel where team_id = '${teamId}'`)).toEqual([]);
});

test.each([
  ['joined', 'POST'],
  ['left', 'DELETE'],
])('a link that is closed and opened again while its team is being %s asks the same question', async (_, method) => {
  const { postId } = await postBeside('lamps', 'kim');
  await fault(method, '/teams/[^/]+/members', { delay: 300 });
  const first = new PermalinkVisit(server.url);
  void first.find(postId, 'lighthouse').then(() => first.end());
  const isAsking = async () => (await requests()).some((line) => new RegExp(`^${method} /teams/.+/members`).test(line));
  await expect.poll(isAsking).toBe(true);
  void first.end();
  const second = new PermalinkVisit(server.url);
  expect((await second.find(postId, 'lighthouse'))?.prompt).toMatchObject({ joinedTeamName: 'Lighthouse' });
  await expect.poll(settledTeams).toEqual(['harbour', 'lighthouse']);
});

test.each([
  ['says so', 0, ['coast-guard', 'harbour']],
  ['doesn’t answer the question', 1, ['harbour']],
])('who joined elsewhere stays in the team when the server %s', async (_, failures, stored) => {
  const { author, teamId, postId } = await postBeside('customs', 'tess');
  await author.ask('POST', `/teams/${teamId}/members`, { team_id: teamId, user_id: getBob().id });
  if (failures) await fault('GET', `/teams/${teamId}/members/`, { status: 500, times: 9 });
  const visit = new PermalinkVisit(server.url);
  expect((await visit.find(postId, 'coast-guard'))?.prompt).toEqual({ channelName: 'Oil', teamId, isPrivate: false });
  await visit.end();
  await expect.poll(settledTeams).toEqual(['coast-guard', 'harbour']);
  expect(await read('select t.name from MyTeam m join Team t using (id) order by 1')).toEqual(stored);
});

test('who was added to a private channel while the app was closed is asked nothing', async () => {
  const about = { team_id: getBoats().team_id, name: 'pilots', display_name: 'Pilots', type: 'P' };
  const { id: channelId } = await getAnn().ask<ApiChannel>('POST', '/channels', about);
  const { id } = await getAnn().post(channelId, 'Look');
  await getAnn().ask('POST', `/channels/${channelId}/members`, { user_id: getBob().id });
  await fault('GET', '/members/me$', { drop: true, times: 9 });
  const visit = new PermalinkVisit(server.url);
  expect([await visit.find(id, 'harbour'), visit.failure]).toEqual([undefined, expect.any(Error)]);
  await server.control('calm');
  expect(await visit.find(id, 'harbour')).toEqual({ channelId, rootId: '' });
  expect(await read(`select id from MyChannel where id = '${channelId}'`)).toEqual([channelId]);
});

test('a direct message opens after a "yes", though nobody can be added to it', async () => {
  const { id: channelId } = await getAnn().channel([getAnn().id, getBob().id].sort().join('__'));
  const visit = new PermalinkVisit(server.url);
  const found = await visit.find((await getAnn().post(channelId, 'Psst')).id, 'lighthouse');
  expect(found?.prompt).toMatchObject({ teamId: getBoats().team_id, joinedTeamName: 'Lighthouse' });
  expect(await visit.join(getBoats().team_id, channelId)).toBe(true);
});
