import { pull } from '@platform/react_native/testing/pull';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Preferences } from '@/constants';
import type { MyChannelModel } from '@/database/models/my_channel';
import { querySavedPostsPreferences } from '@/database/queries/preference';
import { getRecentMentions } from '@/database/queries/system';
import { newRecord, save } from '@/database/testing/test_database';
import { apiChannel, apiTeam } from '@/database/testing/test_records';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { RecentMentionsScreen } from '@/screens/home/recent_mentions/RecentMentions';
import { SavedMessages } from '@/screens/home/saved_messages/SavedMessages';
import { postList, testTabs } from '@/screens/home/testing/test_tabs';

const { getServer, show } = openTestPostScreens({});

const common = { prepareRecordsOnly: false };
const rows = () =>
  page
    .getByRole('article')
    .elements()
    .map((post) => post.parentElement?.textContent);

function savePost(...names: string[]) {
  const category = Preferences.CATEGORIES.SAVED_POST;
  const preferences = names.map((name) => ({ category, name, user_id: 'me', value: 'true' }));
  return getServer().operator.handlePreferences({ preferences, ...common });
}

/** Scrolls to the end of the tab's list whenever it looks. */
const readToTheEnd =
  <T,>(tab: string, look: () => T) =>
  () => {
    const list = page.getByTestId(`${tab}.post_list.flat_list`).element();
    list.scrollTop = list.scrollHeight;
    return look();
  };

test('there are said to be no mentions only when the server has said so; it is asked again by itself', async () => {
  const search = vi.spyOn(getServer().client, 'searchPostsWithParams').mockRejectedValue(new Error('offline'));
  await show(<RecentMentionsScreen />);
  await expect.element(page.getByText('This couldn’t be loaded')).toBeVisible();
  search.mockResolvedValue(postList());
  const connection = WebsocketManagerSingleton.getConnectedSubject(SERVER);
  const reconnect = () => {
    connection.next('not_connected');
    connection.next('connected');
    return page.getByText('No Mentions yet').query();
  };
  await expect.poll(reconnect, { interval: 500 }).not.toBeNull();
});

test('each visit asks for mentions, which stand newest first under their channel and stay when it fails', async () => {
  const { client, operator } = getServer();
  await operator.handleTeam({ teams: [apiTeam('t1', { display_name: 'Harbour' })], ...common });
  await operator.handleChannel({ channels: [apiChannel('c1', { display_name: 'Boats', team_id: 't1' })], ...common });
  await savePost('older');
  const search = vi.spyOn(client, 'searchPostsWithParams').mockResolvedValue(postList('newer', 'older'));
  const { element, navigate } = testTabs(<RecentMentionsScreen />);
  await show(element);
  const listed = [expect.stringMatching(/^BoatsHarbour(?!.*Saved).*newer$/), expect.stringMatching(/Saved.*older$/)];
  await expect.poll(rows).toEqual(listed);

  search.mockRejectedValue(new Error('offline'));
  await navigate('other');
  await navigate('own');
  await expect.poll(() => search.mock.calls.length).toBe(2);
  await expect.poll(rows).toEqual(listed);
});

test('a mention that comes while one looks at the list joins it, if need be once the line is back', async () => {
  const { client, database, operator } = getServer();
  const channel = newRecord<MyChannelModel>(database, 'MyChannel', { id: 'c1', mentionsCount: 0 });
  await save(database, channel);
  const search = vi.spyOn(client, 'searchPostsWithParams').mockResolvedValue(postList('listed'));
  await show(<RecentMentionsScreen />);
  await expect.poll(rows).toEqual([expect.stringMatching(/listed$/)]);
  search.mockRejectedValueOnce(new Error('offline')).mockResolvedValue(postList('new'));
  const counted = channel.prepareUpdate((row) => {
    row.mentionsCount = 1;
  });
  await operator.batchRecords([counted], 'count');
  await expect.poll(() => search.mock.calls.length).toBe(2);
  const connection = WebsocketManagerSingleton.getConnectedSubject(SERVER);
  for (const state of ['not_connected', 'connected'] as const) connection.next(state);
  await expect.poll(rows).toEqual([/new$/, /listed$/].map((text) => expect.stringMatching(text)));
});

test('a saved message has no mark, and leaves when it is no longer saved', async () => {
  const { client, database } = getServer();
  await savePost('keep');
  vi.spyOn(client, 'getSavedPosts').mockResolvedValue(postList('keep'));
  await show(<SavedMessages />);
  await expect.poll(rows).toEqual([expect.stringMatching(/^(?!.*Saved).*keep$/)]);
  await database.write(() => querySavedPostsPreferences(database).destroyAllPermanently(), 'unsave');
  await expect.element(page.getByText('No saved messages yet')).toBeVisible();
});

test('who scrolls to the end of the saved messages gets older ones, also after a failure', async () => {
  const newest = Array.from({ length: 60 }, (_, index) => `new ${index}`);
  const { posts } = postList(...newest, 'oldest');
  await savePost(...newest, 'oldest');
  // The second page repeats the first, as it does when other posts have been saved in the meantime.
  const pages = [newest, newest, ['oldest']];
  let isOnline = false;
  vi.spyOn(getServer().client, 'getSavedPosts').mockImplementation(async (_user, { page = 0 } = {}) => {
    if (page === 2 && !isOnline) throw new Error('offline');
    return { posts, order: pages[page] ?? [] };
  });
  await show(<SavedMessages />);
  await expect.poll(() => rows()[0]).toMatch(/new 0$/);
  const atTheEnd = <T,>(look: () => T) => readToTheEnd('saved_messages', look);
  await expect
    .poll(
      atTheEnd(() => button('Retry').query()),
      { timeout: 20_000 },
    )
    .not.toBeNull();
  isOnline = true;
  await button('Retry').click();
  await expect
    .poll(
      atTheEnd(() => rows().at(-1)),
      { timeout: 20_000 },
    )
    .toMatch(/oldest$/);
});

test('mentions can be read to their end again after a pull', async () => {
  const { client, database } = getServer();
  await save(database, newRecord<MyChannelModel>(database, 'MyChannel', { id: 'c1' })); // or it would be asked for
  const mentions = Array.from({ length: 70 }, (_, index) => `post ${index}`);
  const { posts } = postList(...mentions);
  vi.spyOn(client, 'searchPostsWithParams').mockImplementation(async (_team, { page: number = 0 }) => ({
    posts,
    order: mentions.slice(number * 60, (number + 1) * 60),
  }));
  await show(<RecentMentionsScreen />);
  await expect.poll(() => rows()[0]).toMatch(/post 0$/);
  const countAtTheEnd = readToTheEnd('recent_mentions', async () => (await getRecentMentions(database)).length);
  await expect.poll(countAtTheEnd, { timeout: 20_000 }).toBe(70);

  const list = page.getByTestId('recent_mentions.post_list.flat_list').element();
  list.scrollTop = 0;
  await expect.poll(() => rows()[0]).toMatch(/post 0$/);
  pull(list, 200);
  await expect.poll(async () => (await getRecentMentions(database)).length).toBe(60);
  await expect.poll(countAtTheEnd, { timeout: 20_000 }).toBe(70);
});
