/*
 * Draws the introduction over a test database and checks the buttons it offers, the sentence about
 * its creation and a refused favourite. Each test goes through `showIntro`, which saves the
 * channel, the membership and the role before it draws.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { newChannel, newRecord, save, settle } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { Intro } from './Intro';

const { getServer, show } = openTestPostScreens({});

/**
 * `values` override an open channel. The role grants the two public permissions only, so a private
 * channel offers neither of the boxes that need one.
 */
async function showIntro(values: object) {
  const { database } = getServer();
  const permissions = ['manage_public_channel_members', 'manage_public_channel_properties'];
  await save(
    database,
    newChannel(database, 'c2', { displayName: 'Sales', type: 'O', ...values }),
    newRecord(database, 'MyChannel', { id: 'c2', roles: 'channel_user' }),
    newRecord(database, 'Role', { id: 'r1', name: 'channel_user', permissions }),
  );
  await show(<Intro channelId="c2" />);
}

/**
 * Cuts leading characters other than letters, digits and underscores, so that only the label is
 * compared.
 */
const boxes = () =>
  page
    .getByRole('button')
    .elements()
    .map(({ textContent }) => textContent.replace(/^\W+/, ''));

// Town Square needs both its name and the open type: with type 'P' the same name gets the private
// introduction.
test.each([
  [{}, ['Add members', 'Set Header', 'Info']],
  [{ deleteAt: 1 }, ['Info']],
  [{ name: 'town-square' }, ['Set Header', 'Info']],
  [{ name: 'town-square', type: 'P' }, ['Info']],
  [{ type: 'G' }, ['Set Header', 'Favorite', 'Info']],
])('a channel with %j offers %j', async (values, offered) => {
  await showIntro(values);
  await expect.poll(boxes).toEqual(offered);
});

// The database has no 'bob', so his name can only come from the mocked answer. Month 6 is July, as
// months count from 0.
test('a creator who isn’t stored is asked for', async () => {
  vi.spyOn(getServer().client, 'getUser').mockResolvedValue(apiUser('bob'));
  await showIntro({ creatorId: 'bob', createAt: new Date(2025, 6, 1).getTime() });
  await expect.element(page.getByText('Public Channel created by bob on July 1, 2025.')).toBeVisible();
});

// An empty `creatorId` means there is nobody to fetch, and the sentence without a name is chosen.
test('a channel that was a group message has no creator to name', async () => {
  await showIntro({ type: 'P', creatorId: '', createAt: new Date(2025, 6, 1).getTime() });
  await expect.element(page.getByText('Private Channel created on July 1, 2025.')).toBeVisible();
});

test('a favourite that is refused doesn’t look done', async () => {
  await showIntro({ type: 'G' });
  await button('Favorite').click();
  await settle();
  await expect.element(button('Favorite')).toBeVisible();
});
