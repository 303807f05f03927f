/*
 * Runs the bookmark editor in a browser against a faked client, file dialog and link lookup, and
 * checks what reaches the server. `beforeEach` clears the two records, `sent` and `uploads`, and
 * sets up answers that succeed; a test then overrides the few it is about. Uploads don't end by
 * themselves: a test ends the latest one with `endUpload`. Most tests open the editor through
 * `open` or `edit`, act through the page and finish with `save`, which also waits for the editor
 * to close.
 */
import type { ClientResponse } from '@platform/http/client_response';
import { ConnectionError } from '@platform/http/connection_error';
import { hasFreshPress } from '@platform/media/fresh_press';
import { pickDocuments } from '@platform/media/pickers';
import { createIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type BookmarkEditorProps, openBookmarkEditor } from '@/components/bookmark/open_editor';
import { fileBookmark, linkBookmark } from '@/components/testing/test_bookmarks';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Preferences, Screens } from '@/constants';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { dismissAllModals, dismissModal } from '@/navigation/navigation';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { fetchOpenGraph } from '@/utils/post/open_graph';
import { getUrlAfterRedirect } from '@/utils/server/redirect';
import { ChannelBookmarkAddOrEdit } from './ChannelBookmarkAddOrEdit';

// With `spy: true` a module keeps its own exports, but each function is wrapped so that a test can
// replace its answer or look at its calls.
vi.mock('@platform/media/fresh_press', { spy: true });
vi.mock('@platform/media/pickers', { spy: true });
vi.mock('@/utils/post/open_graph', { spy: true });
vi.mock('@/utils/server/redirect', { spy: true });

/**
 * Stands in for the emoji picker. It has one button, which reports `anchor` and then closes the
 * picker, so a test needs just two clicks to choose an emoji.
 */
function AnchorPicker({ onEmojiPress }: { onEmojiPress: (emoji: string) => void }) {
  const pick = () => {
    onEmojiPress('anchor');
    void dismissModal();
  };
  return <Pressable role="button" aria-label="Anchor" onPress={pick} style={{ flex: 1 }} />;
}

const { getServer, show } = openTestPostScreens({
  [Screens.CHANNEL_BOOKMARK]: ChannelBookmarkAddOrEdit,
  [Screens.EMOJI_PICKER]: AnchorPicker,
});
const intl = createIntl({ locale: 'en', onError: () => {} });

/**
 * The bookmarks that the client was asked to create or update, in order. A request that a test
 * makes fail isn't recorded.
 */
let sent: Partial<ApiChannelBookmark>[];
/**
 * One entry for each upload started, with the means to answer it and whether it was cancelled.
 */
let uploads: { answer: (response: ClientResponse) => void; isCancelled: boolean }[];

beforeEach(async () => {
  vi.resetAllMocks();
  sent = [];
  uploads = [];
  const { client } = getServer();
  // `push` returns the new length, so the first saved bookmark comes back as `Saved 1` and the
  // second as `Saved 2`.
  const keep = (bookmark: Partial<ApiChannelBookmark>) => linkBookmark(`Saved ${sent.push(bookmark)}`);
  vi.spyOn(client, 'getChannelBookmarksForChannel').mockResolvedValue([]);
  vi.spyOn(client, 'createChannelBookmark').mockImplementation(async (_, bookmark) => keep(bookmark));
  vi.spyOn(client, 'updateChannelBookmark').mockImplementation(async (_, bookmark) => ({ updated: keep(bookmark) }));
  // Each upload reports half its progress at once, which is why tests wait for `Uploading...
  // (50%)`, and then hangs until it is answered. The returned function is the one that cancels; it
  // changes the recorded object itself, so `uploads` shows the cancellation.
  vi.spyOn(client, 'uploadAttachment').mockImplementation((_file, _channel, { onProgress, onComplete }) => {
    const upload = { answer: onComplete, isCancelled: false };
    uploads.push(upload);
    onProgress(0.5, 2);
    return () => void Object.assign(upload, { isCancelled: true });
  });
  // With a fresh press, an editor for a new file opens its dialog at once, so a test has to call
  // `pickNext` before `open`.
  vi.mocked(hasFreshPress).mockReturnValue(true);
  vi.mocked(fetchOpenGraph).mockResolvedValue({});
  // The screens come last, when the client's methods have already been replaced.
  await show();
});

const field = (name: string) => page.getByRole('textbox', { name });
const sees = (text: string) => expect.element(page.getByText(text)).toBeVisible();
const isClosed = () => expect.element(button('Save')).not.toBeInTheDocument();
const cannotSave = () => expect.element(button('Save')).toBeDisabled();
/**
 * Queues the answer to one dialog. Called without names it gives an empty list, which stands for a
 * cancelled dialog. Each file holds `data`, so its size is 4 bytes.
 */
const pickNext = (...names: string[]) =>
  vi.mocked(pickDocuments).mockResolvedValueOnce(names.map((name) => new File(['data'], name, { type: 'image/png' })));
/**
 * Answers the latest upload. The id of the uploaded file equals its name, so a test can recognise
 * it in `file_id`.
 */
const endUpload = (code: number, name = '') =>
  uploads.at(-1)?.answer({ code, ok: true, headers: {}, data: { file_infos: [{ id: name, name, extension: 'png' }] } });

const open = (props: Pick<BookmarkEditorProps, 'type'> & Partial<BookmarkEditorProps>) =>
  openBookmarkEditor(intl, Preferences.THEMES.denim, { channelId: 'c1', ownerId: 'me', ...props });
/**
 * The editor takes the file as a separate prop, so it is split off from the bookmark.
 */
const edit = ({ file, ...bookmark }: ApiChannelBookmark) => open({ bookmark, file, type: bookmark.type });

async function save() {
  await userEvent.click(button('Save'));
  // The wait matters: a test that looked at `sent` straight after the click could be ahead of the
  // request.
  await isClosed();
}

test('an edit can be saved only while it has a title and differs, and sends only what differs', async () => {
  const bookmark = linkBookmark('Tides');
  await edit(bookmark);
  await cannotSave();
  // Each round first makes the button enabled, so that its being disabled afterwards can only come
  // from the new title: first a blank one, then the original.
  for (const title of [' ', 'Tides']) {
    await field('Title').fill('Ebb');
    await expect.element(button('Save')).toBeEnabled();
    await field('Title').fill(title);
    await cannotSave();
  }
  await field('Title').fill('Ebb');
  await save();
  // `toEqual` also fails on extra fields, which proves that the unchanged address isn't sent
  // along.
  expect(sent).toEqual([{ id: bookmark.id, channel_id: bookmark.channel_id, display_name: 'Ebb' }]);
});

test('an address that is unchecked or refused can’t be saved, and the answer to an older one is dropped', async () => {
  let answerSlowly: ((target: { url: string }) => void) | undefined;
  vi.mocked(getUrlAfterRedirect).mockImplementation(async (text, useHttp) => {
    // This lookup stays open until the test calls `answerSlowly`, so its answer can be made to
    // arrive after that of a newer address.
    if (text === 'slow.example') return new Promise((resolve) => (answerSlowly = resolve));
    return text === 'plain.example' && useHttp ? { url: 'http://plain.example/' } : { error: 'nobody' };
  });
  await edit(linkBookmark('Tides'));
  await field('Link').fill('slow.example');
  await field('Title').fill('Ebb');
  // Enter starts the check without the pause after typing.
  await userEvent.type(field('Link'), '{Enter}');
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  await cannotSave();

  await field('Link').fill('nobody.example');
  await sees('Please enter a valid link');
  await field('Title').fill('Flood');
  answerSlowly?.({ url: 'https://slow.example' });
  // The call shows that the late answer has got as far as the page's metadata. Without this wait
  // the checks below could pass simply because the answer hadn't been handled yet.
  await expect.poll(() => vi.mocked(fetchOpenGraph)).toHaveBeenCalled();
  await field('Link').click();
  await expect.element(field('Title')).toHaveValue('Flood');
  await cannotSave();

  await field('Link').fill('plain.example');
  await save();
  // The new address replaces the typed title `Flood`. No page title was found, so the bookmark is
  // named `plain.example`, without the scheme.
  expect(sent).toMatchObject([{ id: 'b-Tides', link_url: 'http://plain.example/', display_name: 'plain.example' }]);
});

test.each([
  ['tls', 'A secure connection to this server isn’t possible.'],
  ['refused', 'Please enter a valid link'],
] as const)('who types https:// doesn’t get http:// instead (%s)', async (kind, text) => {
  vi.mocked(getUrlAfterRedirect).mockImplementation(async (_, options) =>
    options?.useHttp ? { url: 'http://plain.example' } : { error: new ConnectionError(kind, 'No https') },
  );
  await open({ type: 'link' });
  await field('Link').fill('https://plain.example');
  await sees(text);
  await expect.element(button('Save')).toBeDisabled();
  await field('Link').fill('plain.example');
  await expect.element(button('Save')).toBeEnabled();
});

test.each([
  ['"go"', 'host', () => userEvent.type(field('Link'), '{Enter}')],
  ['the next connection', 'offline', () => WebsocketManagerSingleton.getConnectedSubject(SERVER).next('connected')],
] as const)('without a connection a link isn’t called invalid, and %s checks it again', async (_, kind, checkAgain) => {
  // Both kinds of error have to show the same message about the connection, though one row is then
  // solved by Enter and the other by the websocket reporting a connection.
  vi.mocked(getUrlAfterRedirect).mockResolvedValue({ error: new ConnectionError(kind, 'There is no connection') });
  await open({ type: 'link' });
  await field('Link').fill('a.example');
  await sees('No internet connection');
  vi.mocked(getUrlAfterRedirect).mockResolvedValue({ url: 'https://a.example' });
  await checkAgain();
  await expect.element(button('Save')).toBeEnabled();
});

test('an editor that was carried off holds its title, or else checks its address, when it opens again', async () => {
  vi.mocked(getUrlAfterRedirect).mockResolvedValue({ url: 'https://a.example' });
  await open({ type: 'link' });
  await field('Link').fill('a.example');
  // Closing all modals doesn't go through the editor's own closing, so the values are kept. The
  // next editor finds an address that wasn't checked and does so by itself, which gives it a
  // title.
  await dismissAllModals();
  await open({ type: 'link' });
  await expect.element(field('Title')).toHaveValue('a.example');
  await field('Title').fill('Anchor');
  await dismissAllModals();
  // This time a title was typed, and `Anchor` has to survive instead of being replaced by one made
  // from the address.
  await open({ type: 'link' });
  await save();
  expect(sent).toMatchObject([{ link_url: 'https://a.example', display_name: 'Anchor' }]);
});

test('an edited title that was carried off doesn’t bring back the link that somebody has replaced meanwhile', async () => {
  const bookmark = linkBookmark('Tides');
  await edit(bookmark);
  await field('Title').fill('Ebb');
  await dismissAllModals();
  // The same bookmark opens with another address, as if somebody had changed it. Only the title
  // was edited here, so only the title may be restored and sent.
  await edit({ ...bookmark, link_url: 'https://new.example' });
  await expect.element(field('Link')).toHaveValue('https://new.example');
  await save();
  expect(sent).toEqual([{ id: bookmark.id, channel_id: bookmark.channel_id, display_name: 'Ebb' }]);
});

test('a bookmark that the server refused stays in its form, and goes out once at a double tap', async () => {
  vi.mocked(getUrlAfterRedirect).mockResolvedValue({ url: 'https://a.example' });
  vi.mocked(fetchOpenGraph).mockResolvedValue({ title: 'A', imageURL: 'https://a.example/a.png' });
  // Only the first request fails. It never gets to `keep`, so it leaves nothing in `sent`.
  vi.mocked(getServer().client.createChannelBookmark).mockRejectedValueOnce(new Error('Not now'));
  await open({ type: 'link' });
  await field('Link').fill('a.example');
  await userEvent.click(button('Save'));
  await sees('Error adding bookmark');
  await userEvent.click(button('OK'));
  await expect.element(field('Title')).toHaveValue('A');
  await field('Title').fill('Anchor');
  await userEvent.dblClick(button('Save'));
  await isClosed();
  // The array has to match in length too, so a second request from the double click would fail the
  // test.
  expect(sent).toMatchObject([{ owner_id: 'me', display_name: 'Anchor', image_url: 'https://a.example/a.png' }]);
});

test('a replacement can be saved only once it has arrived, and a cancelled dialog keeps what was there', async () => {
  await edit(fileBookmark('old.png'));
  await field('Title').fill('Pier');
  // The button named `Remove old.png` opens the file dialog; as this one is cancelled, the old
  // file and the typed title have to stay.
  pickNext();
  await userEvent.click(button('Remove old.png'));
  await expect.element(field('Title')).toHaveValue('Pier');

  pickNext('new.png');
  await userEvent.click(button('Remove old.png'));
  await sees('Uploading... (50%)');
  await field('Title').fill('Quay');
  await cannotSave();
  // The answer has a file in it, but its code is 200 and the upload counts as failed. The retry
  // below is answered with 201 and succeeds.
  endUpload(200, 'new.png');
  await sees('Error uploading file. Please try again.');
  await cannotSave();

  await userEvent.click(button('Upload new.png again'));
  await sees('Uploading... (50%)');
  endUpload(201, 'new.png');
  await save();
  // One upload for the first attempt and one for the retry.
  expect(uploads).toHaveLength(2);
  expect(sent).toMatchObject([{ id: 'b-old.png', file_id: 'new.png' }]);
});

test('a chosen emoji outlasts a failed upload and its retry', async () => {
  pickNext('pier.png');
  await open({ type: 'file' });
  await sees('Uploading... (50%)');
  // After the failure the form holds the picked file without an id, so the icon can already be
  // chosen although nothing can be saved.
  endUpload(500);
  await userEvent.click(button('Add emoji'));
  await userEvent.click(button('Anchor'));
  await userEvent.click(button('Upload pier.png again'));
  await sees('Uploading... (50%)');
  endUpload(201, 'pier.png');
  await save();
  expect(sent).toMatchObject([{ file_id: 'pier.png', emoji: 'anchor' }]);
});

test('an upload ends when another file is picked and when the editor closes, not at a cancelled dialog', async () => {
  const cancelled = () => uploads.map(({ isCancelled }) => isCancelled);
  pickNext('first.png');
  await open({ type: 'file' });
  // This dialog is cancelled, and the first upload has to go on.
  pickNext();
  await userEvent.click(button('Remove first.png'));
  expect(cancelled()).toEqual([false]);
  pickNext('second.png');
  await userEvent.click(button('Remove first.png'));
  // Starting the second upload cancels the first, and closing the editor below cancels the second.
  await expect.poll(cancelled).toEqual([true, false]);
  await dismissModal();
  await expect.poll(cancelled).toEqual([true, true]);
});

test('without a fresh press a button opens the first dialog, whose cancelling closes the editor', async () => {
  vi.mocked(hasFreshPress).mockReturnValue(false);
  // The queued cancellation isn't used up on opening, because without a fresh press no dialog
  // appears. The button's dialog is then the first one, so cancelling it closes the editor.
  pickNext();
  await open({ type: 'file' });
  await userEvent.click(button('Attach a file'));
  await isClosed();
});

test('a file that is too large isn’t even uploaded, nor offered for another try', async () => {
  // The picked file has 4 bytes, one more than this limit.
  await getServer().setConfig({ MaxFileSize: '3' });
  pickNext('pier.png');
  await open({ type: 'file' });
  await sees('Files must be less than 3 B');
  await cannotSave();
  expect(uploads).toEqual([]);
  // `query` looks just once and gives null if there is no such button; the warning awaited above
  // shows that the card has already been drawn.
  expect(button('Upload pier.png again').query()).toBeNull();
});
