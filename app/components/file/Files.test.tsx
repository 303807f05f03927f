import { exists, remove, write } from '@platform/files/files';
import { saveVideoFrame } from '@platform/media/video_frame';
import type { ComponentProps } from 'react';
import { DeviceEventEmitter } from 'react-native';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openGalleryAtIndex } from '@/components/gallery/open_gallery';
import { failToLoad, openTestServer, SERVER } from '@/components/testing/test_server';
import { whenDrawn } from '@/components/testing/when_drawn';
import { Events } from '@/constants';
import { getFileById, getFilesOfPosts } from '@/database/queries/file';
import { OpenListContext } from '@/hooks/open_list';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { OpenList } from '@/state/open_lists';
import type { ApiFileInfo } from '@/types/file';
import { deleteFileCache } from '@/utils/file/file_cache';
import { pictureAddress } from '@/utils/file/picture_address';
import { glyphCharacter } from '@/utils/theme/icon_font';
import { Files } from './Files';

vi.mock('@/components/gallery/open_gallery', () => ({ openGalleryAtIndex: vi.fn() }));
vi.mock('@platform/media/video_frame', () => ({ saveVideoFrame: vi.fn() }));

let server: Awaited<ReturnType<typeof openTestServer>>;
beforeAll(async () => {
  server = await openTestServer();
});
beforeEach(() => {
  WebsocketManagerSingleton.getConnectedSubject(SERVER).next('not_connected');
  vi.mocked(openGalleryAtIndex).mockClear();
  vi.mocked(saveVideoFrame).mockReset();
});
afterAll(() => server.close());

const TYPES: Record<string, string> = { png: 'image/png', gif: 'image/gif', svg: 'image/svg+xml', mp4: 'video/mp4' };
function file(name: string, values: Partial<ApiFileInfo> = {}): ApiFileInfo {
  const [id, extension = ''] = name.split('.');
  return { id, name, extension, size: 1025, mime_type: TYPES[extension], post_id: 'p', ...values };
}

const PLACE = { postId: 'p', location: 'Channel', isReplyPost: false, layoutWidth: 300 };
const show = (filesInfo: ApiFileInfo[], props: Partial<ComponentProps<typeof Files>> = {}) =>
  render(server.frame(<Files {...PLACE} canDownloadFiles publicLinkEnabled filesInfo={filesInfo} {...props} />));

const route = (path: string) => `${SERVER}/api/v4/files/${path}`;
const sources = () => Array.from(document.querySelectorAll('img'), (img) => img.getAttribute('src'));
const boxes = () =>
  Array.from(document.querySelectorAll('[data-testid=thumbnail]'), (box) => box.getBoundingClientRect());
const sizes = () => boxes().map(({ width, height }) => [Math.round(width), Math.round(height)]);
const comeIntoView = (key = 'Channel-p') => DeviceEventEmitter.emit(Events.ITEM_IN_VIEWPORT, { [key]: true });
const opened = () => vi.mocked(openGalleryAtIndex).mock.calls.map(([, index, { items }]) => ({ index, items }));

test('four of five pictures stand in a row, and the gallery has all files, media first', async () => {
  const names = ['tides.zip', 'a.png', 'b.gif', 'c.svg', 'd.png', 'e.png'];
  const grid = await show(names.map((name) => file(name)));
  expect(sizes()).toEqual(Array(4).fill([69, 69]));
  await grid.getByRole('button', { name: 'd.png' }).getByText('+1').dblClick();
  const uris = [...['a/preview', 'b', 'c', 'd/preview', 'e/preview'].map(route), ''];
  expect(opened().map(({ index, items }) => [index, items.map(({ uri }) => uri)])).toEqual([[3, uris]]);
});

test('every sound has its player, on a line of its own', async () => {
  const names = ['a.wav', 'b.wav', 'c.wav', 'd.wav', 'e.wav', 'f.png'];
  const grid = await show(names.map((name) => file(name, name.endsWith('wav') ? { mime_type: 'audio/wav' } : {})));
  const players = grid.getByRole('group').elements();
  expect(players.map((player) => player.getBoundingClientRect().width)).toEqual(Array(5).fill(window.innerWidth));
});

test.each([
  ['a card after the media', [file('a.zip'), file('b.png')], 'a.zip 1 KB', 1],
  ['a video without public links', [file('b.mp4'), file('a.png')], 'b.mp4 1 KB', 0],
  [
    'the second of two uploads',
    ['a', 'b'].map((id) => file(`${id}.zip`, { id: undefined, clientId: id })),
    'b.zip 1 KB',
    1,
  ],
])('%s opens the gallery at its own page', async (_, files, name, index) => {
  const grid = await show(files, { publicLinkEnabled: false });
  await grid.getByRole('button', { name }).click();
  expect(opened()).toMatchObject([{ index }]);
});

test.each([
  [{ width: 900, height: 600 }, [300, 200]],
  [{ width: 100, height: 60 }, [100, 60]],
  [{ width: 900 }, [48, 48]],
])('a single picture of %o is %o large before it is loaded', async (size, drawn) => {
  await show([file('a.png', size), file('b.pdf')]);
  expect(sizes()).toEqual([drawn]);
});

/** 16,000 × 16,000 points. */
const HUGE_PICTURE = 'UklGRh4AAABXRUJQVlA4TBEAAAAvf/6fDwdQxBJVtf+BiOh/AAA=';

test.each([
  [{ localPath: '/cache/a.png', has_preview_image: true }, ['file:///cache/a.png'], []],
  [{ mini_preview: 'AAAA', has_preview_image: true }, ['data:image/jpeg;base64,AAAA'], [route('a/preview')]],
  [{ has_preview_image: true }, [route('a/thumbnail')], [route('a/preview')]],
  [{ mini_preview: HUGE_PICTURE, has_preview_image: true }, [route('a/thumbnail')], [route('a/preview')]],
  [{ update_at: 7 }, [route('a?7')], []],
])('a picture with %o loads %o, and %o once its post is in view', async (values, first, then) => {
  await show([file('a.png', values)]);
  comeIntoView('Thread-p');
  await new Promise(requestAnimationFrame);
  expect(sources()).toEqual(first.map(pictureAddress));
  comeIntoView();
  await expect.poll(sources).toEqual([...first, ...then].map(pictureAddress));
});

test('a picture that was on screen is loaded whole at once when its row comes back, as long as the list is open', async () => {
  const list = new OpenList();
  const draw = (within: OpenList) =>
    render(
      server.frame(
        <OpenListContext value={within}>
          <Files
            {...PLACE}
            canDownloadFiles
            publicLinkEnabled
            filesInfo={[file('a.png', { has_preview_image: true })]}
          />
        </OpenListContext>,
      ),
    );
  const row = await draw(list);
  comeIntoView();
  await expect.poll(sources).toContain(pictureAddress(route('a/preview')));
  await row.unmount();
  const again = await draw(list);
  expect(sources()).toContain(pictureAddress(route('a/preview')));
  await again.unmount();
  await draw(new OpenList());
  expect(sources()).not.toContain(pictureAddress(route('a/preview')));
});

test('a video in view gets one frame, which the store, the gallery and its next showing have too', async () => {
  vi.mocked(saveVideoFrame).mockImplementation(async (_uri, _time, path) => {
    await write(path, 'frame');
    return { path, width: 1920, height: 1080 };
  });
  // The post was confirmed after the grid has received its file, and has another id now.
  await server.operator.handleFiles({ files: [file('v.mp4', { post_id: 'confirmed' })], prepareRecordsOnly: false });
  const grid = await show([file('v.mp4', { mini_preview: 'AAAA' })]);
  expect([sources(), vi.mocked(saveVideoFrame).mock.calls]).toEqual([[], []]);
  comeIntoView();
  await expect.poll(sources).toHaveLength(1);
  expect(sizes()).toEqual([[300, 300]]);
  const path = vi.mocked(saveVideoFrame).mock.calls[0]?.[2] ?? '';
  await grid.getByRole('button').click();
  expect(opened()).toMatchObject([{ items: [{ posterUri: path, width: window.innerWidth - 60 }] }]);
  const stored = async () => (await getFileById(server.database, 'v'))?.toFileInfo('');
  await expect.poll(stored).toMatchObject({ mini_preview: path, width: 1920, post_id: 'confirmed' });

  await grid.unmount();
  const again = await show([file('v.mp4', await stored())]);
  comeIntoView();
  await again.getByRole('button').click();
  expect([sources(), vi.mocked(saveVideoFrame).mock.calls.length]).toEqual([[pictureAddress(path)], 1]);
  expect(sizes()).toEqual([[300, 169]]);
  await deleteFileCache(SERVER);
  expect(await exists(path)).toBe(false);
});

test("a video that can't be read shows the server's preview", async () => {
  vi.mocked(saveVideoFrame).mockRejectedValue(new Error('no decoder'));
  await show([file('w.mp4')]);
  comeIntoView();
  await expect.poll(sources).toEqual([pictureAddress(route('w/preview'))]);
});

test('a picture whose copy the browser can’t draw shows the server’s preview', async () => {
  await show([file('t.png', { localPath: 'file:///cache/t.tiff', mini_preview: 'AAAA', has_preview_image: true })]);
  comeIntoView();
  failToLoad();
  await expect.poll(sources).toEqual(['data:image/jpeg;base64,AAAA', pictureAddress(route('t/preview'))]);
});

test('a scan that the browser can’t draw is its card, with a preview or among other pictures a tile', async () => {
  const scan = file('scan.tiff', { mime_type: 'image/tiff' });
  const isCard = () => page.getByRole('button', { name: 'scan.tiff 1 KB' }).query() !== null;
  const isTile = () => boxes()[0]?.width !== 0;
  const grid = await show([scan, file('a.zip')]);
  await expect.poll(sources).toEqual([pictureAddress(route('scan'))]);
  failToLoad();
  await expect.poll(sources).toEqual([]);
  expect([isCard(), isTile()]).toEqual([true, false]);

  WebsocketManagerSingleton.getConnectedSubject(SERVER).next('connected');
  await expect.poll(sources).toEqual([pictureAddress(route('scan'))]);
  expect([isCard(), isTile()]).toEqual([true, false]);
  document.querySelector('img')?.dispatchEvent(new Event('load')); // its type was wrong
  await expect.poll(() => [isCard(), isTile()]).toEqual([false, true]);

  await grid.unmount();
  for (const files of [[{ ...scan, has_preview_image: true, mini_preview: 'AAAA' }], [scan, file('a.png')]]) {
    const { unmount } = await show(files);
    expect([isCard(), isTile()]).toEqual([false, true]);
    await unmount();
  }
});

test('a video and a sound that failed are tried again when the connection is back', async () => {
  vi.mocked(saveVideoFrame).mockRejectedValue(new Error('offline'));
  const grid = await show([file('v.mp4'), file('s.wav', { mime_type: 'audio/wav' })]);
  comeIntoView();
  await expect.poll(sources).toHaveLength(1);
  const playable = glyphCharacter('file-video-outline-large'); // a voice recording has no picture either
  const hasFailed = whenDrawn(
    () =>
      grid.getByTestId('broken-thumbnail').query()?.textContent === playable &&
      grid.getByRole('button', { name: 's.wav 1 KB' }).query() !== null,
  );
  failToLoad();
  await hasFailed;
  const load = vi.spyOn(HTMLMediaElement.prototype, 'load');
  WebsocketManagerSingleton.getConnectedSubject(SERVER).next('connected');
  await expect.poll(() => vi.mocked(saveVideoFrame).mock.calls.length).toBe(2);
  await expect.poll(() => load).toHaveBeenCalled();
});

test('a post is read without the local path of a copy that has gone', async () => {
  const localPath = 'file:///cache/kept.png';
  await write(localPath, 'picture');
  await server.operator.handleFiles({ files: [file('k.png', { post_id: 'q', localPath })], prepareRecordsOnly: false });
  const read = async () => (await getFilesOfPosts(server.database, ['q'])).get('q')?.[0]?.localPath;
  expect(await read()).toBe(localPath);
  await remove(localPath);
  expect(await read()).toBe('');
});
