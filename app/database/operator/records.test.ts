/*
 * Checks that duplicates are judged by table and id together: a thread with a post's id is kept.
 */
import { expect, test } from 'vitest';
import { removeDuplicatesModels } from './records';

test('of several records that stand for one row, the first stays', () => {
  const models = [
    { table: 'Post', id: 'p1', place: 1 },
    { table: 'Post', id: 'p1', place: 2 },
    { table: 'Thread', id: 'p1', place: 3 },
  ];
  expect(removeDuplicatesModels(models).map(({ place }) => place)).toEqual([1, 3]);
});
