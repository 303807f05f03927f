import { Clipboard } from '@platform/media/clipboard';
import { beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Screens } from '@/constants';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { ChannelFiles } from './ChannelFiles';

const managed = vi.hoisted(() => ({ isCopyProtected: false }));
vi.mock('@/components/markdown/use_copy_sheet', async (original) => ({
  ...(await original<object>()),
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
  const file_infos = { old: file('old', 1), new: file('new', 2) };
  searchFiles = vi.spyOn(getServer().client, 'searchFiles').mockResolvedValue({ file_infos, order: [] });
});

test('a channel is said to have no files only when the server has said so; a filter narrows the search', async () => {
  searchFiles.mockRejectedValueOnce(new Error('offline')).mockResolvedValue({});
  await showFiles();
  await button('Retry').click();
  await expect.element(page.getByText('No files yet')).toBeVisible();
  await button('Filter by file type').click();
  await page.getByText('Presentations').click();
  await expect.element(page.getByText('No files Found')).toBeVisible();
  expect(searchFiles).toHaveBeenLastCalledWith('t1', 'channel:c1 ext:ppt ext:pptx ext:odp', {
    isOrSearch: false,
  });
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
  await expect.poll(() => copied).toEqual(['link to new', 'link to old']);
});

test('no link is offered where copying is forbidden', async () => {
  managed.isCopyProtected = true;
  await showFiles();
  await openOptions(0);
  await expect.element(button('Open in channel')).toBeVisible();
  await expect.element(button('Copy link')).not.toBeInTheDocument();
});
