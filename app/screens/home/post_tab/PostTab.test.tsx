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

function savePost(name: string) {
  const preferences = [{ category: Preferences.CATEGORIES.SAVED_POST, name, user_id: 'me', value: 'true' }];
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
