/*
 * These tests run the audio row of `File` in a real browser against a test server, with silent WAV
 * files made on the spot. `show` draws a row inside a pressable post, and the tests then press,
 * drag and type on it as a user would. The element that sounds is on no page, so `player` finds it
 * through the spy on `play`, which lets the real call through. Sounds live in `SoundsSingleton`
 * and outlast their rows, so it is reset after each test.
 */
import { Pressable } from 'react-native';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { includesPost } from '@/components/post_list/list_items';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import type { PostModel } from '@/database/models/post';
import { prepareAsDeleted } from '@/database/operator/post_deletion';
import { newPost, save } from '@/database/testing/test_database';
import { useOpenList } from '@/hooks/open_list';
import { SoundsSingleton } from '@/managers/sounds';
import type { ApiFileInfo } from '@/types/file';
import { File } from './File';

let server: Awaited<ReturnType<typeof openTestServer>>;
const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
/** What sounds, or did so last. No page shows it. */
const player = () => play.mock.contexts.at(-1) as HTMLMediaElement;
beforeAll(async () => {
  server = await openTestServer();
});
afterEach(SoundsSingleton.reset);
afterAll(() => server.close());

/** Returns a silent WAV file with 4,000 samples per second and one byte per sample. */
function silence(seconds: number) {
  // One second takes 4,000 bytes, so `silence(101)` holds 404,000 bytes of samples and lasts 1:41.
  const bytes = seconds * 4000;
  // WAV numbers are little-endian. `Uint32Array` uses the byte order of the machine, which is the
  // same on common hardware.
  const longs = (...values: number[]) => new Uint32Array(values);
  // Two of these numbers each pack a pair of 16-bit fields, the low half first: 0x10001 is format
  // 1 (PCM) with 1 channel, and 0x80001 is 1 byte per frame with 8 bits per sample. The leading 16
  // is the size of this chunk.
  const format = longs(16, 0x10001, 4000, 4000, 0x80001);
  // The size after "RIFF" leaves out the first 8 bytes: 4 for "WAVE", 24 for the format chunk and
  // 8 for the head of the data chunk make the 36 that is added. Samples of 8 bits are unsigned, so
  // silence is the middle value 128, not 0.
  return new Blob([
    'RIFF',
    longs(bytes + 36),
    'WAVEfmt ',
    format,
    'data',
    longs(bytes),
    new Uint8Array(bytes).fill(128),
  ]);
}

/**
 * The URI is an object URL, so the browser reads the blob itself. `values` come last and can
 * override each default.
 */
const fileOf = (content: Blob, values: Partial<ApiFileInfo> = {}) => ({
  ...{ name: 'bells.wav', extension: 'wav', size: content.size, uri: URL.createObjectURL(content) },
  ...values,
});

async function show(file: ApiFileInfo, { inViewPort = true } = {}) {
  // `onPostPress` shows whether a press has leaked through the row to the post around it.
  const [onPostPress, onOpen] = [vi.fn(), vi.fn()];
  const post = (
    <Pressable onPress={onPostPress}>
      <File
        {...{ file, inViewPort }}
        index={2}
        galleryIdentifier=""
        onPress={onOpen}
        canDownloadFiles
        publicLinkEnabled
      />
    </Pressable>
  );
  const row = await render(server.frame(post));
  return { row, onPostPress, onOpen, bar: row.getByRole('slider') };
}

/**
 * Matches the labels "Play" and "Pause" in document order, so that one array tells the state of
 * all rows.
 */
const buttons = () => Array.from(document.querySelectorAll('[aria-label^=P]'), ({ ariaLabel }) => ariaLabel);

// The click on the middle of the bar comes before the first play, so the place must be kept until
// then: half of 101 seconds is 50.5, shown as 0:50. The arrow key moves the bar from 50 to 55
// percent. The play button lies left of the bar, so a drag to it ends at 0.
test('it shows its length, seeks by a tap, a drag and a key, and keeps all that from its post', async () => {
  const { row, bar, onPostPress } = await show(fileOf(silence(101)));
  await row.getByText('1:41').click();
  await bar.click();
  await expect.element(row.getByText('0:50')).toBeVisible();
  await row.getByRole('button', { name: 'Play' }).click();
  expect(player().currentTime).toBeCloseTo(50.5, 0);
  await row.getByRole('button', { name: 'Pause' }).click();
  bar.element().focus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(bar).toHaveAttribute('aria-valuenow', '55');
  await userEvent.dragAndDrop(bar, row.getByRole('button', { name: 'Play' }));
  await expect.element(row.getByText('0:00')).toBeVisible();
  expect(player().currentTime).toBe(0);
  expect(onPostPress).not.toHaveBeenCalled();
});

test('the bar shows the share that was played, and at the end all is as at the start', async () => {
  const { row, bar } = await show(fileOf(silence(1000)));
  await expect.element(row.getByText('16:40')).toBeVisible();
  await row.getByRole('button', { name: 'Play' }).click();
  await expect.element(row.getByRole('button', { name: 'Pause' })).toBeVisible();
  player().currentTime = 250;
  await expect.element(bar).toHaveAttribute('aria-valuenow', '25');
  // Leaves a tenth of a second to play, so that the browser itself reports the end.
  player().currentTime = 999.9;
  await expect.element(row.getByRole('button', { name: 'Play' })).toBeVisible();
  await expect.element(bar).toHaveAttribute('aria-valuenow', '0');
});

// The place is set to 30 seconds while no row is drawn, and both later rows must show it. The one
// with an additional `id` still counts as the same sound, as it would after an upload. Playing
// another file pauses this one in both rows, and the next press resumes it at 30 seconds or later
// instead of at the start.
test('it goes on without its row, is the same in each, and waits at its place for another one', async () => {
  const [memo, other] = [fileOf(silence(60), { clientId: 'draft' }), fileOf(silence(60))];
  const first = await show(memo);
  await first.row.getByRole('button', { name: 'Play' }).click();
  await first.row.unmount();
  player().currentTime = 30;
  await show(memo);
  await show({ ...memo, id: 'uploaded' });
  expect(buttons()).toEqual(['Pause', 'Pause']);
  await expect.poll(() => page.getByText('0:30').elements()).toHaveLength(2);
  await show(other);
  await page.getByRole('button', { name: 'Play' }).click();
  expect(buttons()).toEqual(['Play', 'Play', 'Pause']);
  await page.getByRole('button', { name: 'Play' }).first().click();
  await expect.poll(buttons).toEqual(['Pause', 'Pause', 'Play']);
  expect(player().currentTime).toBeGreaterThanOrEqual(30);
});

test('it ends with the list in which its message stands, unless another one has it too, and with the message', async () => {
  // `post_id` ties the sound to the message "sent", which the lists below are asked about.
  const memo = fileOf(silence(60), { id: 'memo', post_id: 'sent' });
  const posts = [newPost(server.database, 'sent')];
  await save(server.database, ...posts);
  await server.operator.handleFiles({ files: [{ ...memo, post_id: 'sent' }], prepareRecordsOnly: false });
  const listed = (name: string) => render(server.frame(<OpenPosts name={name} posts={posts} />));
  const isHeard = () => !player().paused;
  const [channel, thread] = [await listed('channel'), await listed('thread')];
  // This row stays drawn through the whole test, so when the sound stops, the cause is a list or
  // the message, not the row.
  const { row } = await show(memo);
  await row.getByRole('button', { name: 'Play' }).click();
  await thread.unmount();
  expect(isHeard()).toBe(true);
  await channel.unmount();
  expect(isHeard()).toBe(false);

  const saved = await listed('saved');
  await row.getByRole('button', { name: 'Play' }).click();
  // A list that stays open but no longer holds the message counts as one that was left.
  await saved.rerender(server.frame(<OpenPosts name="saved" posts={[]} />));
  expect(isHeard()).toBe(false);

  await listed('channel');
  await row.getByRole('button', { name: 'Play' }).click();
  await new Promise((resolve) => setTimeout(resolve, 700)); // a message that has just been sent may be replaced
  expect(isHeard()).toBe(true);
  await save(server.database, ...posts.map(prepareAsDeleted));
  await expect.poll(isHeard).toBe(false);
});

test('a row that hasn’t been on screen loads nothing', async () => {
  // Clears the calls so that only loads from this test count.
  const load = vi.spyOn(HTMLMediaElement.prototype, 'load').mockClear();
  const memo = fileOf(silence(60));
  const { row } = await show(memo, { inViewPort: false });
  await expect.element(row.getByText('0:00')).toBeVisible();
  expect(load).not.toHaveBeenCalled();
  await show(memo);
  // Both rows get the length, although the first is still off screen, because they share the state
  // of one sound.
  await expect.poll(() => page.getByText('1:00').elements()).toHaveLength(2);
});

test('a sound that plays stays one, though reading its length has failed', async () => {
  const memo = fileOf(silence(60));
  // Off screen, the row doesn't read the length itself, so the only reading is the failing one
  // below.
  const { row } = await show(memo, { inViewPort: false });
  const gone = { ...memo, uri: 'blob:gone' };
  // The reading runs under the key of `memo` but with a URI that leads nowhere. The sound starts
  // before the reading has failed, and the late failure must not replace the player with the card.
  const reading = SoundsSingleton.readLength(SoundsSingleton.keyOf(SERVER, { ...memo }), gone, () => true);
  SoundsSingleton.toggle(SERVER, memo);
  await reading;
  await expect.element(row.getByRole('button', { name: 'Pause' })).toBeVisible();
});

test("a file that can't be played is the card that opens it", async () => {
  const { row, onOpen } = await show(fileOf(new Blob(['no sound'])));
  await row.getByRole('button', { name: 'bells.wav 8 B' }).click();
  // 2 is the `index` that `show` gives to the file.
  expect(onOpen).toHaveBeenCalledWith(2);
  expect(row.getByRole('button', { name: 'Play' }).query()).toBeNull();
});

/**
 * Stands in for a list on screen: it registers under `name` and answers which posts it holds,
 * without drawing them.
 */
function OpenPosts({ name, posts }: { name: string; posts: readonly PostModel[] }) {
  useOpenList(name, { holdsPost: (id) => includesPost(posts, id) }, posts);
  return null;
}
