/*
 * Opens the screen for adding members as a modal on a test server and checks what it shows and
 * which requests it sends. The client's methods are replaced by spies, which have to be in place
 * before the modal opens, since the list asks for its first page on its own. Each test calls
 * `show` first and then opens the modal over it. Between them they cover an empty list, picks that
 * outlive the screen, additions that fail, and members who are added from elsewhere.
 */
import { of } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Events, Screens } from '@/constants';
import { observeTutorialWatched } from '@/database/queries/app/global';
import { apiChannel, apiMember, apiUser } from '@/database/testing/test_records';
import { dismissAllModals, showModal } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { SnackBar } from '@/screens/snack_bar/SnackBar';
import { DeviceEvents } from '@/utils/device_events';
import { ChannelAddMembers } from './ChannelAddMembers';

// With `spy` the module keeps its real code, and a single function can be replaced in the tests
// that need it.
vi.mock('@/database/queries/app/global', { spy: true });

const { getServer, show } = openTestPostScreens({
  [Screens.CHANNEL_ADD_MEMBERS]: ChannelAddMembers,
  [Screens.SNACK_BAR]: SnackBar,
});

test('when everybody is a member already, the list says so', async () => {
  vi.spyOn(getServer().client, 'getProfilesNotInChannel').mockResolvedValue([]);
  await show();
  await showModal(Screens.CHANNEL_ADD_MEMBERS, 'Add members', { passProps: { channelId: 'c1' } });
  await expect.element(page.getByText('Everyone is already a member.')).toBeVisible();
});

test('people who were ticked are ticked again after a banner has closed the screen, but not after its cross', async () => {
  vi.mocked(observeTutorialWatched).mockReturnValue(of(true));
  // In here `page` is the number of the page and hides the browser's `page`. Page 0 has two people
  // and later pages none, so the list comes to an end.
  vi.spyOn(getServer().client, 'getProfilesNotInChannel').mockImplementation(async (_team, _channel, { page }) =>
    page ? [] : [apiUser('ann'), apiUser('bea')],
  );
  const open = (channelId: string) =>
    showModal(Screens.CHANNEL_ADD_MEMBERS, 'Add members', { passProps: { channelId } });
  const ann = page.getByRole('checkbox', { name: 'ann' });
  // The screen reads the channel from the database and offers nobody without its record.
  await getServer().operator.handleChannel({ channels: [apiChannel('c2')], prepareRecordsOnly: false });
  await show();
  await open('c1');
  await ann.click();
  // This closes the modal without the screen's own `close`, so the picks aren't discarded.
  await dismissAllModals();
  // Another channel in between shows that picks are kept for each channel separately.
  await open('c2');
  await expect.element(ann).not.toBeChecked();
  await dismissAllModals();
  await open('c1');
  await expect.element(ann).toBeChecked();
  await button('Close').click();
  // The closing screen must be gone first, or its checkbox could be mistaken for that of the next
  // one.
  await expect.element(ann).not.toBeInTheDocument();
  await open('c1');
  await expect.element(ann).not.toBeChecked();
});

test('a page of deactivated users doesn’t end the list, and who couldn’t be added stays ticked alone', async () => {
  vi.mocked(observeTutorialWatched).mockReturnValue(of(true));
  const { client } = getServer();
  let others = ['ann', 'bea'];
  // Page 0 holds only a deactivated user, page 1 those still to be added, and page 2 is past the
  // array and gives an empty list.
  vi.spyOn(client, 'getProfilesNotInChannel').mockImplementation(
    async (_team, _channel, { page = 0 }) =>
      [[apiUser('gone', { delete_at: 1 })], others.map((name) => apiUser(name))][page] ?? [],
  );
  vi.spyOn(client, 'getProfilesByIds').mockResolvedValue([]);
  // Only the first call fails. With ann and bea picked, ann is refused and bea is added, which
  // leaves ann alone in `others`.
  const adding = vi
    .spyOn(client, 'addToChannel')
    .mockRejectedValueOnce(new Error('Not today'))
    .mockImplementation(async (userId) => {
      others = others.filter((name) => name !== userId);
      return apiMember('c1', { user_id: userId });
    });
  await show();
  await showModal(Screens.CHANNEL_ADD_MEMBERS, 'Add members', { passProps: { channelId: 'c1' } });

  await page.getByRole('checkbox', { name: 'ann' }).click();
  await page.getByRole('checkbox', { name: 'bea' }).click();
  await button('Add Members').click();
  await expect.element(page.getByText('Not today')).toBeVisible();
  await button('OK').click();
  // The locator names nobody and must match a single checkbox, so this also proves that bea has
  // left the list.
  await expect.element(page.getByRole('checkbox')).toHaveAccessibleName(/ann/);

  // Nobody is ticked again before this second press: it can send ann only if she is still picked.
  await button('Add Members').click();
  await expect.element(page.getByText('1 member added')).toBeInTheDocument();
  expect(adding.mock.calls.map(([userId]) => userId)).toEqual(['ann', 'bea', 'ann']);
  expect(NavigationStoreSingleton.hasModalsOpened()).toBe(false);
});

test('whoever is added by somebody else meanwhile is neither added again nor counted', async () => {
  vi.mocked(observeTutorialWatched).mockReturnValue(of(true));
  const { client } = getServer();
  vi.spyOn(client, 'getProfilesNotInChannel').mockImplementation(async (_team, _channel, { page = 0 }) =>
    page ? [] : [apiUser('ann'), apiUser('bea'), apiUser('cleo')],
  );
  vi.spyOn(client, 'getProfilesByIds').mockResolvedValue([]);
  const adding = vi.spyOn(client, 'addToChannel').mockImplementation(async (id) => apiMember('c1', { user_id: id }));
  await show();
  await showModal(Screens.CHANNEL_ADD_MEMBERS, 'Add members', { passProps: { channelId: 'c1' } });
  for (const name of ['ann', 'bea', 'cleo']) await page.getByRole('checkbox', { name }).click();
  // Both events come without a rendering in between, so the second removal has to build on the
  // first. Otherwise bea would be back among the picks.
  for (const userId of ['bea', 'cleo'])
    DeviceEvents.emit(Events.CHANNEL_MEMBER_CHANGED, { serverUrl: SERVER, channelId: 'c1', userId, isMember: true });
  await button('Add Members').click();
  await expect.element(page.getByText('1 member added')).toBeInTheDocument();
  expect(adding.mock.calls.map(([userId]) => userId)).toEqual(['ann']);
});
