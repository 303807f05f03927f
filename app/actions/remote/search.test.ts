/*
 * Runs the searches for posts, files and recent mentions against a test server. The tests check
 * both ends: spies on the REST client show which parameters were sent, and queries show what was
 * stored. Some answers are made up, to show how a search copes with nulls and wrong types.
 */
import { expect, test, vi } from 'vitest';
import { getPosts } from '@/actions/local/post';
import { openTestChannels } from '@/actions/testing/test_channels';
import { getChannelById } from '@/database/queries/channel';
import { getCurrentTeamId } from '@/database/queries/system';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { fetchRecentMentions, searchFiles, searchPosts } from './search';
import { updateMe } from './user';

// The factories import their modules themselves because Vitest runs these calls before the file's
// own imports.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getAnn, getStore, read } = openTestChannels();
/**
 * Spies are set on this client, so it has to be the same one that the actions use for this server.
 */
const client = () => NetworkManagerSingleton.getClient(server.url);

test('found messages are stored with their authors, in no stretch of their channel', async () => {
  const {
    order = [],
    posts = [],
    matches,
  } = await searchPosts(server.url, '', { terms: 'gasket', is_or_search: false });
  // `order` ranks the hits, and the posts have to come back in that same order.
  expect(posts.map(({ id }) => id)).toEqual(order);
  expect(await read("select count(*) from Post where message like '%gasket%'")).toEqual([String(order.length)]);
  expect(matches).toEqual(Object.fromEntries(order.map((id) => [id, ['gasket']])));
  expect(await read("select username from User where username in ('dan', 'mia') order by 1")).toEqual(['dan', 'mia']);
  // Hits are scattered over a channel, with unknown posts between them. Listing them in
  // `PostsInChannel` would present them as a stretch without gaps.
  expect(await read('select count(*) from PostsInChannel')).toEqual(['0']);
  expect(await searchPosts(server.url, '', { terms: 'unheard-of', is_or_search: false })).toMatchObject({
    order: [],
    posts: [],
  });
});

test('a search names the time zone; the server decides about archived channels', async () => {
  // The automatic zone is switched off, so the manual one counts. Tokyo has no summer time, so its
  // offset is 9 * 3600 = 32400 seconds on any date.
  const timezone = { useAutomaticTimezone: 'false', automaticTimezone: '', manualTimezone: 'Asia/Tokyo' };
  await updateMe(server.url, { timezone });
  const ask = vi.spyOn(client(), 'searchPostsWithParams');
  for (const value of ['true', 'false']) {
    const configs = [{ id: 'ExperimentalViewArchivedChannels', value }];
    await getStore().operator.handleConfigs({ configs, prepareRecordsOnly: false });
    // Archived channels are asked for both times; only the server's setting differs, and the
    // parameter sent has to follow it.
    await searchPosts(server.url, 't', { terms: 'fair', is_or_search: false, include_deleted_channels: true });
  }
  expect(ask.mock.calls.map(([, params]) => [params.include_deleted_channels, params.time_zone_offset])).toEqual([
    [true, 9 * 3600],
    [false, 9 * 3600],
  ]);
});

test('files of a conversation are looked for in the current team, and know the props of stored posts', async () => {
  const ask = vi.spyOn(client(), 'searchFiles');
  const teamId = await getCurrentTeamId(getStore().database);
  // A direct channel belongs to no team, so the search has to replace the given "other" with the
  // current team.
  const [id = ''] = await read("select id from Channel where type = 'D' limit 1");
  const channel = await getChannelById(getStore().database, id);
  const { files = [], channels } = await searchFiles(server.url, 'other', { terms: 'rails', channel });
  expect(ask).toHaveBeenCalledWith(teamId, 'rails', { isOrSearch: false });
  expect(files).toContainEqual(expect.objectContaining({ name: 'rails.png', postProps: {} }));
  // Each channel is listed once, in the order in which the files first name it.
  expect(channels).toEqual([...new Set(files.map(({ channel_id }) => channel_id))]);
});

test('a found file whose fields have wrong types has them empty, and what is no file is left out', async () => {
  // In `a` only the id is usable: a number, null and an object become "" and the text "1" becomes
  // 0. `b` is null and `c` has no id, so both are left out.
  const file_infos = {
    a: { id: 'a', name: 7, extension: null, size: '1', post_id: {} },
    b: null,
    c: { name: 'c.png' },
  };
  await server.control('fault', { method: 'POST', path: '/files/search', body: { file_infos } });
  const { files } = await searchFiles(server.url, '', { terms: 'odd' });
  expect(files).toEqual([expect.objectContaining({ id: 'a', name: '', extension: '', size: 0, post_id: '' })]);
});

test('recent mentions are searched by the words that mean the user alone', async () => {
  const ask = vi.spyOn(client(), 'searchPostsWithParams');
  // The mention keys are split at the comma. `channel` is on as well but must not add a term,
  // since such a mention is meant for everybody.
  const notify_props = { mention_keys: 'winch,slipway', channel: 'true', first_name: 'true' };
  await updateMe(server.url, { notify_props, first_name: 'Anna Maria' });
  const { order } = await fetchRecentMentions(server.url);
  // The first name contains a blank, so it is quoted to be searched as one phrase. Any one of the
  // terms is enough for a hit.
  expect(ask.mock.lastCall).toMatchObject(['', { terms: 'winch slipway "Anna Maria" @bob ', is_or_search: true }]);
  expect(order?.length).toBeGreaterThan(0);
  const listed = () => read("select value from System where id = 'recentMentions'");
  expect(await listed()).toEqual([JSON.stringify(order)]);
  // Answers just the next call, so the page fetched below holds a single id without a post.
  ask.mockResolvedValueOnce({ order: ['older'], posts: {} });
  await fetchRecentMentions(server.url, 1);
  expect(ask.mock.lastCall?.[1].page).toBe(1);
  // A later page is added to the end of the stored list, whereas the first fetch above filled it.
  expect(await listed()).toEqual([JSON.stringify([...(order ?? []), 'older'])]);
});

test('a mention that was deleted unheard goes though the list is kept', async () => {
  const { order = [] } = await fetchRecentMentions(server.url);
  // The app isn't told of this deletion, so it has to learn of it from the next fetch.
  await getAnn().ask('DELETE', `/posts/${order[0]}`);
  await fetchRecentMentions(server.url, 0, { keepsListed: true });
  // `keepsListed` protects the list of ids only; the deleted post itself is gone, so one fewer is
  // found.
  expect(await getPosts(server.url, order)).toHaveLength(order.length - 1);
});

test('an answer that has null for its empty lists found nothing; it didn’t fail', async () => {
  // `JSON.parse` returns `any`, which lets the nulls pass where the types of the mocked methods
  // demand lists.
  const nothing = JSON.parse('{"order":null,"posts":null,"matches":null,"file_infos":null}');
  vi.spyOn(client(), 'searchPostsWithParams').mockResolvedValue(nothing);
  vi.spyOn(client(), 'searchFiles').mockResolvedValue(nothing);
  expect(await searchPosts(server.url, '', { terms: 'a', is_or_search: false })).toMatchObject({
    order: [],
    posts: [],
  });
  // Null `file_infos` give empty lists and no `error` key, which `toEqual` would notice.
  expect(await searchFiles(server.url, '', { terms: 'a' })).toEqual({ files: [], channels: [] });
});
