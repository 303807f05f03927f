/*
 * Tests the path from raw records to written rows: `handleRecords` sorts them into creations,
 * updates and deletions, and `batchRecords` or `batchRecordsInSlices` writes the prepared models.
 * Roles serve as the simple example. Further tests prepare models first and write them later, so
 * that the store can change in between. Each test opens its own operator, and the log is mocked so
 * that a failure can be checked.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { PostsInChannelModel } from '@/database/models/posts_in_channel';
import type { ReactionModel } from '@/database/models/reaction';
import type { RoleModel } from '@/database/models/role';
import { openTestOperator } from '@/database/testing/test_database';
import { logError } from '@/utils/log';
import { transformRoleRecord } from './system';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

const role = (id: string, name: string) => ({ id, name, permissions: [] });
const roles = () => database.select('select id, name from Role order by id');

describe('handleRecords', () => {
  // With `always` left at true, `shouldUpdate` is undefined and `handleRecords` falls back on the
  // transformer's `wouldChange`. With false, only a different name leads to an update.
  const handle = (
    createOrUpdateRawValues: RoleModelRaw[],
    { deleteRawValues = [], always = true }: { deleteRawValues?: RoleModelRaw[]; always?: boolean } = {},
  ) =>
    operator.handleRecords<RoleModel, RoleModelRaw>(
      {
        fieldName: 'id',
        transformer: transformRoleRecord,
        createOrUpdateRawValues,
        deleteRawValues,
        prepareRecordsOnly: false,
        shouldUpdate: always ? undefined : (record, raw) => record.name !== raw.name,
      },
      'handle',
    );
  type RoleModelRaw = ReturnType<typeof role>;

  test('creates, updates and destroys, each row once', async () => {
    await handle([role('a', 'first'), role('b', 'second'), role('c', 'third')]);
    // Deletions take their stored row first, so `b` is deleted and its new name ignored. The first
    // `a` takes the row of `a`; the second finds it taken but known, and is skipped instead of
    // created. The repeated and the unknown deletion find no row.
    const models = await handle([role('a', 'changed'), role('a', 'again'), role('b', 'kept?'), role('d', 'new')], {
      deleteRawValues: [role('b', ''), role('b', ''), role('unknown', '')],
    });
    // `prepareRecords` puts creations first, then updates, then deletions, whatever the order of
    // the input.
    expect(models.map(({ id }) => id)).toEqual(['d', 'a', 'b']);
    expect(await roles()).toEqual([
      { id: 'a', name: 'changed' },
      { id: 'c', name: 'third' },
      { id: 'd', name: 'new' },
    ]);
  });

  test('leaves rows alone that need no update', async () => {
    await handle([role('a', 'first'), role('b', 'second')]);
    // `a` has its stored name and no unwritten change, so no model comes back for it.
    const models = await handle([role('a', 'first'), role('b', 'other')], { always: false });
    expect(models.map(({ id }) => id)).toEqual(['b']);
  });
});

describe('two flows that prepare the same new row', () => {
  test('store it once, and neither loses the rest of its batch', async () => {
    const prepare = (name: string, other: string) =>
      operator.handleRole({ roles: [role('a', name), role(other, other)], prepareRecordsOnly: true });
    // Both batches are prepared before either is written, so each holds a model for `a` while the
    // table is still empty.
    const [first, second] = [await prepare('early', 'b'), await prepare('late', 'c')];
    await Promise.all([operator.batchRecords(first, 'first'), operator.batchRecords(second, 'second')]);
    // The later batch wins for `a`, and `b` and `c` show that both batches went through whole.
    expect(await roles()).toEqual([
      { id: 'a', name: 'late' },
      { id: 'b', name: 'b' },
      { id: 'c', name: 'c' },
    ]);
  });

  // The test sets no ids, so equal rows can only be recognised by their other columns. The first
  // write has the twins in one batch; the second brings rows that equal stored ones. Both ways of
  // writing hand their models to `adoptStoredIds`.
  test.each(['batchRecords', 'batchRecordsInSlices'] as const)('find it without an id, in %s', async (write) => {
    const reaction = () =>
      database.get<ReactionModel>('Reaction').prepareCreate((row) => {
        Object.assign(row, { postId: 'p1', userId: 'u1', emojiName: 'smile' });
      });
    const range = () =>
      database.get<PostsInChannelModel>('PostsInChannel').prepareCreate((row) => {
        Object.assign(row, { channelId: 'c1', earliest: 1, latest: 2 });
      });
    await operator[write]([reaction(), reaction(), range(), range()], 'both at once');
    await operator[write]([reaction(), range()], 'later');
    expect(await database.get('Reaction').query().fetchCount()).toBe(1);
    expect(await database.get('PostsInChannel').query().fetchCount()).toBe(1);
  });
});

test('a change of a row that is gone is left out, and the rest is stored', async () => {
  await operator.handleRole({ roles: [role('a', 'first'), role('b', 'second')], prepareRecordsOnly: false });
  // This update is prepared while `a` still exists, but written only after another batch has
  // deleted the row.
  const [gone] = await operator.handleRole({ roles: [role('a', 'changed')], prepareRecordsOnly: true });
  const deletion = (await database.get('Role').find('a')).prepareDestroyPermanently();
  await operator.batchRecords([deletion], 'delete');
  const others = await operator.handleRole({ roles: [role('b', 'changed')], prepareRecordsOnly: true });
  // The outdated update shares a batch with a valid one. It must neither bring `a` back nor make
  // the batch fail, which would lose the change of `b`.
  await operator.batchRecords([...(gone ? [gone] : []), ...others], 'update');
  expect(await roles()).toEqual([{ id: 'b', name: 'changed' }]);
});

test('a batch that fails stores nothing, rejects, and is logged', async () => {
  const models = await operator.handleRole({ roles: [role('a', 'first')], prepareRecordsOnly: true });
  // Only the next call of `batch` is replaced. It rejects inside `database.write`, so the error
  // passes through the same logging and rethrowing as a real one.
  vi.spyOn(database, 'batch').mockRejectedValueOnce(new Error('full'));
  await expect(operator.batchRecords(models, 'store roles')).rejects.toThrow('full');
  expect(logError).toHaveBeenCalledWith(expect.stringContaining('store roles'), expect.any(Error));
  expect(await roles()).toEqual([]);
});
