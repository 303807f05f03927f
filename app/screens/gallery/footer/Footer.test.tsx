/*
 * Tests the footer in a real browser against a test server and database, from the buttons it
 * offers to the files, alerts and clipboard entries that result. A typical test renders the footer
 * for an item, presses a button, answers the request that this causes, and then checks the message
 * and what was saved. Rendering the same screen again with another item stands for paging through
 * the gallery.
 */
import { read } from '@platform/files/files';
import { alertQueue } from '@platform/react_native/alert';
import { DeviceEventEmitter } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { openTestDownloads, PDF, testItem } from '@/components/testing/test_downloads';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Events } from '@/constants';
import type { FileModel } from '@/database/models/file';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { newChannel, newPost, newRecord, save } from '@/database/testing/test_database';
import { PRESS_PAUSE_MS } from '@/hooks/double_tap';
import { Footer } from './Footer';

const { getServer } = openTestPostScreens({});
const { requests, answer, saved } = openTestDownloads();

/**
 * Passes fixed caption properties, so the captions button never appears among the buttons checked
 * below.
 */
const footer = (item: GalleryItem, { hideActions = false }: { hideActions?: boolean } = {}) =>
  getServer().frame(
    <Footer
      {...{ item, hideActions, hasCaptions: false, captionEnabled: false, onCaptionsPress: () => {} }}
      style={{ position: 'absolute', top: 700, width: 390 }}
    />,
  );

/**
 * The match is exact, so "ann" isn't satisfied by "ann (you)".
 */
const says = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible();
/**
 * In the order in which the row draws them, because the lists are compared with `toEqual`.
 */
const ALL = ['Copy link', 'Download', 'Share'];

// Each row holds a description, changes to the item, changes to the configuration and the labels
// expected. The two ids differ by a hyphen: "uid7x" gets all buttons, "uid-7x" none.
test.each<[string, Partial<GalleryItem>, Record<string, string>, string[]]>([
  ['a file', {}, {}, ALL],
  ['an id of the server that begins like one of ours', { id: 'uid7x' }, {}, ALL],
  ['an upload', { id: 'uid-7x' }, {}, []],
  ['a profile picture', { type: 'avatar' }, {}, ['Download', 'Share']],
  ['no public links', {}, { EnablePublicLink: 'false' }, ['Download', 'Share']],
  ['no downloads', {}, { EnableMobileFileDownload: 'false' }, ['Copy link']],
])('the buttons for %s', async (_, values, config, buttons) => {
  // Both settings start switched on, and a row's own values come last to override them.
  await getServer().setConfig({ EnablePublicLink: 'true', EnableMobileFileDownload: 'true', ...config });
  await render(footer(testItem('f1', values)));
  // `elements()` reads the page once, without waiting. Unless the footer is known to be there, the
  // empty list expected for an upload would also match a page that hasn't been drawn yet.
  await expect.element(page.getByTestId('gallery.footer')).toBeVisible();
  const shown = page.getByRole('button').elements();
  expect(shown.map(({ ariaLabel }) => ariaLabel)).toEqual(buttons);
});

test('it names the sharer and the channel of the item on show', async () => {
  const { database, operator, setConfig } = getServer();
  await save(
    database,
    newChannel(database, 'c2', { displayName: 'bob', type: 'D' }),
    newChannel(database, 'c3', { displayName: 'Town Square', type: 'O' }),
    newPost(database, 'p1', { channelId: 'c2', userId: 'ann', props: { override_username: 'Tide bot' } }),
  );
  // The current channel differs from the post's, so the name on show tells which of the two was
  // used.
  await setCurrentChannelId(operator, 'c3');
  const screen = await render(footer(testItem('f1', { authorId: 'me' })));
  await says('me (you)');
  await says('Shared in ~Town Square');

  // The item says "me" but its post says "ann", and the post wins. Its `override_username` has no
  // effect until the setting is switched on below.
  await screen.rerender(footer(testItem('f2', { authorId: 'me', postId: 'p1' })));
  await says('ann');
  await says('Shared in @bob');
  await setConfig({ EnablePostUsernameOverride: 'true' });
  await says('Tide bot');

  // The posts of found files aren't stored.
  await screen.rerender(footer(testItem('f3', { authorId: 'ann', postId: 'p2', channelId: 'c2' })));
  // With no stored post, the author and channel given by the item itself are used.
  await says('ann');
  await says('Shared in @bob');
  // This item names a post that isn't stored and gives no channel. The current channel would be a
  // guess, so no channel is shown, although c3 is still the current one.
  await screen.rerender(footer(testItem('f4', { authorId: 'ann', postId: 'p3' })));
  await expect.element(page.getByText('Shared in', { exact: false })).not.toBeInTheDocument();
});

test('a download keeps to its file when the gallery pages on, and when a page ends a download of its own', async () => {
  const { database } = getServer();
  // Both files start without a local copy, so the checks at the end can tell which record received
  // the path.
  const [first, second] = ['f1', 'f2'].map((id) => newRecord<FileModel>(database, 'File', { id, localPath: '' }));
  await save(database, ...[first, second].filter((file) => file !== undefined));
  const screen = await render(footer(testItem('f1')));
  await button('Download').click();
  await says('Downloading...');
  await screen.rerender(footer(testItem('f2', PDF)));
  // Stands for a page reporting that its own work is over. If the footer listened now, its action
  // would become "none" and Share would be enabled again.
  DeviceEventEmitter.emit(Events.GALLERY_ACTIONS, 'none');
  await expect.element(button('Share')).toBeDisabled();

  // The answer for f1 arrives while f2 is on show.
  await answer('/files/f1', 'first');
  await says('Image saved');
  expect(await saved()).toEqual(['f1.png: first']);
  // Polled, since the path may be stored a little after the message appears.
  await expect.poll(() => first?.localPath).toMatch(/^file:.*\/f1-f1\.png$/);
  expect(await (await read(first?.localPath ?? '')).text()).toBe('first');
  expect(second?.localPath).toBe('');
});

/**
 * Waits until the guard against double taps accepts another press. Without it, the next click on
 * Download could be dropped.
 */
const passDoubleTap = () => new Promise((resolve) => setTimeout(resolve, PRESS_PAUSE_MS));

// Three presses but only one answer: the first download is cancelled, the second fetches the file,
// and the third saves the copy that the second left behind.
test('closing the toast stops the download without a word; the next is fetched, and the third is at hand', async () => {
  await render(footer(testItem('f1', PDF)));
  await button('Download').click();
  await expect.poll(() => requests.length).toBe(1);
  await button('Cancel').click();
  // `shift` also takes the cancelled request off the list before the next press adds another.
  expect(requests.shift()?.signal?.aborted).toBe(true);
  expect(page.getByTestId('toast.message').query()).toBeNull();

  await passDoubleTap();
  await button('Download').click();
  await answer('/files/f1', 'plan');
  await passDoubleTap();
  await button('Download').click();
  await expect.poll(saved).toEqual(['plan.pdf: plan', 'plan.pdf: plan']);
});

// The first row fails while fetching, the second only after the content has arrived, and each has
// its own message.
test.each([
  [404, 'Unable to download the file. Try again later'],
  [200, 'Unable to save the file'],
])('a document that is answered with %i and can’t be saved: "%s"', async (status, text) => {
  // Saving needs an object URL here, so this makes it fail even when the download succeeds.
  vi.spyOn(URL, 'createObjectURL').mockThrow(new Error('No memory'));
  await render(footer(testItem('f1', PDF)));
  await button('Download').click();
  await answer('/files/f1', '{}', status);
  await says(text);
});

test.each(['Download', 'Share'])('who leaves after “%s” gets the file all the same, or an alert', async (name) => {
  // The ids differ by status, so the second round can't be served from the first one's copy.
  for (const status of [200, 404]) {
    const screen = await render(footer(testItem(`f${status}`, PDF)));
    await button(name).click();
    await expect.poll(() => requests.length).toBe(1);
    await screen.unmount();
    // Leaving alone raises no alert; it's the 404 answered afterwards that does.
    expect(alertQueue.first()).toBeUndefined();
    await answer(`/files/f${status}`, 'plan', status);
  }
  await expect.poll(() => alertQueue.first()?.title).toBe('Download failed');
  expect(await saved()).toEqual(['plan.pdf: plan']);
  // The queue is shared by the whole module. An alert left in it would fail the `toBeUndefined`
  // check in the run for "Share".
  alertQueue.reset();
});

test('a shared file has its own name, not that of its copy', async () => {
  await render(footer(testItem('f1', PDF)));
  await button('Share').click();
  await answer('/files/f1', 'plan');
  await expect.poll(saved).toEqual(['plan.pdf: plan']); // this browser can't share files, so the file is saved instead
});

// The name "ann.berg" contains a dot, yet ".berg" isn't taken for an extension: ".png" is still
// added.
test('a profile picture is saved as a PNG, and a new one is fetched anew', async () => {
  // The time of the last update is part of the address, so the second picture is requested
  // although the first was saved under the same name.
  for (const lastPictureUpdate of [1, 2]) {
    const screen = await render(footer(testItem('ann', { type: 'avatar', name: 'ann.berg', lastPictureUpdate })));
    await button('Download').click();
    await answer(`/users/ann/image?_=${lastPictureUpdate}`, `photo ${lastPictureUpdate}`);
    await says('Image saved');
    await screen.unmount();
  }
  expect(await saved()).toEqual(['ann.berg.png: photo 1', 'ann.berg.png: photo 2']);
});

// A link that isn't a string counts as a failure, and nothing is copied.
test.each([
  [{ link: 'https://harbour.example/p' }, 'Link copied to clipboard', ['https://harbour.example/p']],
  [{ link: 7 }, 'Failed to copy link to clipboard', []],
])('the clipboard is asked within the press, and the answer %o ends in "%s"', async (body, text, expected) => {
  const copied: string[] = [];
  // Reading the item waits for its text, which depends on the server's answer, much as a real
  // clipboard would.
  const write = vi.spyOn(navigator.clipboard, 'write').mockImplementation(async (items) => {
    for (const item of items) copied.push(await (await item.getType('text/plain')).text());
  });
  await getServer().setConfig({ EnablePublicLink: 'true' });
  await render(footer(testItem('f1')));
  await button('Copy link').click();
  // Checked before the server answers. Browsers may refuse a clipboard write that comes too long
  // after the press, so it must start at once and receive its text later.
  expect(write).toHaveBeenCalledOnce();
  await answer('/files/f1/link', JSON.stringify(body));
  await says(text);
  expect(copied).toEqual(expected);
});
