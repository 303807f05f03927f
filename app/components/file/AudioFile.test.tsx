import { Pressable } from 'react-native';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { File } from './File';

let server: Awaited<ReturnType<typeof openTestServer>>;
beforeAll(async () => {
  server = await openTestServer();
});
afterAll(() => server.close());

/** Returns a silent WAV file with 4,000 samples per second and one byte per sample. */
function silence(seconds: number) {
  const bytes = seconds * 4000;
  const longs = (...values: number[]) => new Uint32Array(values);
  const format = longs(16, 0x10001, 4000, 4000, 0x80001);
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

async function show(content: Blob) {
  const [onPostPress, onOpen] = [vi.fn(), vi.fn()];
  const file = { name: 'bells.wav', extension: 'wav', size: content.size, uri: URL.createObjectURL(content) };
  const post = (
    <Pressable onPress={onPostPress}>
      <File file={file} index={2} galleryIdentifier="" onPress={onOpen} canDownloadFiles publicLinkEnabled />
    </Pressable>
  );
  const player = await render(server.frame(post));
  return { player, onPostPress, onOpen, bar: player.getByRole('slider') };
}

test('it shows its length, seeks by a tap, a drag and a key, and keeps all that from its post', async () => {
  const { player, bar, onPostPress } = await show(silence(101));
  await player.getByText('1:41').click();
  await bar.click();
  await expect.element(player.getByText('0:50')).toBeVisible();
  expect(document.querySelector('audio')?.currentTime).toBeCloseTo(50.5, 0);
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(bar).toHaveAttribute('aria-valuenow', '55');
  await userEvent.dragAndDrop(bar, player.getByRole('button', { name: 'Play' }));
  await expect.element(player.getByText('0:00')).toBeVisible();
  expect(onPostPress).not.toHaveBeenCalled();
});

test('the bar shows the share that was played, and at the end all is as at the start', async () => {
  const { player, bar } = await show(silence(1000));
  await expect.element(player.getByText('16:40')).toBeVisible();
  await player.getByRole('button', { name: 'Play' }).click();
  await expect.element(player.getByRole('button', { name: 'Pause' })).toBeVisible();
  const skipTo = (currentTime: number) => Object.assign(document.querySelector('audio') ?? {}, { currentTime });
  skipTo(250);
  await expect.element(bar).toHaveAttribute('aria-valuenow', '25');
  skipTo(999.9);
  await expect.element(player.getByRole('button', { name: 'Play' })).toBeVisible();
  await expect.element(bar).toHaveAttribute('aria-valuenow', '0');
});

test('a sound that begins pauses the one that plays', async () => {
  await show(silence(60));
  await show(silence(60));
  const buttons = () => Array.from(document.querySelectorAll('[aria-label^=P]'), ({ ariaLabel }) => ariaLabel);
  const play = page.getByRole('button', { name: 'Play' });
  await play.first().click();
  await play.click();
  await expect.poll(buttons).toEqual(['Play', 'Pause']);
});

test("a file that can't be played is the card that opens it", async () => {
  const { player, onOpen } = await show(new Blob(['no sound']));
  await player.getByRole('button', { name: 'bells.wav 8 B' }).click();
  expect(onOpen).toHaveBeenCalledWith(2);
  expect(player.getByRole('button', { name: 'Play' }).query()).toBeNull();
});
