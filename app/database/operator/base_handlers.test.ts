/*
 * Runs the operator's handlers against a real test database and checks the rows or the prepared
 * models that result. The cases cover empty input, configuration values, emojis, reactions and
 * files, with the stress on what a second call does to rows that a first one stored. Each test
 * gets a newly opened operator, while the mocked log is shared by the whole file.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { openTestOperator } from '@/database/testing/test_database';
import type { ApiFileInfo } from '@/types/file';
import { logWarning } from '@/utils/log';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

test('nothing to store is logged and gives an empty list', async () => {
  expect(
    await Promise.all([
      operator.handleRole({ roles: [], prepareRecordsOnly: true }),
      operator.handleCustomEmojis({ emojis: undefined, prepareRecordsOnly: true }),
      operator.handleSystem({ systems: [], prepareRecordsOnly: true }),
      operator.handleConfigs({ configs: [], configsToDelete: [], prepareRecordsOnly: true }),
      operator.handleReactions({ postsReactions: [], prepareRecordsOnly: false }),
      operator.handleFiles({ files: undefined, prepareRecordsOnly: false }),
    ]),
  ).toEqual([[], [], [], [], [], []]);
  // One warning for each of the six handlers. The mock counts calls across tests unless it is
  // cleared, so a test put above this one that logs a warning could raise the number.
  expect(logWarning).toHaveBeenCalledTimes(6);
  expect(logWarning).toHaveBeenCalledWith(
    'An empty or undefined "files" array has been passed to the handleFiles method',
  );
});

test('a configuration value that is gone loses its row', async () => {
  const configs = [
    { id: 'SiteName', value: 'Ours' },
    { id: 'Version', value: '9.11.0' },
  ];
  await operator.handleConfigs({ configs, prepareRecordsOnly: false });
  // An empty `configs` alone removes nothing: the row goes because `configsToDelete` names it, and
  // `Version` stays because it isn't named.
  const change = { configs: [], configsToDelete: [{ id: 'SiteName', value: 'Ours' }], prepareRecordsOnly: false };
  await operator.handleConfigs(change);
  expect(await database.select('select * from Config')).toEqual([{ id: 'Version', value: '9.11.0' }]);
});

test('an emoji that was deleted and made again takes over its name with the new id', async () => {
  const party = { id: 'e1', name: 'party' };
  await operator.handleCustomEmojis({ emojis: [party, { id: 'e2', name: 'sad' }], prepareRecordsOnly: false });
  // `e1` and `e3` arrive together under one name. The later `e3` ends up with it and `e1` is gone,
  // while `e2` stays although this call doesn't mention it.
  await operator.handleCustomEmojis({ emojis: [party, { id: 'e3', name: 'party' }], prepareRecordsOnly: false });
  expect(await database.select('select * from CustomEmoji order by id')).toEqual([
    { id: 'e2', name: 'sad' },
    { id: 'e3', name: 'party' },
  ]);
});

describe('reactions', () => {
  const reaction = (user_id: string, emoji_name: string) => ({ user_id, emoji_name, post_id: 'p1', create_at: 1 });
  // The post is named even when `reactions` is empty. That is how a post without reactions differs
  // from an empty `postsReactions`, which is only logged.
  const store = (reactions: ReturnType<typeof reaction>[], { skipSync }: { skipSync?: boolean } = {}) =>
    operator.handleReactions({ postsReactions: [{ post_id: 'p1', reactions }], skipSync, prepareRecordsOnly: false });
  const stored = async () => {
    const rows = await database.select('select user_id, emoji_name from Reaction order by user_id, emoji_name');
    return rows.map(({ user_id, emoji_name }) => `${user_id} ${emoji_name}`);
  };

  // By default the given reactions are the post's full set, so stored ones that are missing from
  // it are deleted. With `skipSync`, nothing is deleted.
  test('of a post become those that are given, or are only added', async () => {
    await store([reaction('u1', 'smile'), reaction('u2', 'heart'), reaction('u2', 'heart')]);
    expect(await stored()).toEqual(['u1 smile', 'u2 heart']);
    await store([reaction('u3', 'smile')], { skipSync: true });
    expect(await stored()).toEqual(['u1 smile', 'u2 heart', 'u3 smile']);
    const models = await store([reaction('u1', 'smile')]);
    // The two models are the deletions of `u2 heart` and `u3 smile`. `u1 smile` is stored already
    // and needs no model.
    expect([models.length, await stored()]).toEqual([2, ['u1 smile']]);
    await store([]);
    expect(await stored()).toEqual([]);
  });

  test('that were stored twice stand there once afterwards', async () => {
    // Plain SQL puts in two rows that differ only in their id, a state that `store` wouldn't
    // produce: it keeps one row for equal reactions, as the test above shows.
    const row = "insert into Reaction (id, create_at, emoji_name, post_id, user_id) values (?, 1, 'smile', 'p1', 'u1')";
    const twice = ['r1', 'r2'].map((id) => ({ sql: row, args: [id] }));
    await database.write(() => database.execute(twice, ['Reaction']), 'twice');
    await store([reaction('u1', 'smile')]);
    expect(await stored()).toEqual(['u1 smile']);
  });
});

describe('files', () => {
  const file: ApiFileInfo = {
    id: 'f1',
    post_id: 'p1',
    name: 'cat.png',
    extension: 'png',
    size: 10,
    mime_type: 'image/png',
    width: 640,
    height: 480,
    localPath: '/cat.png',
  };
  // Every case below starts with `f1` stored, so handling it again is an update or a deletion, not
  // a creation.
  beforeEach(() => operator.handleFiles({ files: [file], prepareRecordsOnly: false }));

  // The last entry is what the one prepared model must contain, or undefined when no model may
  // come back. A missing width or local path doesn't count as a change, and a width of 0 leaves
  // the stored 640 in place.
  test.each<[string, Partial<ApiFileInfo>, object | undefined]>([
    ['without its size on screen and its place on the device', { width: undefined, localPath: undefined }, undefined],
    ['with another size', { size: 11, width: 0 }, { size: 11, width: 640, localPath: '/cat.png' }],
    ['with a new post', { post_id: 'p2' }, { postId: 'p2' }],
  ])('%s', async (_name, change, expected) => {
    // The models are only prepared, so they show the change before anything is written.
    const models = await operator.handleFiles({ files: [{ ...file, ...change }], prepareRecordsOnly: true });
    expect(models).toEqual(expected ? [expect.objectContaining(expected)] : []);
  });

  // `f1` comes twice in one call. The later record has `delete_at`, so the row is deleted and the
  // size of 12 is never stored.
  test('go when they are deleted, and the last record of a file counts', async () => {
    await operator.handleFiles({
      files: [
        { ...file, size: 12 },
        { ...file, delete_at: 5 },
        { ...file, id: 'f2' },
      ],
      prepareRecordsOnly: false,
    });
    // Deleting a file that has no row must neither fail nor create one.
    await operator.handleFiles({ files: [{ ...file, id: 'unknown', delete_at: 5 }], prepareRecordsOnly: false });
    expect(await database.get('File').query().fetchIds()).toEqual(['f2']);
  });
});
