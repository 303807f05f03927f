/*
 * Builds small JPEG beginnings by hand, to check that the orientation in their Exif segment swaps
 * width and height, in both byte orders.
 */
import { expect, test } from 'vitest';
import { pictureSize } from './picture_size';

/** The beginning of a JPEG that is stored with 400 × 300 pixels. */
function photo(order: 'II' | 'MM', orientation: number) {
  const number = (value: number, bytes: number) => {
    const digits = Buffer.alloc(bytes);
    // Fills one byte, the first or the last depending on the order, so values must stay below 256.
    return order === 'II' ? digits.fill(value, 0, 1) : digits.fill(value, bytes - 1);
  };
  // Another tag comes before the orientation, so the reader has to step over an entry.
  const make = [number(0x0f, 2), number(2, 2), number(4, 4), Buffer.from('abc\0')];
  const turn = [Buffer.from(order === 'II' ? [0x12, 1] : [1, 0x12]), number(3, 2), number(1, 4)];
  const tags = [number(2, 2), ...make, ...turn, number(orientation, 2), number(0, 2)];
  const exif = Buffer.concat([Buffer.from(`Exif\0\0${order}`), number(42, 2), number(8, 4), ...tags]);
  const frame = [0xff, 0xc0, 0, 17, 8, 300 >> 8, 300 & 255, 400 >> 8, 400 & 255, 3, 0, 0];
  return Buffer.concat([Buffer.from([0xff, 0xd8, 0xff, 0xe1, 0, exif.length + 2]), exif, Buffer.from(frame)]);
}

// The last case keeps 40 of 58 bytes. It ends within the orientation entry and before the frame
// header, so there's no size to find.
test.each([
  [photo('II', 6), { width: 300, height: 400 }],
  [photo('MM', 8), { width: 300, height: 400 }],
  [photo('MM', 3), { width: 400, height: 300 }],
  [photo('II', 6).subarray(0, 40), undefined],
])('a photo is measured as it is seen, however the camera was held', (bytes, size) =>
  expect(pictureSize(bytes)).toEqual(size),
);
