/*
 * Checks that sorting, the index by id and the gallery items agree on one order of files.
 */
import { expect, test } from 'vitest';
import { getFileInfosIndexes, getOrderedFileInfos, getOrderedGalleryItems } from './file_order';

test('the gallery has the files newest first, those without a time last', () => {
  // A missing `create_at` counts as 0, so the order is 9, 5, 0.
  const files = getOrderedFileInfos([
    { id: 'old', name: 'a.pdf', extension: 'pdf', size: 1 },
    { name: 'b.png', extension: 'png', mime_type: 'image/png', size: 1, create_at: 5, mini_preview: 'small' },
    {
      id: 'new',
      name: 'c.mp4',
      extension: 'mp4',
      mime_type: 'video/mp4',
      size: 1,
      create_at: 9,
      mini_preview: 'frame',
    },
  ]);
  // The file at place 1 has no id and is left out, but "old" still keeps place 2.
  expect(getFileInfosIndexes(files)).toEqual({ new: 0, old: 2 });
  // The image has a `mini_preview` too, but only a video gets a poster.
  expect(getOrderedGalleryItems(files).map(({ id, type, posterUri }) => [id, type, posterUri])).toEqual([
    ['new', 'video', 'frame'],
    [expect.stringMatching(/^uid-/), 'image', undefined],
    ['old', 'file', undefined],
  ]);
});
