/*
 * Tests `deriveEach`, which turns a changing list of keys into a list of results and keeps these
 * up to date as the database changes. A random run compares it with a plain computation over the
 * stored rows. The other tests steer the answers by hand to pin down when a list comes out, when a
 * source is let go, what a failed read does and what results are kept.
 */
import { seededRandom } from '@server/seed/random';
import { BehaviorSubject, Subject } from 'rxjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { PostModel } from '@/database/models/post';
import { newPost, openTestOperator, save, settle } from '@/database/testing/test_database';
import { type Derive, deriveEach } from './derive';
import { type Lookup, recordById, recordsBy } from './lookups';

const POSTS = recordById<PostModel>('Post');
const REPLIES = recordsBy<PostModel>('Post', 'root_id');

/**
 * Starts `deriveEach` on a list that the test can replace, and collects what it emits. It
 * unsubscribes when the test ends, even if the test fails.
 */
async function watch<Result>(first: string[], derive: Derive<string, Result>) {
  const { database } = await openTestOperator();
  // Hands over its current list on subscription and keeps the latest one in `value`, which the
  // random test reads.
  const lists = new BehaviorSubject(first);
  const emitted: Result[][] = [];
  const failed = vi.fn();
  const subscription = deriveEach(database, lists, derive).subscribe({
    next: (all) => emitted.push(all),
    error: failed,
  });
  onTestFinished(() => subscription.unsubscribe());
  return { database, lists, emitted, failed, subscription };
}

test('results follow random writes and lists, also where one answer leads to the next question', async () => {
  const describe: Derive<string, string> = (id, get) => {
    const post = get(POSTS, id);
    // What to ask here depends on the first answer, so a post that moves to another root must also
    // change what is watched.
    const root = post && get(POSTS, post.rootId);
    // Sorted, as the order in which the replies are read doesn't matter here.
    const replies = get(REPLIES, id)?.map(({ message }) => message) ?? [];
    return `${id}: ${post?.message} to ${root?.message}, answered by ${replies.toSorted()}`;
  };
  const { database, lists, emitted } = await watch([], describe);
  const posts = database.get<PostModel>('Post');
  // The fixed seed repeats the same run, so a failure can be reproduced.
  const random = seededRandom(1);
  // With no more than twelve ids, p0 to p11, writes often meet the same posts, and an id may have
  // no post.
  const anyId = () => `p${Math.floor(random() * 12)}`;
  const write = async (message: string) => {
    const [id, rootId, choice] = [anyId(), anyId(), random()];
    const post = await posts.findOptional(id);
    // Also writes a new record in a tenth of the cases where the id is already taken. Of the rest,
    // 0.1 to 0.3 deletes, 0.3 to 0.9 edits, and the remainder runs plain SQL.
    if (!post || choice < 0.1) return database.batch([newPost(database, id, { message, rootId })]);
    if (choice < 0.3) return database.batch([post.prepareDestroyPermanently()]);
    if (choice < 0.9) return post.update((row) => Object.assign(row, { message, rootId }));
    // Moves all replies of one post to another and names just the table, not the rows it changes.
    return database.execute([{ sql: 'update Post set root_id = ? where root_id = ?', args: [rootId, id] }], ['Post']);
  };

  for (let round = 0; round < 40; round++) {
    for (let step = 0; step < 4; step++) {
      // The set removes repeated ids, so a list has between one and eight of them.
      if (random() < 0.2) lists.next([...new Set(Array.from({ length: 8 }, anyId))]);
      await database.write<unknown>(() => write(`${round}.${step}`), 'random');
    }
    // Works out the expected texts from all the stored posts, without any lookup, so a mistake in
    // those can't hide itself.
    const stored = await posts.query().fetch();
    const find = (id?: string) => stored.find((post) => post.id === id);
    const expected = lists.value.map((id) => {
      const replies = stored.filter(({ rootId }) => rootId === id).map(({ message }) => message);
      return `${id}: ${find(id)?.message} to ${find(find(id)?.rootId)?.message}, answered by ${replies.toSorted()}`;
    });
    // Results arrive some time after the write, and lists in between may differ, so only the
    // latest has to match in the end.
    await expect.poll(() => emitted.at(-1), { interval: 1 }).toEqual(expected);
  }
});

test('a list shows only when it is whole, and what nobody asks for any more is let go', async () => {
  const streams = { a: new Subject<string>(), b: new Subject<string>() };
  // Answers from a stream instead of the database, so the test decides when each key gets its
  // answer.
  const STREAMS: Lookup<string> = { observe: (_, key) => (key === 'a' ? streams.a : streams.b) };
  const { lists, emitted, subscription } = await watch(['a'], (key, get) => get(STREAMS, key) ?? 'unread');
  await settle();
  streams.a.next('A');
  await settle();
  lists.next(['a', 'b']);
  await settle();
  // The key b has no answer yet, so the longer list is held back and "unread" doesn't show up in
  // its place.
  expect(emitted).toEqual([['A']]);

  lists.next(['b']);
  streams.b.next('B');
  await settle();
  // The list of a and b was still waiting when its successor came. The answer for b completes it,
  // so it comes out first and the shorter list follows.
  expect(emitted).toEqual([['A'], ['A', 'B'], ['B']]);
  // The current list no longer has a, so its stream is dropped while that of b stays in use.
  expect([streams.a.observed, streams.b.observed]).toEqual([false, true]);
  subscription.unsubscribe();
  expect(streams.b.observed).toBe(false);
});

test('a read that fails is an error, and no empty result', async () => {
  // If the failure passed for a missing answer, the result would be "none".
  const BROKEN: Lookup<string> = { keyColumns: {}, read: () => Promise.reject(new Error('disk')) };
  const { emitted, failed } = await watch(['a'], (key, get) => get(BROKEN, key) ?? 'none');
  await settle();
  // Nothing was emitted, and the error arrived once.
  expect([emitted, failed.mock.calls]).toEqual([[], [[new Error('disk')]]]);
});

test('a write that names no rows renews only the results that it has changed', async () => {
  // Builds a new object on each call, so the identity of a result tells whether it was derived
  // again.
  const { database, emitted } = await watch(['p1', 'p2'], (id, get) => ({ message: get(POSTS, id)?.message }));
  await save(database, newPost(database, 'p1'), newPost(database, 'p2'));
  await settle();
  const before = emitted.at(-1);
  const edit = { sql: `update Post set message = 'new' where id = 'p2'` };
  // Names the table alone, so nothing here says that p1 is unaffected.
  await database.write(() => database.execute([edit], ['Post']), 'edit');
  await settle();
  // Compares by identity: an equal but newly built object for p1 would fail.
  expect(emitted.at(-1)?.[0]).toBe(before?.[0]);
  expect(emitted.at(-1)?.[1]).toEqual({ message: 'new' });
});
