import { Navigation } from '@platform/navigation/navigation';
import { expect, test, vi } from 'vitest';
import {
  addChannelToDefaultCategory,
  handleConvertedGMCategories,
  storeCategories,
  toggleCollapseCategory,
} from '@/actions/local/category';
import { openTestChannels } from '@/actions/testing/test_channels';
import * as handlers from '@/actions/websocket/category';
import type { ApiCategories, ApiCategory } from '@/types/category';
import { toggleFavoriteChannel } from './category';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getBob, getBoats, read, requests, hear, namesIn } = openTestChannels();
const showOverlay = vi.spyOn(Navigation, 'showOverlay').mockResolvedValue();

const path = () => `/users/me/teams/${getBoats().team_id}/channels/categories`;
const fromServer = async () => (await getBob().ask<ApiCategories>('GET', path())).categories;
const order = () => read('select type from Category order by sort_order');

/** What device and server should agree on: the ordered categories, each with its ordered channels. */
const stored = () =>
  read(`select k.id, k.type, k.display_name, (select group_concat(channel_id) from
    (select channel_id from CategoryChannel where category_id = k.id order by sort_order)) from Category k order by sort_order`);
const expected = async () =>
  (await fromServer()).map(({ id, type, display_name, channel_ids }) =>
    [id, type, display_name, channel_ids.length ? channel_ids.join() : null].join(' '),
  );

test('a channel becomes a favourite and leaves again, ten times; the order stays, here and on the server', async () => {
  const before = await order();
  for (let time = 0; time < 10; time++) {
    expect(await toggleFavoriteChannel(server.url, getBoats().id, { showSnackBar: true })).toEqual({ data: true });
    await hear('sidebar_category_updated');
    expect(await namesIn('favorites')).toEqual(time % 2 ? [] : ['boats']);
  }
  expect((await namesIn('channels'))[0]).toBe('boats');
  expect(await order()).toEqual(before);
  expect(await stored()).toEqual(await expected());

  const bars = showOverlay.mock.calls.map(([{ props }]) => props && 'barType' in props && props.barType);
  expect(bars.slice(0, 2)).toEqual(['FAVORITE_CHANNEL', 'UNFAVORITE_CHANNEL']);
});

test('categories made, changed, moved and deleted elsewhere are the same here', async () => {
  const [{ id: boatsId }, direct] = [getBoats(), (await read("select id from Channel where type = 'D'"))[0]];
  const made = await getBob().ask<ApiCategory>('POST', path(), { display_name: 'Sea', channel_ids: [boatsId, direct] });
  await hear('sidebar_category_created');
  expect(await namesIn('custom')).toHaveLength(2);

  await toggleCollapseCategory(server.url, made.id);
  const [category = made, ...others] = (await fromServer()).filter(({ id }) => id === made.id);
  await getBob().ask('PUT', path(), [{ ...category, display_name: 'Water' }, ...others]);
  await hear('sidebar_category_updated');
  expect(await read("select display_name, collapsed from Category where type = 'custom'")).toEqual(['Water 1']);

  await getBob().ask('PUT', `${path()}/order`, (await fromServer()).map(({ id }) => id).reverse());
  await hear('sidebar_category_order_updated');
  expect(await stored()).toEqual(await expected());

  await getBob().fetch('DELETE', `${path()}/${made.id}`);
  await hear('sidebar_category_deleted');
  expect(await stored()).toEqual(await expected());
});

test('what can’t be read is asked for', async () => {
  const broadcast = { team_id: getBoats().team_id };
  const data = { category: '{', updatedCategories: '{' };
  await handlers.handleCategoryCreatedEvent(server.url, { event: '', seq: 0, data, broadcast });
  await handlers.handleCategoryUpdatedEvent(server.url, { event: '', seq: 0, data, broadcast });
  expect(await requests()).toEqual([`GET ${path()}`, `GET ${path()}`]);
});

test.each(['"channel_ids":null', '"channel_ids":{}', '"other":0'])('an empty category may have %s', async (list) => {
  const categories = await fromServer();
  const turned = categories.map((category) => ({ ...category, channel_ids: category.channel_ids.toReversed() }));
  await storeCategories(server.url, turned);
  const data = { updatedCategories: JSON.stringify(categories).replaceAll('"channel_ids":[]', list) };
  await handlers.handleCategoryUpdatedEvent(server.url, { event: '', seq: 0, data, broadcast: {} });
  expect(await stored()).toEqual(await expected());
});

test('a channel that has a place keeps it', async () => {
  const before = await stored();
  await addChannelToDefaultCategory(server.url, getBoats());
  expect(await stored()).toEqual(before);
});

test('a converted group message has one place, the first of its team; an unknown team is an error', async () => {
  const direct = (await read("select id from Channel where type = 'D'"))[0] ?? '';
  const convertIn = (teamId: string) => handleConvertedGMCategories(server.url, direct, teamId);
  expect((await convertIn('nowhere')).error).toBeInstanceOf(Error);
  await convertIn(getBoats().team_id);
  const places = `select type, p.sort_order from CategoryChannel p join Category c on c.id = category_id`;
  expect(await read(`${places} where channel_id = '${direct}'`)).toEqual(['channels 0']);
});

test('pruning removes what the teams of the given categories no longer have', async () => {
  const categories = await fromServer();
  const elsewhere = { id: 'other', team_id: 'other', channel_ids: ['c'] };
  const others = categories.slice(0, 1).map((category) => ({ ...category, ...elsewhere }));
  await storeCategories(server.url, others);
  await storeCategories(server.url, [], { prune: true });
  const kept = categories.filter(({ type }) => type === 'channels');
  await storeCategories(server.url, kept, { prune: true });
  expect(await read('select id from Category order by id')).toEqual([...kept.map(({ id }) => id), 'other'].sort());
  expect(await namesIn('channels')).toContain('boats');
});
