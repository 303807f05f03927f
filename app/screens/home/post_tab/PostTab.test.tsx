import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Preferences } from '@/constants';
import { querySavedPostsPreferences } from '@/database/queries/preference';
import { apiChannel, apiTeam } from '@/database/testing/test_records';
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

test('there are said to be no mentions only when the server has said so', async () => {
  const search = vi.spyOn(getServer().client, 'searchPostsWithParams').mockRejectedValue(new Error('offline'));
  await show(<RecentMentionsScreen />);
  await expect.element(page.getByText("Couldn't load Harbour")).toBeVisible();
  search.mockResolvedValue(postList());
  await button('Retry').click();
  await expect.element(page.getByText('No Mentions yet')).toBeVisible();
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
  const pages = [0, 1].map((number) => Array.from({ length: 60 }, (_, index) => `${number}-${index}`));
  const saved = [...pages.flat(), 'oldest'];
  const { order, posts } = postList(...saved);
  const { client, operator } = getServer();
  await savePost(...saved);
  // Those of the second page have been read in their channel.
  const stored = order.slice(60, 120).flatMap((id) => posts[id] ?? []);
  await operator.handlePosts({ actionType: '', posts: stored, ...common });
  const asked = vi.spyOn(client, 'getSavedPosts').mockImplementation(async (_user, _channel, _team, page = 0) => {
    if (page === 2 && asked.mock.calls.length === 3) throw new Error('offline');
    return { posts, order: order.slice(page * 60, page * 60 + 60) };
  });
  await show(<SavedMessages />);
  await expect.poll(() => rows()[0]).toMatch(/0-0$/);
  const list = page.getByTestId('saved_messages.post_list.flat_list').element();
  const atTheEnd = <T,>(look: () => T) => {
    list.scrollTop = list.scrollHeight;
    return look();
  };
  await expect.poll(() => atTheEnd(() => button('Retry').query()), { timeout: 10_000 }).not.toBeNull();
  await button('Retry').click();
  await expect.poll(() => atTheEnd(() => rows().at(-1)), { timeout: 10_000 }).toMatch(/oldest$/);
});
