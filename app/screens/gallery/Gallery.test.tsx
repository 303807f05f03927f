import { useCallback, useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FreezeScreen } from '@/components/FreezeScreen';
import { GalleryInit } from '@/components/gallery/GalleryInit';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { useGalleryItem } from '@/components/gallery/use_gallery_item';
import { Gallery } from './Gallery';

const WINDOW = { width: 400, height: 800 };
/** The left edge, top edge, width and height of a picture of 1200 × 900 pixels on its page. */
const FITTED = [0, 250, 400, 300];
const [onShouldHideControls, onPress, onHide] = [vi.fn(), vi.fn(), vi.fn()];
beforeEach(() => void vi.clearAllMocks());

const picture = (name: string, width = 1200, height = 900): GalleryItem => {
  const uri = Object.assign(document.createElement('canvas'), { width, height }).toDataURL();
  return { id: name, name, type: 'image', uri, width, height, lastPictureUpdate: 0 };
};
const three = () => ['a', 'b', 'c'].map((name) => picture(name));

function Thumbnail({ index, uri }: { index: number; uri: string }) {
  const { ref } = useGalleryItem('post', index, () => {});
  return (
    <View
      ref={ref}
      testID={`thumbnail ${index}`}
      style={{ height: 60, left: 20 + 80 * index, position: 'absolute', top: 100, width: 60 }}
    >
      <img src={uri} alt="" width={60} height={60} />
    </View>
  );
}

function Open({ items, size }: { items: GalleryItem[]; size: typeof WINDOW }) {
  const [index, setIndex] = useState(0);
  const [phase, setPhase] = useState<'open' | 'closing' | 'gone'>('open');
  const hide = useCallback(() => {
    onHide(boxOf(items[index]?.name));
    setPhase('gone');
  }, [items, index]);
  if (phase === 'gone') return null;
  return (
    <Gallery
      {...{ items, index, onShouldHideControls }}
      galleryIdentifier="post"
      initialIndex={0}
      targetDimensions={size}
      isClosing={phase === 'closing'}
      renderPage={() => (
        <Pressable role="button" onPress={onPress}>
          <Text>Open file</Text>
        </Pressable>
      )}
      onIndexChange={setIndex}
      onClose={() => setPhase('closing')}
      onHide={hide}
    />
  );
}

async function open(items: GalleryItem[], thumbnails = items) {
  const scene = ({ isOpen, size = WINDOW }: { isOpen: boolean; size?: { width: number; height: number } }) => (
    <div style={{ ...size, left: 0, position: 'fixed', top: 0 }}>
      <FreezeScreen>
        <GalleryInit galleryIdentifier="post">
          {thumbnails.map(({ id, uri }, index) => (
            <Thumbnail key={id} index={index} uri={uri} />
          ))}
        </GalleryInit>
      </FreezeScreen>
      {isOpen && <Open items={items} size={size} />}
    </div>
  );
  const screen = await render(scene({ isOpen: false }));
  await Promise.all([...document.images].map((image) => image.decode()));
  await screen.rerender(scene({ isOpen: true }));
  await expect.element(page.getByTestId('gallery.backdrop')).toHaveStyle({ opacity: '1' });
  return { resize: (size: typeof WINDOW) => screen.rerender(scene({ isOpen: true, size })) };
}

const imageOf = (name = '') => document.querySelector<HTMLElement>(`img[alt="${name}"]`);
function boxOf(name?: string) {
  const box = imageOf(name)?.getBoundingClientRect();
  return box && [box.x, box.y, box.width, box.height].map((value) => Math.round(value) || 0);
}
async function restsAt(name: string, box: number[]) {
  await expect.poll(() => boxOf(name)).toEqual(box);
  await new Promise((resolve) => setTimeout(resolve, 250));
  expect([boxOf(name), imageOf(name)?.style.opacity]).toEqual([box, '1']);
}

type Point = [x: number, y: number];

/**
 * Moves each finger from its first point to its second in 100 ms, holds it there for `rest`, and lifts it. While it
 * lifts, it may slip back by a share of the way.
 */
function touch(
  fingers: [Point, Point][],
  { rest = 0, slip = 0, end = 'pointerup', on = page.getByTestId('gallery.pager').element() } = {},
) {
  const send = (type: string, share: number, time: number) => {
    for (const [pointerId, [[x, y], [toX, toY]]] of fingers.entries()) {
      const place = { clientX: x + (toX - x) * share, clientY: y + (toY - y) * share };
      const event = new PointerEvent(type, { ...place, bubbles: true, buttons: 1, isPrimary: !pointerId, pointerId });
      on.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: time }));
    }
  };
  send('pointerdown', 0, 0);
  for (let step = 1; step <= 10; step++) send('pointermove', step / 10, step * 10);
  if (slip) send('pointermove', 1, 100 + rest);
  if (slip) send('pointermove', 1 - slip, 110 + rest);
  send(end, 1 - slip, 120 + rest);
}
const drag = (x: number, y: number, options?: Parameters<typeof touch>[1]) =>
  touch(
    [
      [
        [200, 400],
        [200 + x, 400 + y],
      ],
    ],
    options,
  );
const pinch = (from: number, to: number) =>
  touch(
    [-1, 1].map((side) => [
      [100 + side * from, 400],
      [100 + side * to, 400],
    ]),
    { rest: 200 },
  );
function doubleTap(name: string, point: Point) {
  for (const _ of [1, 2]) touch([[point, point]], { on: imageOf(name)?.parentElement ?? undefined });
}
const SLOWLY = { rest: 200 };

test('a fling or a drag past the middle turns the page; less, a broken touch or the end of the row does not', async () => {
  await open(three());
  drag(100, 0);
  await restsAt('a', FITTED);
  drag(-60, 0);
  await restsAt('b', FITTED);
  drag(-150, 0, SLOWLY);
  await restsAt('b', FITTED);
  drag(-300, 0, { rest: 200, slip: 0.01 });
  await restsAt('c', FITTED);
  drag(60, 0);
  await restsAt('b', FITTED);
  drag(-300, 0, { end: 'pointercancel' });
  await restsAt('b', FITTED);
  drag(-300, 0, SLOWLY);
  await restsAt('c', FITTED);
  expect(imageOf('a')).toBeNull();
  drag(-100, 0);
  await restsAt('c', FITTED);
});

test('arrow keys turn the pages too', async () => {
  await open(three());
  for (const [key, name] of [
    ['ArrowLeft', 'a'],
    ['ArrowRight', 'b'],
    ['ArrowRight', 'c'],
    ['ArrowRight', 'c'],
    ['ArrowLeft', 'b'],
  ] as const) {
    await userEvent.keyboard(`{${key}}`);
    await restsAt(name, FITTED);
  }
});

test('a turned window keeps the page', async () => {
  const { resize } = await open(three());
  drag(-60, 0);
  await restsAt('b', FITTED);
  await resize({ width: 800, height: 360 });
  await restsAt('b', [160, 0, 480, 360]);
});

test('taps switch the controls; a double tap zooms to its edge, and swipes move the picture until the next', async () => {
  await open(three());
  await restsAt('a', FITTED);
  for (const hidden of [true, false]) {
    drag(0, 0);
    await expect.poll(() => onShouldHideControls.mock.lastCall).toEqual([hidden]);
  }
  doubleTap('a', [0, 400]);
  await restsAt('a', [0, -50, 1200, 900]);
  drag(-100, 200, SLOWLY);
  await restsAt('a', [-100, 0, 1200, 900]);
  doubleTap('a', [200, 400]);
  await restsAt('a', FITTED);
  expect(onShouldHideControls.mock.calls.flat()).toEqual([true, false, true, true, false]);
  drag(-60, 0);
  await restsAt('b', FITTED);
});

test('a pinch zooms about the fingers and comes to rest between the normal size and three times that', async () => {
  await open(three());
  await restsAt('a', FITTED);
  pinch(20, 40);
  await restsAt('a', [-100, 100, 800, 600]);
  pinch(20, 90);
  await expect.poll(() => boxOf('a')?.[2]).toBe(1200);
  pinch(90, 10);
  await restsAt('a', FITTED);
  drag(-60, 0);
  await restsAt('b', FITTED);
});

test('a swipe down shrinks the picture on show onto its thumbnail, though that was frozen; a short one does not', async () => {
  await open(three());
  const hidden = () => [0, 1].map((index) => page.getByTestId(`thumbnail ${index}`).element().style.opacity);
  expect(hidden()).toEqual(['0', '']);
  drag(0, 60, SLOWLY);
  await restsAt('a', FITTED);
  expect(onShouldHideControls.mock.lastCall).toEqual([false]);
  await expect.poll(() => document.querySelector('[style*="background-color: rgb(0, 0, 0)"]')).not.toBeNull();
  drag(-60, 0);
  await restsAt('b', FITTED);
  expect(hidden()).toEqual(['', '0']);
  drag(0, 150, SLOWLY);
  await expect.poll(() => onHide.mock.calls).toEqual([[[90, 100, 80, 60]]]);
  await expect.poll(hidden).toEqual(['', '']);
});

test('a picture without a stored size takes that of its file, and zooms', async () => {
  await open([{ ...picture('a', 200, 100), width: 0, height: undefined }], []);
  await restsAt('a', [100, 350, 200, 100]);
  doubleTap('a', [200, 400]);
  await restsAt('a', [-100, 250, 600, 300]);
});

test('when a preview does not load, the file itself is tried', async () => {
  const file = picture('a');
  await open([{ ...file, uri: `${file.uri}#/files/a/preview` }], []);
  imageOf('a')?.dispatchEvent(new Event('error'));
  await expect.poll(() => imageOf('a')?.getAttribute('src')).toBe(`${file.uri}#/files/a`);
  imageOf('a')?.dispatchEvent(new Event('error'));
  await expect.poll(() => imageOf('a')).toBeNull();
});

test.each([
  ['has the page of a file', {}, 1],
  ['waits for its preview', { has_preview_image: true }, 0],
  ['shows if its type was wrong', { uri: picture('a').uri }, 0],
])('a scan that the browser can’t draw %s', async (_, values, buttons) => {
  const scan = { ...picture('a'), uri: 'data:image/tiff;base64,AAAA', mime_type: 'image/tiff', ...values };
  await open([scan], []);
  await expect.poll(() => imageOf('a')?.style.opacity).toBe('uri' in values ? '1' : undefined);
  expect(page.getByRole('button').elements()).toHaveLength(buttons);
});

test("a press on a page's button is the button's, but not the click that ends a swipe", async () => {
  await open([{ ...picture('a'), type: 'file' }], []);
  const button = page.getByRole('button').element();
  for (const way of [-60, 0]) {
    drag(way, 0, { on: button });
    button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
    expect(onPress).toHaveBeenCalledTimes(way ? 0 : 1);
  }
});
