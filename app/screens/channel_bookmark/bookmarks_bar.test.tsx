/*
 * Runs the bookmarks bar in a browser against a test server and checks what a tap, a long press
 * and the options lead to. A test first sets up its spies, then fills the database and renders
 * with `showBar`, acts through clicks, and looks at visible text, at the spied calls or at the
 * requests that `downloads` has collected. The bottom sheet and the overlay run their own code,
 * while the editor, the snack bar and the gallery are replaced by texts that print their props.
 * Tests that tap twice in a row have to wait with `pause`, or the second tap counts as part of a
 * double tap.
 */
import { useManagedConfig } from '@platform/device/managed_config';
import { Clipboard } from '@platform/media/clipboard';
import { Share } from '@platform/media/share';
import { Linking, Text } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ChannelBookmarks } from '@/components/bookmark/ChannelBookmarks';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { fileBookmark, linkBookmark } from '@/components/testing/test_bookmarks';
import { openTestDownloads } from '@/components/testing/test_downloads';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Screens } from '@/constants';
import { getChannelById } from '@/database/queries/channel';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { GenericOverlay } from '@/screens/generic_overlay/GenericOverlay';
import type { ApiChannelBookmark } from '@/types/bookmark';

// With `spy`, the module keeps its own code, but its exports become mocks whose return value a
// test can set.
vi.mock('@platform/device/managed_config', { spy: true });

const { getServer, show } = openTestPostScreens({
  [Screens.BOTTOM_SHEET]: BottomSheet,
  [Screens.GENERIC_OVERLAY]: GenericOverlay,
  // The text repeats the type that was passed, so a test sees both that the editor opened and for
  // which kind of bookmark.
  [Screens.CHANNEL_BOOKMARK]: ({ type }: { type: string }) => <Text>Editor of a {type}</Text>,
  [Screens.SNACK_BAR]: ({ barType }: { barType: string }) => <Text>{barType}</Text>,
  // Names the item at `initialIndex`, so a wrong index shows up as a wrong name, and a wrong
  // selection of items as a wrong count.
  [Screens.GALLERY]: ({ items, initialIndex }: { items: GalleryItem[]; initialIndex: number }) => (
    <Text>{`Gallery: ${items[initialIndex]?.name} of ${items.length}`}</Text>
  ),
});
const downloads = openTestDownloads();
// No restriction applies unless a test sets one later. `void` matters: `mockReturnValue` returns
// the mock, which is a function, and Vitest would call a function returned from `beforeEach` as a
// cleanup.
beforeEach(() => void vi.mocked(useManagedConfig).mockReturnValue({}));

/**
 * The position among the arguments becomes the `sort_order`, so a bookmark stored alone gets 0,
 * whatever it had before.
 */
const store = (...bookmarks: ApiChannelBookmark[]) =>
  getServer().operator.handleChannelBookmark({
    bookmarks: bookmarks.map((one, sort_order) => ({ ...one, sort_order })),
    prepareRecordsOnly: false,
  });

/** Shows the bar in a direct message, where every member may do everything with bookmarks. */
async function showBar(bookmarks: ApiChannelBookmark[], config: Record<string, string> = {}) {
  const { database } = getServer();
  const channel = await getChannelById(database, 'c1');
  await database.write(async () => channel?.update((one) => Object.assign(one, { type: 'D' })), 'showBar');
  // `config` is spread last, so a test can override the version and the public links that are
  // otherwise set here.
  await getServer().setConfig({ Version: '9.4.0', EnablePublicLink: 'true', ...config });
  if (bookmarks.length) await store(...bookmarks);
  await show(<ChannelBookmarks channelId="c1" canAddBookmarks showInInfo />);
}

async function hold(name: string) {
  // The delay lies between pressing and releasing the mouse button, which makes this a long press.
  // Waiting for the heading ensures that the options are there before a test looks for one.
  await userEvent.click(button(name), { delay: 1000 });
  await expect.element(page.getByRole('heading', { name })).toBeVisible();
}

const sees = (text: string) => expect.element(page.getByText(text)).toBeVisible();

/**
 * Also closes the alert, which would otherwise cover what the test taps next.
 */
async function isTold(text: string) {
  await sees(text);
  await userEvent.click(button('OK'));
}

/** Waits until the next tap no longer counts as a double tap. */
const pause = () => new Promise((resolve) => setTimeout(resolve, 800));

test('a file opens the gallery at itself, and one that isn’t stored opens nothing until it is', async () => {
  // The bookmark is stored without its file, while `missing.file` keeps the record for storing it
  // later in the test.
  const missing = fileBookmark('late.png');
  await showBar([linkBookmark('Tides'), fileBookmark('pier.png'), { ...missing, file: undefined }]);
  await userEvent.click(button('late.png'));
  // Gives a gallery time to appear before its absence is checked, and keeps the next tap on the
  // same button from counting as a double tap.
  await pause();
  expect(page.getByText('Gallery').query()).toBeNull();

  await getServer().operator.handleFiles({ files: missing.file && [missing.file], prepareRecordsOnly: false });
  // The icon shows that the stored file has reached the bar. A tap before that could still meet
  // the old state.
  await expect.element(button('late.png').getByTestId('file-icon')).toBeVisible();
  await userEvent.click(button('late.png'));
  // Two of the three bookmarks have a file; the link isn't counted.
  await sees('Gallery: late.png of 2');
});

test('a changed bookmark shows its new title and opens its new link, but no script', async () => {
  const openURL = vi.spyOn(Linking, 'openURL').mockResolvedValue(undefined);
  // The scheme is in mixed case, so a check that only compares with lower case would miss it.
  await showBar([linkBookmark('Tides'), linkBookmark('Trap', { link_url: 'JavaScript:alert(1)' })]);
  await expect.element(button('Tides')).toBeVisible();
  await store(linkBookmark('Tides', { display_name: 'Ebb', link_url: 'HTTPS://example.com/ebb', update_at: 2 }));
  await userEvent.click(button('Ebb'));
  await pause();
  await userEvent.click(button('Trap'));
  await isTold('Unable to open the link.');
  // Comparing all calls proves two things: the new link was opened, with its scheme in lower case,
  // and the script never reached `openURL`.
  expect(openURL.mock.calls).toEqual([['https://example.com/ebb']]);
});

test('a document isn’t fetched where downloads are off', async () => {
  await showBar([fileBookmark('plan.pdf')], { EnableMobileFileDownload: 'false' });
  await userEvent.click(button('plan.pdf'));
  await isTold('Download disabled');
  // The alert alone wouldn't show that no request had been sent before it.
  expect(downloads.requests).toEqual([]);
});

/**
 * Replaces the values that `showBar` sets. With it a file loses all four options, whereas a link
 * keeps copying and sharing, which need neither a public link nor a download.
 */
const LOCKED = { Version: '9.3.0', EnablePublicLink: 'false', EnableMobileFileDownload: 'false' };

test.each([
  ['a file', fileBookmark('pier.png'), {}, 'false', ['Edit', 'Copy Link', 'Share', 'Delete']],
  ['a file without any right', fileBookmark('pier.png'), LOCKED, 'false', []],
  ['a link without any right', linkBookmark('Tides'), LOCKED, 'false', ['Copy Link', 'Share']],
  ['a link under copy protection', linkBookmark('Tides'), {}, 'true', ['Edit', 'Share', 'Delete']],
])('the options of %s', async (_name, bookmark, config, copyAndPasteProtection, expected) => {
  // Has to come before `showBar`, so that the first render already sees the value. It is a string,
  // not a boolean.
  vi.mocked(useManagedConfig).mockReturnValue({ copyAndPasteProtection });
  await showBar([bookmark], config);
  await hold(bookmark.display_name);
  // Filtering a fixed list compares which options exist, not their order on screen. As `hold` has
  // waited for the sheet, a missing button isn't just late.
  expect(['Edit', 'Copy Link', 'Share', 'Delete'].filter((name) => button(name).query())).toEqual(expected);
});

test.each([
  [200, 'LINK_COPIED', ['https://harbour.example/public']],
  [403, 'LINK_COPY_FAILED', []],
])('a file’s public link that is answered with %i tells %s', async (status, told, expected) => {
  const copied: string[] = [];
  // Awaiting accepts a plain string as well as a promise. If the promise fails, nothing is pushed
  // and the copy fails with it.
  vi.spyOn(Clipboard, 'setString').mockImplementation(async (text) => void copied.push(await text));
  await showBar([fileBookmark('pier.png')]);
  await hold('pier.png');
  await userEvent.click(button('Copy Link'));
  // Both rows send the same body, so the status alone decides between the two outcomes.
  await downloads.answer('/link', JSON.stringify({ link: 'https://harbour.example/public' }), status);
  await sees(told);
  expect(copied).toEqual(expected);
});

test('a file is fetched for sharing under a toast, which leaves the screen usable and goes', async () => {
  const share = vi.spyOn(Share, 'open').mockResolvedValue('shared');
  await showBar([fileBookmark('pier.png')]);
  await hold('pier.png');
  await userEvent.click(button('Share'));
  await expect.element(page.getByText('Preparing...')).toBeInViewport();
  // Hovering succeeds only if nothing covers the button, so this fails if the toast blocks the
  // screen below it.
  await userEvent.hover(button('pier.png'));
  await downloads.answer('/files/pier.png', 'picture');
  await expect.element(page.getByText('Preparing...')).not.toBeInTheDocument();
  expect(share).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ filenames: ['pier.png'] }));
});

test('a link that the browser neither shares nor copies leaves a word', async () => {
  vi.spyOn(Share, 'open').mockRejectedValue(new DOMException('Write permission denied', 'NotAllowedError'));
  await showBar([linkBookmark('Tides')]);
  await hold('Tides');
  await userEvent.click(button('Share'));
  // The failed share ends in the same snack bar as a public link that couldn't be copied.
  await sees('LINK_COPY_FAILED');
});

test('a refused deletion says why and leaves the sheet; after one that worked both are gone', async () => {
  const remove = vi.spyOn(getServer().client, 'deleteChannelBookmark');
  // A fetch of the list would still contain the bookmark, so its disappearance can't come from
  // such an answer.
  vi.spyOn(getServer().client, 'getChannelBookmarksForChannel').mockResolvedValue([linkBookmark('Tides')]);
  // Only the first deletion is refused; later ones succeed.
  remove.mockRejectedValueOnce(new Error('Not yours')).mockResolvedValue(linkBookmark('Tides'));
  await showBar([linkBookmark('Tides')]);
  await hold('Tides');
  await userEvent.click(button('Delete'));
  await sees('You sure want to delete the bookmark Tides?');
  await userEvent.click(button('Yes'));
  await isTold('Details: Not yours');
  await pause();
  await userEvent.click(button('Delete'));
  await userEvent.click(button('Yes'));
  // The name stands in the bar and in the sheet's heading, so one check covers both.
  await expect.element(page.getByText('Tides')).not.toBeInTheDocument();
});

// The rows with 49 and 50 lie on either side of the limit: the fiftieth bookmark can still be
// added, the next can't. Without uploads there is no choice to offer, so the link editor opens at
// once.
test.each([
  [0, 'true', 'Attach a file'],
  [49, 'false', 'Editor of a link'],
  [50, 'false', 'This channel has reached the maximum number of bookmarks.'],
])('with %i bookmarks and uploads %s, adding one shows "%s"', async (count, EnableFileAttachments, shown) => {
  const bookmarks = Array.from({ length: count }, (_, index) => linkBookmark(`Link ${index}`));
  await showBar(bookmarks, { EnableFileAttachments });
  await userEvent.click(button('Add a bookmark'));
  await (count < 50 ? sees(shown) : isTold(shown));
});
