/*
 * These tests pin down how a property of a record maps to its stored column and back. A table of
 * cases creates a record, reads the property before any write, saves the record and then selects
 * the raw column. Two further tests cover the reuse of a parsed structure and the warning for a
 * value that is missing. They share one database, opened before the first test and deleted after
 * the last, so each row needs an id of its own.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { PostModel } from '@/database/models/post';
import { newPost, newRecord, openTestDatabase, save } from '@/database/testing/test_database';
import { setLogSink } from '@/utils/log';
import type { Database } from './database';

let database: Database;
beforeAll(async () => {
  database = await openTestDatabase();
});
afterAll(() => database.delete());

// The last two entries of a case are the column's raw content and what the property gives.
// `Draft.metadata` and `Post.props` get the same JSON text: the first is encoded once more and
// reads back as text, the second is kept as it is and reads back as an object.
test.each<[string, string, unknown, unknown, unknown]>([
  ['a string', 'Post.message', '\'"\\\n\0é😀', '\'"\\\n\0é😀', '\'"\\\n\0é😀'],
  ['no string', 'Post.message', undefined, '', ''],
  ['no string where none is needed', 'User.remoteId', undefined, null, undefined],
  ['a string with blanks around it', 'TeamSearchHistory.term', ' a b\n', 'a b', 'a b'],
  ['a number', 'Post.createAt', 1.7e12 + 0.5, 1.7e12 + 0.5, 1.7e12 + 0.5],
  ['no number', 'Post.createAt', Number.NaN, 0, 0],
  ['a boolean', 'Post.isPinned', true, 1, true],
  ['something else for a boolean', 'Post.isPinned', 'yes', 0, false],
  ['a structure', 'Post.props', { a: [1] }, '{"a":[1]}', { a: [1] }],
  ['JSON text for a structure', 'Post.props', '{"a":1}', '{"a":1}', { a: 1 }],
  ['JSON text that is to stay text', 'Draft.metadata', '{"a":1}', '"{\\"a\\":1}"', '{"a":1}'],
  ['text in place of a structure', 'System.value', 'c1', '"c1"', 'c1'],
  ['0 in place of a structure', 'System.value', 0, '0', 0],
  ['no structure', 'Post.props', undefined, '', undefined],
  ['no structure where none is needed', 'Post.metadata', null, null, undefined],
])('%s is stored and read back', async (title, path, value, stored, read) => {
  // The title doubles as the row's id, so two cases with the same title would collide in the
  // shared database.
  const [table = '', property = ''] = path.split('.');
  const record = newRecord(database, table, { id: title, [property]: value });
  expect(record).toHaveProperty(property, read);
  await save(database, record);
  // Columns are in snake case: `createAt` is selected as `create_at`.
  const column = property.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
  expect(await database.select(`select "${column}" as value from "${table}" where id = ?`, [title])).toEqual([
    { value: stored },
  ]);
});

test('a structure is parsed once for as long as its text stays', async () => {
  const post: PostModel = newPost(database, 'p1', { props: { a: 1 } });
  const { props } = post;
  // `toBe` compares identity: a second parse would give an equal object, but fail here.
  expect(post.props).toBe(props);
  await save(database, post);
  await database.write(
    () =>
      post.update((p) => {
        p.props = { a: 2 };
      }),
    'update',
  );
  expect(post.props).toEqual({ a: 2 });
});

test('a column that is given no value but needs one is named in the log, once', () => {
  const log = vi.fn();
  setLogSink(log);
  newRecord(database, 'Channel', { id: 'c1', name: undefined });
  newRecord(database, 'Channel', { id: 'c2', name: undefined });
  // `User.remoteId` may go without a value, so this record must add no message to the one expected
  // for the two channels.
  newRecord(database, 'User', { id: 'u1', remoteId: undefined });
  setLogSink();
  expect(log.mock.calls).toEqual([['warning', 'No value for Channel.name']]);
});
