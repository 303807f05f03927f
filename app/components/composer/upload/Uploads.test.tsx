/*
 * Runs the draft's row of files in a browser, with a test database and an upload call that is
 * replaced. Each replaced call lands in `requests` in the order of starting, and the test itself
 * then reports progress, success or failure through the recorded handlers. `ComposerView` gets its
 * files from the database, so a state seen on screen has passed through the stored draft. The
 * module's variables are shared by the tests and set anew before each one.
 */
import { exists, remove } from '@platform/files/files';
import { ConnectionError } from '@platform/http/connection_error';
import { keepFiles } from '@platform/media/pickers';
import { alertQueue } from '@platform/react_native/alert';
import { useRef } from 'react';
import { TextInput, type TextInputInstance } from 'react-native';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { addFilesToDraft } from '@/actions/local/draft';
import { deleteDraftConfirmation } from '@/actions/local/draft_editing';
import { attachFiles, retryUpload } from '@/actions/remote/draft_upload';
import type { Client } from '@/client/rest/client';
import { GalleryManager } from '@/components/gallery/gallery_manager';
import { openGalleryAtIndex } from '@/components/gallery/open_gallery';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import type { DraftModel } from '@/database/models/draft';
import { observeCanUploadFiles } from '@/database/queries/config';
import { getDraft, getUnsentFiles, queryDraft } from '@/database/queries/draft';
import { withObservables } from '@/hooks/with_observables';
import { getIntlShape } from '@/i18n/messages';
import { DraftUploadManagerSingleton, uploadStateOf } from '@/managers/draft_upload_manager';
import type { ApiFileInfo } from '@/types/file';
import { extractFileInfo } from '@/utils/file/file';
import { cacheFolderOf, deleteFileCache } from '@/utils/file/file_cache';
import { Uploads } from './Uploads';
import { type FileAdder, useDraftFiles } from './use_draft_files';

// Vitest hoists this above the imports, so the components get the mock too. A test can then check
// what the gallery would be opened with.
vi.mock('@/components/gallery/open_gallery', () => ({ openGalleryAtIndex: vi.fn() }));

type Handlers = Parameters<Client['uploadAttachment']>[2];
const place = { serverUrl: SERVER, channelId: 'c', rootId: '' };
const intl = getIntlShape('en');

let server: Awaited<ReturnType<typeof openTestServer>>;
let requests: {
  progress: Handlers['onProgress'];
  complete: Handlers['onComplete'];
  fail: Handlers['onError'];
  cancel: () => void;
}[];
/**
 * Set by `ComposerView` whenever it renders, so a test must call `show` before using it.
 */
let addFiles: FileAdder['addFiles'];
let drawings: number;

beforeEach(async () => {
  server = await openTestServer();
  requests = [];
  drawings = 0;
  vi.spyOn(server.client, 'uploadAttachment').mockImplementation((_file, _channel, handlers) => {
    const { onProgress: progress, onComplete: complete, onError: fail } = handlers;
    // Cancelling reports an error through the same handler as a real failure. A removal that
    // showed this error would thus be noticed by the tests.
    const cancel = vi.fn(() => fail(new Error('cancelled')));
    requests.push({ progress, complete, fail, cancel });
    return cancel;
  });
});
// The manager is one object for all tests, so what a test left in it must go before the next one
// starts.
afterEach(async () => {
  DraftUploadManagerSingleton.reset();
  await server.close();
});

/**
 * A minimal composer: a field to receive the focus, and the row of files. Without a stored draft
 * it shows an empty list.
 */
function ComposerView({ drafts, canUploadFiles }: { drafts: DraftModel[]; canUploadFiles: boolean }) {
  const files = drafts[0]?.files ?? [];
  const handler = useDraftFiles({ channelId: 'c', rootId: '', files, canUploadFiles });
  addFiles = handler.attaching.addFiles;
  drawings++;
  const field = useRef<TextInputInstance>(null);
  const { uploadFileError } = handler;
  return (
    <>
      <TextInput ref={field} />
      <Uploads {...{ ...place, uploadFileError, field }} currentUserId="me" files={files} />
    </>
  );
}
/**
 * Naming the `files` column makes a change inside an existing draft render the view again, not
 * just a draft that appears or goes.
 */
const Composer = withObservables([], ({ database }) => ({
  canUploadFiles: observeCanUploadFiles(database),
  drafts: queryDraft(database, 'c').observeWithColumns(['files']),
}))(ComposerView);

async function show() {
  // A second `spyOn` gives back the spy that is already there, with its earlier calls. They are
  // cleared so that the wait below is for this rendering.
  const listening = vi.spyOn(DraftUploadManagerSingleton, 'registerErrorHandler').mockClear();
  const screen = await render(server.frame(<Composer />));
  await expect.poll(() => listening.mock.calls.length).toBeGreaterThan(0); // a moment after it is drawn
  await expect.element(page.getByTestId('uploads')).toBeInTheDocument();
  return screen;
}

/** Creates files that each contain as many bytes as their name has letters. */
async function pick(...names: string[]) {
  const files = names.map((name) => new File([name], name));
  return extractFileInfo((await keepFiles(files, cacheFolderOf(SERVER))).kept);
}
const stored = async () => (await getDraft(server.database, 'c'))?.files ?? [];
/**
 * The state is the last part of the test id: `uploads.item.running` gives `running`. The order is
 * that of the row.
 */
const states = () =>
  Array.from(document.querySelectorAll<HTMLElement>('[data-testid^="uploads.item"]'), ({ dataset }) =>
    dataset.testid?.split('.').pop(),
  );
/**
 * `exact` is needed because "a.pdf" is also a part of "Remove a.pdf" and "Upload a.pdf again".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const answer = (code: number, data?: unknown) => ({ ok: code < 300, code, data, headers: {} });
const arrival = (id: string) => answer(201, { file_infos: [{ id, name: `${id}.pdf`, extension: 'pdf', size: 5 }] });

test('a file counts as running from the pick until the server’s record is in the draft, however fast that comes', async () => {
  const files = await pick('a.pdf');
  const { clientId, localPath } = files[0] ?? {};
  const seen: string[] = [];
  onTestFinished(DraftUploadManagerSingleton.subscribe(() => seen.push(uploadStateOf({ clientId }))));
  // The fastest possible answer: it arrives before the upload call has even returned its cancel
  // function.
  vi.mocked(server.client.uploadAttachment).mockImplementation((_file, _channel, { onComplete }) => {
    onComplete(arrival('a'));
    return () => {};
  });
  await attachFiles(intl, place, files);
  // The stored record has the server's id next to the `clientId` and `localPath` of the pick.
  await expect.poll(stored).toMatchObject([{ id: 'a', clientId, localPath }]);
  // It is rendered at the beginning and at the end. The view keeps the entry a frame longer than the database.
  await expect.poll(() => seen).toEqual(['running', 'running']);
});

test('progress reaches its preview alone, and the gallery has the sent files only', async () => {
  await show();
  await addFiles(await pick('a.pdf', 'b.pdf'));
  await expect.poll(states).toEqual(['running', 'running']);
  // Counted once both files are on screen, so a later increase could come from the progress only.
  const before = drawings;
  requests[0]?.progress(0.4, 2);
  await expect.element(page.getByRole('progressbar', { name: 'a.pdf' })).toHaveAttribute('aria-valuenow', '40');
  // The bar has shown 40 by now, so the step was really drawn, and the composer wasn't rendered
  // for it.
  expect(drawings).toBe(before);

  requests[1]?.complete(arrival('b'));
  await button('b.pdf').click();
  // The second file of the draft has index 0 here, because the first one is still uploading and
  // has no place in the gallery.
  expect(openGalleryAtIndex).toHaveBeenLastCalledWith('c-uploadedItems-', 0, {
    items: [expect.objectContaining({ id: 'b' })],
    hideActions: true,
  });
  // `contains(null)` is false, so the check also fails if the gallery has no view for its first
  // item.
  expect(
    button('b.pdf')
      .element()
      .contains(GalleryManager.get('c-uploadedItems-').resolveItem(0) ?? null),
  ).toBe(true);
});

// The server's own message is shown if it is a text; an object in its place gives the general
// sentence for the status. A successful status isn't enough: without a record, or with a number as
// its id, the upload counts as failed.
test.each([
  ['Too heavy', answer(413, { message: 'Too heavy' })],
  ['The server couldn’t do this. Please try again later.', answer(502, { message: { text: 'odd' } })],
  ['Received invalid response from the server.', answer(200)],
  ['Received invalid response from the server.', answer(201, { file_infos: [] })],
  ['Received invalid response from the server.', answer(201, { file_infos: [{ id: 7, name: 'a.pdf' }] })],
  ['Cannot connect to the server.', new ConnectionError('connection', 'socket hang up')],
])('"%s" shows under a preview that offers another try, also when the upload began earlier', async (text, outcome) => {
  // The upload starts before there is a view to listen for its errors.
  await attachFiles(intl, place, await pick('a.pdf'));
  await show();
  // An answer with an error status still comes through `complete`; `fail` is for requests that got
  // no answer.
  if (outcome instanceof Error) requests[0]?.fail(outcome);
  else requests[0]?.complete(outcome);
  await expect.element(page.getByRole('alert')).toHaveTextContent(text);
  await button('Upload a.pdf again').click();
  await expect.poll(() => [states(), requests.length]).toEqual([['running'], 2]);
  // It would go by itself after five seconds.
  await expect.poll(() => page.getByRole('alert').query(), { timeout: 2000 }).toBeNull();
  requests[1]?.complete(arrival('a'));
  await expect.poll(states).toEqual(['sent']);
});

test('in a low window, one sees the reason of a failure that came while the row of files was still growing', async () => {
  const { container } = await show();
  Object.assign(container.style, { height: '60px', overflowAnchor: 'none', overflowY: 'auto' }); // as in Safari
  await addFiles(await pick('a.pdf'));
  await expect.poll(() => requests.length).toBe(1);
  requests[0]?.fail(new Error('Offline'));
  await expect.element(page.getByRole('alert')).toBeInTheDocument();
  // The alert can be in the document before the row has its final height. Its position is judged
  // after the growth has had time to end.
  await new Promise((resolve) => setTimeout(resolve, 600));
  await expect.element(page.getByRole('alert')).toBeInViewport({ ratio: 0.9 });
});

test('an upload that ended with the app has failed, and a double tap tries it once', async () => {
  // It has neither a server id nor an upload known to the manager, which is how a draft looks
  // after a restart during an upload.
  const file = { clientId: 'old', localPath: 'file:///cache/a.pdf', name: 'a.pdf', extension: 'pdf', size: 5 };
  await addFilesToDraft({ serverUrl: SERVER, channelId: 'c', rootId: '' }, [file]);
  await show();
  expect(states()).toEqual(['failed']);
  retryUpload(place, file);
  await expect.poll(() => requests.length).toBe(1);
  // This second press comes when the upload has already begun. It must neither start another one
  // nor cancel the first.
  retryUpload(place, file);
  await expect.poll(stored).toMatchObject([{ failed: false }]);
  expect([states(), requests.length]).toEqual([['running'], 1]);
  expect(requests[0]?.cancel).not.toHaveBeenCalled();
});

test.each([
  ['removed', () => button('Remove a.pdf').click()],
  [
    'deleted with its draft',
    () => {
      deleteDraftConfirmation({ intl, ...place });
      // The second button is the one that confirms. If no alert came up, nothing is answered, and
      // the expectations below fail.
      const alert = alertQueue.first();
      if (alert?.buttons[1]) alertQueue.answer(alert, alert.buttons[1]);
    },
  ],
])('a file that is %s stops uploading without a word, and its copy goes', async (_how, removeIt) => {
  await show();
  const files = await pick('a.pdf');
  await addFiles(files);
  await removeIt();
  await expect.poll(() => exists(files[0]?.localPath ?? '')).toBe(false);
  await expect.poll(states).toEqual([]);
  expect(requests[0]?.cancel).toHaveBeenCalledOnce();
  // The cancelled upload has called `fail`, yet no alert is there. The draft itself is gone too,
  // as nothing was left in it.
  expect([await getDraft(server.database, 'c'), page.getByRole('alert').query()]).toEqual([undefined, null]);
});

test('who removes files by keys goes on at the next one, and after the last one in the field', async () => {
  await show();
  await addFiles(await pick('a.pdf', 'b.pdf'));
  await expect.poll(states).toHaveLength(2);
  // Focused by script and pressed by key, because `handOnFocus` acts only if the focus is inside
  // the removed item.
  button('Remove a.pdf').element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(states).toHaveLength(1);
  // `handOnFocus` takes the last button of the next item, which is its remove button and not its
  // preview. After b.pdf there is no next item, so the field is next.
  await expect.element(button('Remove b.pdf')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(states).toEqual([]);
  await expect.element(page.getByRole('textbox')).toHaveFocus();
});

// A pick is refused as a whole: "a" has 1 byte and would fit, but goes with "long", which has 4 of
// at most 3. In the second row both limits are broken, and the one on the number of files is
// reported.
test.each([
  [{ EnableMobileFileUpload: 'false' }, ['a'], 'File uploads from mobile are disabled.'],
  [{ MaxFileSize: '3' }, ['a', 'b', 'c', 'd', 'e', 'long'], 'Uploads limited to 5 files maximum.'],
  [{ MaxFileSize: '3' }, ['a', 'long'], 'Files must be less than 3 B'],
])('with %o, nothing of %j is kept', async (config, names, text) => {
  await server.setConfig(config);
  await show();
  const files = await pick(...names);
  await addFiles(files);
  await expect.element(page.getByRole('alert')).toHaveTextContent(text);
  // The copy made by the picker is deleted as well, or it would stay in the cache with no draft
  // pointing to it.
  expect([await stored(), requests, await exists(files[0]?.localPath ?? '')]).toEqual([[], [], false]);
});

test('files stay, with the reason, while the server takes none', async () => {
  await attachFiles(intl, place, await pick('a'));
  await show();
  requests[0]?.complete(arrival('a'));
  await server.setConfig({ EnableFileAttachments: 'false' });
  // The setting changes while the view is open: the alert comes and goes with it, and the file
  // remains in the draft as sent.
  await expect.element(page.getByRole('alert')).toHaveTextContent('File uploads from mobile are disabled.');
  expect(states()).toEqual(['sent']);
  await server.setConfig({ EnableFileAttachments: 'true' });
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('two quick picks share the free places, and a file of the largest size fits', async () => {
  await server.setConfig({ MaxFileSize: '1' });
  const picks = [await pick('a', 'b', 'c'), await pick('d', 'e', 'f'), await pick('g', 'h')];
  // The calls start together, so each must count the files of those before it. The first takes 3
  // of 5 places, the second would make 6 and is refused whole, and the third fills the last 2.
  // With 1 byte each, the files are exactly as large as allowed.
  await Promise.all(picks.map((files) => attachFiles(intl, place, files)));
  expect([(await stored()).map(({ name }) => name).join(''), requests.length]).toEqual(['abcgh', 5]);
});

test('each error stands for five seconds from its own arrival', async () => {
  await show();
  await addFiles(await pick('a', 'b'));
  // Only the timeouts are faked. `wait` needs real animation frames.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // The two frames before the step let React draw and start its timers; the two after it let the
  // result appear. Without an alert this gives `undefined`.
  const wait = async (ms: number) => {
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
    vi.advanceTimersByTime(ms);
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
    return page.getByRole('alert').query()?.textContent;
  };
  requests[0]?.fail(new Error('Offline'));
  await wait(3000);
  requests[1]?.fail(new Error('Offline'));
  // The second error came at 3000 ms, so the alert still stands at 7999 and is gone at 8000.
  // Counted from the first error, it would have ended at 5000, although both texts are the same.
  expect([await wait(4999), await wait(1)]).toEqual(['Offline', undefined]);
});

test('a sent picture whose copy is gone is shown from the server', async () => {
  const [{ localPath = '' } = {}] = await pick('a.png');
  // The draft below still names this path, so the preview has to find out that the file is missing
  // and turn to the server.
  await remove(localPath);
  await addFilesToDraft({ serverUrl: SERVER, channelId: 'c', rootId: '' }, [
    { id: 'a', clientId: 'a', localPath, name: 'a.png', extension: 'png', size: 5 },
  ]);
  await show();
  await expect.poll(() => document.querySelector('img')?.src).toMatch(/\/relay\/.*files\/a/);
});

test('copies of picked files go with their server’s, but for those that still wait to be uploaded', async () => {
  vi.mocked(server.client.uploadAttachment).mockReturnValue(() => {});
  const [sent, waiting] = (await pick('a.pdf', 'b.pdf')).map(({ localPath }) => localPath);
  const file = (values: Partial<ApiFileInfo>) => ({ name: 'a', extension: 'pdf', size: 1, ...values });
  // The file with an `id` is on the server; the one with just a `clientId` isn't, and its copy is
  // all there is to upload.
  await addFilesToDraft(place, [file({ id: 'a', localPath: sent }), file({ clientId: 'b', localPath: waiting })]);
  const left = () => Promise.all([sent, waiting].map((path = '') => exists(path)));
  // The second argument lists the files to spare. Without it, as further down, the waiting copy is
  // deleted too.
  await deleteFileCache(SERVER, await getUnsentFiles(server.database));
  expect(await left()).toEqual([false, true]);
  await deleteFileCache(SERVER);
  expect(await left()).toEqual([false, false]);
});
