/*
 * Renders the channel's file screen against a test server whose file search is mocked, and checks
 * its empty states, its times and the copying of links. Before each test the search is set to
 * return two files and copy protection is switched off. A test that needs another answer or
 * setting changes it afterwards.
 */
import { Clipboard } from '@platform/media/clipboard';
import { beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Screens } from '@/constants';
import { apiUser } from '@/database/testing/test_records';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { ChannelFiles } from './ChannelFiles';

/**
 * Vitest moves `vi.mock` above the imports, so what its factory uses has to be hoisted too. Tests
 * change the property rather than the object.
 */
const managed = vi.hoisted(() => ({ isCopyProtected: false }));
vi.mock('@/components/markdown/use_copy_sheet', async (original) => ({
  ...(await original<object>()),
  // Reads the flag at each call, so a change takes effect at the next render, even halfway through
  // a test.
  useIsCopyProtected: () => managed.isCopyProtected,
}));

const { getServer, show } = openTestPostScreens({ [Screens.BOTTOM_SHEET]: BottomSheet });
const file = (id: string, create_at: number) => ({ id, create_at, name: `${id}.zip`, extension: 'zip', size: 1 });
const showFiles = () => show(<ChannelFiles channelId="c1" componentId="ChannelFiles" />);
const openOptions = (index: number) =>
  page
    .getByRole('button', { name: /options/i })
    .nth(index)
    .click();

let searchFiles: MockInstance;

beforeEach(async () => {
  managed.isCopyProtected = false;
  await getServer().setConfig({ EnablePublicLink: 'true' });
  // `order` is empty, yet the newer file comes first on screen, as the links copied further down
  // show.
  const file_infos = { old: file('old', 1), new: file('new', 2) };
  searchFiles = vi.spyOn(getServer().client, 'searchFiles').mockResolvedValue({ file_infos, order: [] });
});

test('a channel is said to have no files only when the server has said so; a filter narrows the search', async () => {
  // The first search fails and offers a retry. The later answers hold no files, which counts as an
  // empty channel, not as a failure.
  searchFiles.mockRejectedValueOnce(new Error('offline')).mockResolvedValue({});
  await showFiles();
  await button('Retry').click();
  await expect.element(page.getByText('No files yet')).toBeVisible();
  await button('Filter by file type').click();
  await page.getByText('Presentations').click();
  await expect.element(page.getByText('No files Found')).toBeVisible();
  // No text was typed, so the terms hold just the channel and the three extensions of the filter.
  expect(searchFiles).toHaveBeenLastCalledWith('t1', 'channel:c1 ext:ppt ext:pptx ext:odp', {
    isOrSearch: false,
  });
});

test('a file has the time of the account’s clock, in the list and above its options', async () => {
  const timezone = { useAutomaticTimezone: 'false', automaticTimezone: '', manualTimezone: 'Asia/Tokyo' };
  const { operator } = getServer();
  await operator.handleUsers({ users: [{ ...apiUser('me'), timezone, update_at: 9 }], prepareRecordsOnly: false });
  const clock = { user_id: 'me', category: 'display_settings', name: 'use_military_time', value: 'true' };
  await operator.handlePreferences({ preferences: [clock], prepareRecordsOnly: false });
  // Months count from 0 in `Date.UTC`, so 4 is May. Tokyo is nine hours ahead of UTC, which turns
  // 07:05 into 16:05.
  const file_infos = { new: file('new', Date.UTC(2026, 4, 9, 7, 5)) };
  searchFiles.mockResolvedValue({ file_infos, order: [] });
  await showFiles();
  await expect.element(page.getByText('May 9, 16:05')).toBeVisible();
  await openOptions(0);
  await expect.element(page.getByText('May 9, 2026, 16:05')).toBeVisible();
});

test('a second link is copied while the toast of the first still shows', async () => {
  vi.spyOn(getServer().client, 'getFilePublicLink').mockImplementation(async (id) => ({ link: `link to ${id}` }));
  const copied: string[] = [];
  vi.spyOn(Clipboard, 'setString').mockImplementation(async (text) => void copied.push(await text));
  await showFiles();
  for (const index of [0, 1]) {
    await openOptions(index);
    await button('Copy link').click();
  }
  // The texts arrive asynchronously, hence the polling. Index 0 is the newer file.
  await expect.poll(() => copied).toEqual(['link to new', 'link to old']);
});

test('where copying is forbidden, no link is offered, and none is copied from a menu that was open before', async () => {
  const copy = vi.spyOn(Clipboard, 'setString');
  await showFiles();
  await openOptions(0);
  // The open menu was rendered while copying was still allowed, so its option remains and the
  // refusal has to happen on the tap.
  managed.isCopyProtected = true;
  await button('Copy link').click();
  await expect.element(page.getByText('Failed to copy link to clipboard')).toBeVisible();
  expect(copy).not.toHaveBeenCalled();
  await openOptions(0);
  // Waits for another option of the same menu first. Otherwise the absence of the link option
  // would also be true before the menu has opened.
  await expect.element(button('Open in channel')).toBeVisible();
  await expect.element(button('Copy link')).not.toBeInTheDocument();
});
