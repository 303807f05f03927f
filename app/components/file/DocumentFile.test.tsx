/*
 * These tests press a PDF's card in `File` and follow the document from the download to the
 * viewer. The client's `download` is replaced by a real transfer task that waits until the test
 * finishes or fails it, so each test decides what happens meanwhile. The viewer and the alerts are
 * spies, read through `viewed` and `alerts`. `list` plays the list around the card: whether it
 * still holds the file or its post decides if a finished download may open once the row has gone.
 * Openings, cached files and spies would outlast a test, so they are renewed around each one.
 */
import { exists, write } from '@platform/files/files';
import { startTransfer } from '@platform/http/transfer_task';
import { Turns } from '@platform/http/turns';
import { FileViewer } from '@platform/media/file_viewer';
import { DOUBLE_TAP_MS } from '@platform/react_native/taps';
import { Alert } from 'react-native';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { includesPost } from '@/components/post_list/list_items';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { prepareAsDeleted } from '@/database/operator/post_deletion';
import { newPost, save } from '@/database/testing/test_database';
import { OpenListContext } from '@/hooks/open_list';
import { OpenList, OpenLists } from '@/state/open_lists';
import type { ApiFileInfo } from '@/types/file';
import { getLocalFilePathFromFile } from '@/utils/file/file';
import { deleteFileCache } from '@/utils/file/file_cache';
import { File } from './File';
import { openings } from './use_download_file_and_preview';

/**
 * The percent sign in the name isn't a valid URL escape, so the test would notice if a step on the
 * way decoded the name.
 */
const PLAN = { id: 'f1', name: '50%.pdf', extension: 'pdf', size: 9, mime_type: 'application/pdf' };
/**
 * Where the fetched copy ends up. Tests look here to see whether a download was completed, or
 * write here to skip the download.
 */
const CACHED = getLocalFilePathFromFile(SERVER, PLAN);

let server: Awaited<ReturnType<typeof openTestServer>>;
/** The downloads that were started, which the test finishes. */
let list: OpenList;
/**
 * One entry for each transfer in the order of their start, so `downloads[1]` belongs to the second
 * one. Its length shows whether a press has fetched anew.
 */
let downloads: { finish: () => void; fail: (error: Error) => void }[];

beforeAll(async () => {
  server = await openTestServer();
});
beforeEach(async () => {
  downloads = [];
  list = new OpenList();
  OpenLists.enter('list', list);
  // The openings belong to the module, not to a row, so one left by an earlier test could affect
  // the next press.
  openings.reset();
  await deleteFileCache(SERVER);
  vi.spyOn(Alert, 'alert').mockReturnValue();
  // Acts as if the user closed the viewer at once, so that the opening ends and the next press
  // counts.
  vi.spyOn(FileViewer, 'open').mockImplementation(async (_, options) => options?.onDismiss?.());
  vi.spyOn(server.client.apiClient, 'download').mockImplementation((_, path) =>
    startTransfer(
      60_000,
      { signal: new AbortController().signal, turns: new Turns(() => 1) },
      async (signal, onProgress) => {
        // Stays open until the test settles it or the transfer is aborted. An abort rejects with
        // the signal's own reason, so that a cancelled download can be told from a failed one.
        await new Promise<void>((finish, fail) => {
          downloads.push({ finish, fail });
          signal.onabort = () => fail(signal.reason);
          // Reports 1 of 4 bytes, which the bar shows as 25.
          setTimeout(() => onProgress(1, 4));
        });
        // Runs only after `finish`, so a file in the cache proves that the download was completed.
        await write(path, 'plan');
        return { code: 200, ok: true, headers: {}, data: { path } };
      },
    ),
  );
});
afterEach(() => vi.restoreAllMocks());
afterAll(() => server.close());

/**
 * The gallery must never open for a document, so `onPress` fails the test. The card's first button
 * is the icon and the last one the name, and both must act alike.
 */
async function show({ file = PLAN, canDownloadFiles = true }: { file?: ApiFileInfo; canDownloadFiles?: boolean } = {}) {
  const props = { file, canDownloadFiles, index: 0, galleryIdentifier: 'g', publicLinkEnabled: true };
  const drawn = <File {...props} onPress={() => expect.unreachable('the gallery')} />;
  const card = await render(server.frame(<OpenListContext value={list}>{drawn}</OpenListContext>));
  const [icon, name] = [card.getByRole('button').first(), card.getByRole('button').last()];
  return { card, icon, name, bar: card.getByRole('progressbar') };
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const alerts = () => vi.mocked(Alert.alert).mock.calls.map(([title]) => title);
/**
 * Leaves out the other options, such as `onDismiss`, which is a function and hard to compare.
 */
const viewed = () => vi.mocked(FileViewer.open).mock.calls.map(([path, options]) => [path, options?.displayName]);

test('a double tap fetches the document, another press cancels in silence, and once fetched it opens from the cache', async () => {
  const { icon, name, bar } = await show();
  // With the clock held at 0, the second click falls into the time of a double tap and must not
  // cancel the download. One millisecond past that limit, a press counts on its own and does
  // cancel.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  await name.click();
  await expect.element(bar).toHaveAttribute('aria-valuenow', '25');
  await name.click();
  await expect.element(bar).toBeInTheDocument();
  clock.mockReturnValue(DOUBLE_TAP_MS + 1);
  await icon.click();
  await expect.element(bar).not.toBeInTheDocument();

  await icon.click();
  await expect.poll(() => downloads).toHaveLength(2);
  downloads[1]?.finish();
  await expect.poll(viewed).toEqual([[CACHED, '50%.pdf']]);
  await name.click();
  await expect.poll(viewed).toHaveLength(2);
  // The second opening added no download, and the cancelled one caused no alert.
  expect([downloads.length, alerts(), bar.query()]).toEqual([2, [], null]);
});

test('a download that fails says so, and can be tried again', async () => {
  const { name, bar } = await show();
  await name.click();
  await expect.element(bar).toBeInTheDocument();
  downloads[0]?.fail(new Error('cut'));
  await expect.poll(alerts).toEqual(['Download failed']);
  await name.click();
  await expect.poll(() => downloads).toHaveLength(2);
  downloads[1]?.finish();
  await expect.poll(viewed).toHaveLength(1);
});

test('nothing opens for somebody who has left, but the file is cached', async () => {
  const { card, name, bar } = await show();
  await name.click();
  await expect.element(bar).toBeInTheDocument();
  await card.unmount();
  downloads[0]?.finish();
  // Nothing on the page tells that the download has ended, so the test waits for the file before
  // it checks that no viewer was opened.
  await expect.poll(() => exists(CACHED)).toBe(true);
  expect(viewed()).toEqual([]);
});

// Each case ends the download in one way and names the expected number of openings and the alerts.
test.each<[string, (download?: (typeof downloads)[number]) => unknown, unknown[]]>([
  ['opens', (download) => download?.finish(), [1, []]],
  ['tells that it failed', (download) => download?.fail(new Error('cut')), [0, ['Download failed']]],
])('a document whose row a list has taken away %s', async (_, end, told) => {
  // The list still holds the file, so the missing row doesn't mean that the user has left.
  list.holdsFile = () => true;
  const { card, name, bar } = await show();
  await name.click();
  await expect.element(bar).toBeInTheDocument();
  await card.unmount();
  end(downloads[0]);
  await expect.poll(() => [viewed().length, alerts()]).toEqual(told);
});

test('a document whose message was deleted meanwhile stays closed', async () => {
  const post = newPost(server.database, 'p1');
  await save(server.database, post);
  // Asks the real `includesPost` about the post, so that its deletion in the database changes the
  // list's answer.
  list.holdsPost = (id) => includesPost([post], id);
  const { card, name, bar } = await show({ file: { ...PLAN, post_id: 'p1' } });
  await name.click();
  await expect.element(bar).toBeInTheDocument();
  await card.unmount();
  await save(server.database, prepareAsDeleted(post));
  downloads[0]?.finish();
  await expect.poll(() => exists(CACHED)).toBe(true);
  expect(viewed()).toEqual([]);
});

// The second row belongs to the same document, so it must show the running download and be able to
// cancel it. After the list has let go of the file, a new row shows no bar, although the transfer
// goes on. A press there joins that transfer instead of starting a third one, and the document
// opens once.
test('a download is cancelled by any row of its document, and after a return to the list it is awaited again', async () => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  const press = async (row: Awaited<ReturnType<typeof show>>) => {
    // Moves the held clock past the double-tap limit before each press, so that none is taken for
    // the second half of a double tap.
    clock.mockReturnValue(clock() + DOUBLE_TAP_MS + 1);
    await row.name.click();
  };
  list.holdsFile = () => true;
  const row = await show();
  await press(row);
  await expect.element(row.bar).toBeInTheDocument();
  await row.card.unmount();
  const other = await show();
  await expect.element(other.bar).toBeInTheDocument();
  await press(other);
  await expect.element(other.bar).not.toBeInTheDocument();

  await press(other);
  await expect.poll(() => downloads).toHaveLength(2);
  await other.card.unmount();
  list.holdsFile = () => false;
  const later = await show();
  expect(later.bar.query()).toBeNull();
  await press(later);
  await expect.element(later.bar).toBeInTheDocument();
  downloads[1]?.finish();
  await expect.poll(viewed).toHaveLength(1);
  expect([downloads.length, alerts()]).toEqual([2, []]);
});

test('whoever taps again before the browser shows the download saves a document once', async () => {
  const saved = new Promise<void>((resolve) =>
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(resolve),
  );
  vi.mocked(FileViewer.open).mockReset();
  await write(CACHED, 'plan');
  const { name } = await show();
  // Sends the event directly, so that the moment of each tap depends only on the waits below.
  const tap = () => name.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  tap();
  await saved;
  await wait(100);
  tap();
  await wait(1600);
  tap();
  // Leaves time for a second opening to show up, since its absence is what the test checks.
  await wait(1000);
  expect(viewed()).toHaveLength(1);
  await vi.mocked(FileViewer.open).mock.results[0]?.value; // or it would end during another test
});

test('nothing is fetched where downloads are off', async () => {
  const { icon, name } = await show({ canDownloadFiles: false });
  await icon.click();
  await name.click();
  expect([alerts(), downloads]).toEqual([['Download disabled', 'Download disabled'], []]);
});

test("a document that can't be shown loses its cached copy, never the file that was picked", async () => {
  const localPath = 'file:///cache/picked/plan.pdf';
  // Both copies exist beforehand, so the test can tell which one is opened and which one is
  // deleted: the picked file is preferred for viewing, but only the cached copy may go.
  await Promise.all([write(localPath, 'mine'), write(CACHED, 'plan')]);
  vi.mocked(FileViewer.open).mockRejectedValue(new Error('no viewer'));
  const { name } = await show({ file: { ...PLAN, localPath } });
  await name.click();
  await expect.poll(() => exists(CACHED)).toBe(false);
  expect(Alert.alert).toHaveBeenCalledWith('Open Document failed', expect.stringContaining('PDF'), [{ text: 'OK' }]);
  expect([viewed()[0]?.[0], await exists(localPath)]).toEqual([localPath, true]);
});
