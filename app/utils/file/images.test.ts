/*
 * Checks how pictures are scaled, how much room a post gives them and how unchecked metadata is
 * read. The window is replaced by one of fixed size, on which the expected widths depend.
 */
import { expect, test, vi } from 'vitest';
import { calculateDimensions, getImageMetadata, getMarkdownImageSize, getViewPortWidth, isGifTooLarge } from './images';

// Wider than high, so a result based on 390 shows that the shorter side counts.
vi.mock('@platform/device/window_dimensions', () => ({ getWindowDimensions: () => ({ width: 844, height: 390 }) }));

// With 1000 by 3000, width 300 gives height 900, above the limit of 350, so the width becomes 350
// / 3 = 116.67. With 3000 by 100, raising the height to 50 would need a width of 1500, so it stays
// at 10.
test.each([
  [4000, 3000, 0, 300, 225],
  [1000, 3000, 0, 116.67, 350],
  [20, 10, 0, 100, 50],
  [40, 30, 0, 66.67, 50],
  [3000, 100, 0, 300, 10],
  [100, 200, 0, 100, 200],
  [1000, 3000, 800, 266.67, 800],
  [1000, 2000, 800, 300, 600],
  [200, 400, 100, 50, 100],
  [0, 100, 0, 0, 0],
])('%d by %d in a place 300 wide and %d high is drawn %d by %d', (width, height, tallest, drawnWidth, drawnHeight) => {
  // Height goes in before width, the reverse of the table.
  expect(calculateDimensions(height, width, { viewPortWidth: 300, viewPortHeight: tallest })).toEqual({
    width: expect.closeTo(drawnWidth),
    height: expect.closeTo(drawnHeight),
  });
});

test('the room for a picture comes from the shorter side of the window', () => {
  expect([
    getViewPortWidth({ isReplyPost: false }),
    getViewPortWidth({ isReplyPost: true }),
    getViewPortWidth({ isReplyPost: true, inAttachment: true }),
  ]).toEqual([320, 309, 277.5]);
});

const WIDE = { width: 400, height: 100 };

// One written side takes the other from the found shape: 200 * 100 / 400 = 50. A found height of 0
// makes the shape unknown, and a square is assumed.
test.each([
  [{ width: 10, height: 20 }, WIDE, [], [10, 20]],
  [{ width: 200 }, WIDE, [], [200, 50]],
  [{ height: 50 }, WIDE, [], [200, 50]],
  [{ width: 200 }, undefined, [], [200, 200]],
  [{ height: 70 }, { width: 400, height: 0 }, [], [70, 70]],
  [undefined, WIDE, [250, 90], [400, 100]],
  [undefined, undefined, [250, 90], [250, 90]],
  [undefined, undefined, [], [320, 320]],
])('written as %j, found as %j, in the place %j: %j', (written, found, place, [width, height]) => {
  expect(
    getMarkdownImageSize({
      isReplyPost: false,
      isTablet: false,
      sourceSize: written,
      image: found,
      layoutWidth: place[0],
      layoutHeight: place[1],
    }),
  ).toEqual({ width, height });
});

test.each([
  ['gif', 105, true],
  ['gif', 104, false],
  ['png', 105, false],
])('a %s of a million pixels with %d frames is too large: %s', (format, frame_count, expected) => {
  expect(isGifTooLarge({ width: 1000, height: 1000, format, frame_count })).toBe(expected);
});

test('what is no size, or no entry, counts as absent', () => {
  const images = { a: { width: '40', height: -3, format: 7 }, b: 'large' };
  expect(getImageMetadata(images, 'a')).toEqual({ width: 0, height: 0, format: '', frame_count: 0 });
  // The entry "b" is a string, not an object, so no metadata is read from it.
  for (const address of ['b', 'constructor']) expect(getImageMetadata(images, address)).toBeUndefined();
  expect(getImageMetadata('none', '0')).toBeUndefined();
});
