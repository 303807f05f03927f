// Compares what is drawn with stored pictures.

import { cdp, commands, page } from 'vitest/browser';

const KEPT_IN = 'app/screens/testing/pictures';
const kept = import.meta.glob<string>('./pictures/*.webp', { eager: true, import: 'default', query: '?url' });

/** Pictures are stored at half their size, which is enough to compare layout and colours. */
const SCALE = 0.5;
const BLOCK = 8;
/** How much the mean colour of a block may differ, out of 255. Differences in the smoothing of letters are smaller. */
const TOLERANCE = 8;

/**
 * Returns the test ids of those parts of the element that differ from its picture, and writes the new picture to
 * `build/pictures`. If there is no picture yet, it stores the new one, and all parts count as different.
 */
export async function findChangedParts(name: string, element: Element): Promise<(string | undefined)[]> {
  const png = await drawUntilStill(element);
  const webp = await shrink(await createImageBitmap(await load(`data:image/png;base64,${png}`)));
  const url = kept[`./pictures/${name}.webp`];
  const changed = url && findChangedRows(await pixelsOf(await load(url)), await pixelsOf(webp));
  if (changed?.length === 0) return [];

  await commands.writeFile(`${url ? 'build/pictures' : KEPT_IN}/${name}.webp`, await toBase64(webp), 'base64');
  const { top } = element.getBoundingClientRect();
  const isChanged = (part: Element) => {
    const box = part.getBoundingClientRect();
    return !changed || changed.some((y) => y > box.top - top - BLOCK / SCALE && y < box.bottom - top);
  };
  return [...element.children].filter(isChanged).map((part) => part.getAttribute('data-testid') ?? undefined);
}

/** Gives the page room for a high element. The browser would scale the page down in a smaller window. */
export async function makeRoom(width: number, height: number) {
  const metrics = { width: 1280, height, deviceScaleFactor: 1, mobile: false };
  await cdp().send('Emulation.setDeviceMetricsOverride', metrics);
  await page.viewport(width, height);
}

/** Ends all animations, and prevents new ones. */
export function holdStill() {
  const still = '* { animation: none !important; transition: none !important; }';
  document.head.append(Object.assign(document.createElement('style'), { textContent: still }));
}

/** The address of a portrait that can be used for any user. */
export function drawPortrait() {
  const canvas = Object.assign(document.createElement('canvas'), { height: 64, width: 64 });
  const context = canvas.getContext('2d');
  for (const [color, y, radius] of [
    ['#4a7ce8', 32, 64],
    ['#ffd9b0', 26, 13],
    ['#ffd9b0', 66, 24],
  ] as const) {
    if (!context) break;
    context.fillStyle = color;
    context.beginPath();
    context.arc(32, y, radius, 0, 2 * Math.PI);
    context.fill();
  }
  return canvas.toDataURL();
}

/** Waits until two pictures in a row are equal, because fonts, images and rows appear one after another. */
async function drawUntilStill(element: Element): Promise<string> {
  await document.fonts.ready;
  let before = '';
  for (let attempt = 0; attempt < 20; attempt++) {
    const drawn = await page.screenshot({ element, save: false });
    if (drawn === before) return drawn;
    before = drawn;
  }
  throw new Error('What is drawn never comes to rest');
}

const load = async (url: string) => (await fetch(url)).blob();

async function shrink(picture: ImageBitmap) {
  const canvas = new OffscreenCanvas(picture.width * SCALE, picture.height * SCALE);
  const context = contextOf(canvas);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas.convertToBlob({ type: 'image/webp', quality: 0.7 });
}

async function pixelsOf(picture: Blob) {
  const bitmap = await createImageBitmap(picture);
  const context = contextOf(new OffscreenCanvas(bitmap.width, bitmap.height));
  context.drawImage(bitmap, 0, 0);
  return context.getImageData(0, 0, bitmap.width, bitmap.height);
}

function contextOf(canvas: OffscreenCanvas) {
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('The browser gives no canvas');
  return context;
}

/** The positions of all blocks with another colour, in points from the upper edge. */
function findChangedRows(before: ImageData, now: ImageData): number[] {
  const rows: number[] = [];
  for (let y = 0; y < Math.max(before.height, now.height); y += BLOCK) {
    for (let x = 0; x < now.width; x += BLOCK) {
      const [old, current] = [meanOf(before, x, y), meanOf(now, x, y)];
      if (!old.some((value, channel) => Math.abs(value - (current[channel] ?? 0)) > TOLERANCE)) continue;
      rows.push(y / SCALE);
      break;
    }
  }
  return rows;
}

/** The mean colour of a block. Beyond the picture's edge it is black. */
function meanOf({ data, width, height }: ImageData, left: number, top: number) {
  const sums = [0, 0, 0];
  for (let y = top; y < Math.min(top + BLOCK, height); y++) {
    for (let x = left; x < Math.min(left + BLOCK, width); x++) {
      for (const channel of sums.keys())
        sums[channel] = (sums[channel] ?? 0) + (data[(y * width + x) * 4 + channel] ?? 0);
    }
  }
  return sums.map((sum) => sum / BLOCK ** 2);
}

async function toBase64(blob: Blob) {
  const bytes = new Uint8Array(await blob.arrayBuffer());
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}
