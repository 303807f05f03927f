import { beforeEach, expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import * as handlers from '@/actions/websocket/bookmark';
import { getChannelBookmarkById } from '@/database/queries/bookmark';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import type { ApiChannelBookmark } from '@/types/bookmark';
import * as actions from './bookmark';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBoats, read, requests, hear, fault } = openTestChannels();

const names = () => read('select display_name from ChannelBookmark order by sort_order');
const fetchAll = () => actions.fetchChannelBookmarks(server.url, getBoats().id);
const allow = (value: string) =>
  getStore().operator.handleConfigs({
    configs: [{ id: 'FeatureFlagChannelBookmarks', value }],
    prepareRecordsOnly: false,
  });
beforeEach(async () => {
  await allow('true');
});

test('bookmarks are fetched where the server has them', async () => {
  await allow('false');
  expect(await fetchAll()).toEqual({ bookmarks: [] });
  expect(await requests()).toEqual([]);
  await allow('true');
  await fetchAll();
  expect(await names()).toEqual(['Tides', 'Slipway plan']);

  const none = JSON.parse('null'); // as some servers write an empty list
  const client = NetworkManagerSingleton.getClient(server.url);
  vi.spyOn(client, 'getChannelBookmarksForChannel').mockResolvedValueOnce(none);
  await fetchAll();
  expect(await names()).toEqual([]);
});

test('the event of a new bookmark doesn’t hide older changes that this device has missed', async () => {
  const path = `/channels/${getBoats().id}/bookmarks`;
  const add = async (display_name: string) => {
    const link = { display_name, link_url: 'https://example.com/map' };
    const bookmark = await getAnn().ask<ApiChannelBookmark>('POST', path, link);
    await hear('channel_bookmark_created');
    return bookmark;
  };
  const { id } = await add('Map');
  await fetchAll();
  expect(await names()).toEqual(['Tides', 'Slipway plan', 'Map']);
  await getAnn().ask('DELETE', `${path}/${id}`);
  await add('Chart');
  await fetchAll();
  expect(await names()).toEqual(['Tides', 'Slipway plan', 'Chart']);
});

test('a slow answer doesn’t bring back a bookmark that was deleted meanwhile', async () => {
  const { bookmarks = [] } = await fetchAll();
  const client = NetworkManagerSingleton.getClient(server.url);
  vi.spyOn(client, 'getChannelBookmarksForChannel').mockImplementationOnce(async (channelId) => {
    await actions.deleteChannelBookmark(server.url, channelId, { bookmarkId: bookmarks[0]?.id ?? '' });
    return bookmarks;
  });
  await fetchAll();
  expect(await names()).toEqual(['Slipway plan']);
});

test('a bookmark is made, changed and deleted', async () => {
  const { id: channelId } = getBoats();
  const link = { display_name: 'Map', link_url: 'https://example.com/map' };
  const { bookmark } = await actions.createChannelBookmark(server.url, channelId, link);
  expect(await names()).toEqual(['Tides', 'Slipway plan', 'Map']);
  const stored = await getChannelBookmarkById(getStore().database, bookmark?.id ?? '');
  if (stored) await actions.editChannelBookmark(server.url, { ...stored.toApi(), display_name: 'Chart' });
  expect(await names()).toEqual(['Tides', 'Slipway plan', 'Chart']);
  const remove = () => actions.deleteChannelBookmark(server.url, channelId, { bookmarkId: bookmark?.id ?? '' });
  await fault('DELETE', 'bookmarks', { status: 403 });
  expect((await remove()).error).toBeInstanceOf(Error);
  expect((await remove()).bookmarks?.id).toBe(bookmark?.id);
  expect(await names()).toEqual(['Tides', 'Slipway plan']);
});

test.each<[does: string, method: string, change: object | undefined, event: string, names: string[]]>([
  ['renames', 'PATCH', { display_name: 'Theirs' }, 'channel_bookmark_updated', ['Theirs', 'Slipway plan']],
  ['deletes', 'DELETE', undefined, 'channel_bookmark_deleted', ['Slipway plan']],
])('what somebody else %s before a slow answer comes stays so', async (_, method, change, event, expected) => {
  const { bookmarks: [tides] = [] } = await fetchAll();
  if (!tides) throw new Error('There is no bookmark');
  const client = NetworkManagerSingleton.getClient(server.url);
  const update = client.updateChannelBookmark;
  vi.spyOn(client, 'updateChannelBookmark').mockImplementationOnce(async (...values) => {
    const answer = await update(...values);
    await getAnn().ask(method, `/channels/${tides.channel_id}/bookmarks/${tides.id}`, change);
    await hear(event);
    return answer;
  });
  await actions.editChannelBookmark(server.url, { ...tides, display_name: 'Mine' });
  expect(await names()).toEqual(expected);
});

test('what others do with bookmarks follows', async () => {
  const path = `/channels/${getBoats().id}/bookmarks`;
  const link = { display_name: 'Map', link_url: 'https://example.com/map' };
  await fetchAll();
  const { id } = await getAnn().ask<ApiChannelBookmark>('POST', path, link);
  await hear('channel_bookmark_created');
  await getAnn().ask('PATCH', `${path}/${id}`, { display_name: 'Chart' });
  await hear('channel_bookmark_updated');
  await getAnn().ask('POST', `${path}/${id}/sort_order`, 0);
  await hear('channel_bookmark_sorted');
  expect(await names()).toEqual(['Chart', 'Tides', 'Slipway plan']);
  await getAnn().ask('DELETE', `${path}/${id}`);
  await hear('channel_bookmark_deleted');
  expect(await names()).toEqual(['Tides', 'Slipway plan']);
});

test('one that can’t be read, or of a channel that the user isn’t in, is left out', async () => {
  const message = (bookmark: object | string) => ({ event: '', seq: 0, broadcast: {}, data: { bookmark } });
  const of = (channel_id: string) => message(JSON.stringify({ id: 'b', channel_id }));
  expect((await handlers.handleBookmarkAddedOrDeleted(server.url, message('{'))).error).toBeInstanceOf(Error);
  expect(await handlers.handleBookmarkAddedOrDeleted(server.url, of('elsewhere'))).toEqual({});
  expect(await names()).toEqual([]);
});
