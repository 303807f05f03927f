/*
 * Drives `createPost`, `retryFailedPost` and `returnToDraft` against a test server, and checks the
 * outcome on both sides: rows of the local `Post` table through SQL, and posts that `getAnn()`
 * finds at the server. Before a step, `fault` makes matching requests wait, break off or get a
 * chosen answer. A pending row has its own id as `pending_post_id`. It either gives way to the
 * server's copy, stays with a `failed` mark, or goes. Many tests watch a send in mid-flight, so
 * they keep its promise and await it only after they have changed something.
 */
import { expect, test, vi } from 'vitest';
import { readDraft, updateDraftMessage } from '@/actions/local/draft';
import { openTestPosts } from '@/actions/testing/test_posts';
import { getPostById } from '@/database/queries/post';
import { getCurrentUserId, getRecentReactions } from '@/database/queries/system';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import type { ApiPostList } from '@/types/post';
import { fetchPostsForChannel, fetchPostThread } from './post';
import { createPost, retryFailedPost, returnToDraft } from './send_post';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBoats, read, fault, collapseThreads } = openTestPosts();

/**
 * Passes no `draft`, so a message that is refused for good is put back nowhere: its row goes and
 * the caller gets the error.
 */
const say = (message: string, more: object = {}) =>
  createPost(server.url, { channel_id: getBoats().id, message, ...more });
/**
 * Gives a string for each row, first whether it is pending, then whether it has failed: '1 0' is
 * on its way, '1 1' has failed, '0 0' is the server's copy, and an empty list means no row. A
 * reason in `failed` is text, which differs from 0 too. The message is put between single quotes,
 * so it can't contain one.
 */
const stored = (message: string) =>
  read(`select (id = pending_post_id), coalesce(props ->> 'failed', 0) <> 0 from Post where message = '${message}'`);
/**
 * Counts instead of looking for one, so that a message sent twice shows up as 2.
 */
const onServer = async (message: string) => {
  const { posts } = await getAnn().ask<ApiPostList>('GET', `/channels/${getBoats().id}/posts`);
  return Object.values(posts).filter((post) => post.message === message).length;
};
/**
 * Looks only for a pending id, not for the mark, so it also finds a message that is still on its
 * way. Some tests need just that.
 */
const failedPost = async () => {
  const [id = ''] = await read('select id from Post where id = pending_post_id');
  const post = await getPostById(getStore().database, id);
  if (!post) throw new Error('No post is pending');
  return post;
};

test('a message shows before the server has it, and stays one message', async () => {
  await fault('POST', 'posts$', { delay: 200 });
  const sent = say('hello :smile: :nothing: :)');
  await expect.poll(() => stored('hello :smile: :nothing: :)')).toEqual(['1 0']);
  expect(await sent).toEqual({ data: true });
  expect(await stored('hello :smile: :nothing: :)')).toEqual(['0 0']);
  // The emoji written last comes first, and `:nothing:` is left out because no such emoji exists.
  expect(await getRecentReactions(getStore().database)).toEqual(['slightly_smiling_face', 'smile']);
});

test.each([false, true])(
  'a message that fails stays the last one, though the device’s clock is behind (a reply: %s)',
  async (isReply) => {
    await collapseThreads(isReply);
    const root = await getAnn().post(getBoats().id, 'Who sails?');
    await getAnn().post(getBoats().id, 'I do', { root_id: isReply ? root.id : '' });
    await fetchPostsForChannel(server.url, getBoats().id);
    if (isReply) await fetchPostThread(server.url, root.id);
    await fault('POST', 'posts$', { drop: true });
    // The argument is computed once, so the clock stands still, ten minutes back. A `create_at`
    // taken from it alone would sort the new message above the two that were just fetched.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 600_000);
    await say('Me too', { root_id: isReply ? root.id : '' });
    vi.mocked(Date.now).mockRestore();
    expect((await read('select message from Post order by create_at')).at(-1)).toBe('Me too');
  },
);

test('who answers in a thread that couldn’t be fetched gets what it lacks, without waiting for the next try', async () => {
  const root = await getAnn().post(getBoats().id, 'Who sails?');
  await fetchPostThread(server.url, root.id);
  await getAnn().post(getBoats().id, 'I do', { root_id: root.id });
  await fault('GET', 'thread', { status: 500 });
  await fetchPostThread(server.url, root.id);
  // Makes sure that the reply is really lacking, or the last check would prove nothing.
  expect(await stored('I do')).toEqual([]);
  await say('Me too', { root_id: root.id });
  // `send` starts the fetch of the thread without awaiting it, so the reply may come after `say`
  // has ended.
  await expect.poll(() => stored('I do')).toEqual(['0 0']);
});

test('a message that arrives after its writer has left the channel doesn’t stay to be sent again', async () => {
  const { database } = getStore();
  await fault('POST', 'posts$', { delay: 200 });
  const sent = say('Farewell');
  await expect.poll(() => stored('Farewell')).toEqual(['1 0']);
  // With the channel's row gone, `storeSent` deletes the pending post instead of storing the
  // server's copy, though the server has taken the message.
  await database.write(() => database.execute([{ sql: 'delete from MyChannel' }], ['MyChannel']), 'leave');
  await sent;
  expect([await stored('Farewell'), await onServer('Farewell')]).toEqual([[], 1]);
});

test('what others write stands below a message that has failed, though the device’s clock is ahead', async () => {
  // Taken before the spy is set: an implementation that called `Date.now` would call itself
  // without end.
  const { now } = Date;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() + 600_000);
  await fetchPostsForChannel(server.url, getBoats().id);
  const send = vi.spyOn(NetworkManagerSingleton.getClient(server.url), 'createPost');
  await fault('POST', 'posts$', { drop: true, times: 2 });
  await say('Me too');
  await retryFailedPost(server.url, await failedPost());
  expect(send).toHaveBeenCalledTimes(2);
  // The first try sends 0 and the second the server's time. The device's clock would give a time
  // ten minutes ahead, far over the limit of one minute.
  for (const [{ create_at }] of send.mock.calls) expect(create_at).toBeLessThan(now() + 60_000);
  clock.mockRestore();
  await new Promise((resolve) => setTimeout(resolve, 1100)); // answers name whole seconds
  await getAnn().post(getBoats().id, 'And I');
  await fetchPostsForChannel(server.url, getBoats().id);
  expect((await read('select message from Post order by create_at')).slice(-2)).toEqual(['Me too', 'And I']);
});

test('messages of one millisecond are all sent; one that is on its way isn’t sent again', async () => {
  // With the clock standing still at t, `newPendingId` has to count up: if t is unused, one
  // message gets t and the other t + 1.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  const userId = await getCurrentUserId(getStore().database);
  // Both messages 'three' share this id. The second finds the row of the first, not marked as
  // failed, and so gives `data: false` without sending.
  const again = { pending_post_id: `${userId}:1` };
  const results = await Promise.all([say('one'), say('two'), say('three', again), say('three', again)]);
  vi.mocked(Date.now).mockRestore();
  expect(results.map(({ data }) => data)).toEqual([true, true, true, false]);
  expect(await Promise.all(['one', 'two', 'three'].map(onServer))).toEqual([1, 1, 1]);
});

// None of these answers refuses the message for good, so `createPost` gives `data: true` and the
// row stays, marked. Status 200 alone doesn't count as success.
test.each([
  ['the line breaks', { drop: true }, ['1 1']],
  ['the answer is no JSON', { status: 200, body: 'Back in a minute' }, ['1 1']],
  ['the answer is no post', { status: 200, body: { error: 'login required' } }, ['1 1']],
  ['the session has ended', { status: 401, body: { id: 'api.context.session_expired' } }, ['1 1']],
])('when %s, a message stays to be sent again', async (_reason, trouble, expected) => {
  await fault('POST', 'posts$', trouble);
  expect(await say('hello')).toEqual({ data: true });
  expect(await stored('hello')).toEqual(expected);
  // The user is still known, even after a 401: sending never logs out.
  expect(await getCurrentUserId(getStore().database)).toBeTruthy();
});

test('a message that is refused for good goes with an error, but stays when that was its second try', async () => {
  const refusal = { status: 403, body: { id: 'api.post.create_post.town_square_read_only' } };
  await fault('POST', 'posts$', refusal);
  expect([await say('hello'), await stored('hello')]).toEqual([{ error: expect.any(Error) }, []]);

  await fault('POST', 'posts$', { drop: true });
  await say('hello');
  await fault('POST', 'posts$', refusal);
  // `retryFailedPost` doesn't check for refusals that are final. It only marks the post again, so
  // the text isn't lost.
  await retryFailedPost(server.url, await failedPost());
  expect(await stored('hello')).toEqual(['1 1']);
});

test('a refused message keeps the reason until another try, and can go back to its draft with its file', async () => {
  const file = { id: 'f1', name: 'Tides', extension: 'txt', size: 1 };
  const place = { serverUrl: server.url, channelId: getBoats().id, rootId: '' };
  const reason = () => read("select props ->> 'failed' from Post");
  await updateDraftMessage(place, 'typed since');
  // 403 is among `REFUSALS`, so the mark holds the server's message, but `api.links` isn't in
  // `NEVER_TAKEN`, so the post stays.
  await fault('POST', 'posts$', { status: 403, body: { id: 'api.links', message: 'No links' } });
  await createPost(server.url, { channel_id: getBoats().id, message: 'See paint.example' }, { files: [file] });
  expect(await reason()).toEqual(['No links']);
  await fault('POST', 'posts$', { drop: true });
  await retryFailedPost(server.url, await failedPost());
  // A broken line has no status code, so the mark is plain `true`, which SQL reads as 1.
  expect(await reason()).toEqual(['1']);

  await returnToDraft(server.url, await failedPost());
  const draft = await readDraft(place);
  // The message goes in front of what was typed since, on a line of its own. The file is compared
  // loosely because `returnToDraft` adds a `clientId`. No row is left in `Post`.
  expect([draft?.message, draft?.files, await reason()]).toEqual([
    'See paint.example\ntyped since',
    [expect.objectContaining(file)],
    [],
  ]);
});

test('a second try goes without the priority that the server has switched off since', async () => {
  await fault('POST', 'posts$', { status: 403 });
  await say('hello', { metadata: { priority: { priority: 'urgent', requested_ack: true } } });
  const configs = [{ id: 'PostPriority', value: 'false' }];
  // The stored post keeps its priority. Only `withOfferedPriority`, which runs at each try, takes
  // it off.
  await getStore().operator.handleConfigs({ configs, configsToDelete: [], prepareRecordsOnly: false });
  await retryFailedPost(server.url, await failedPost());
  const { order, posts } = await getAnn().ask<ApiPostList>('GET', `/channels/${getBoats().id}/posts`);
  const sent = posts[order[0] ?? ''];
  expect([sent?.message, sent?.metadata?.priority]).toEqual(['hello', undefined]);
});

test('a failed message is sent again, once, though its first answer was lost', async () => {
  const client = NetworkManagerSingleton.getClient(server.url);
  const { createPost: send } = client;
  // The server stores the post, but the app sees an error, as when an answer is lost.
  vi.spyOn(client, 'createPost').mockImplementationOnce(async (post) => {
    await send(post);
    throw new Error('lost');
  });
  // The next look at the channel's posts fails too, since it could find the server's copy and hide
  // the failure.
  vi.spyOn(client, 'getPosts').mockRejectedValueOnce(new Error('offline'));
  await say('hello');
  const post = await failedPost();

  await fault('POST', 'posts$', { drop: true });
  expect((await retryFailedPost(server.url, post)).error).toBeInstanceOf(Error);
  expect(await stored('hello')).toEqual(['1 1']);

  // The first call clears the mark, so the second finds nothing to retry. Both give an empty
  // object.
  expect(await Promise.all([post, post].map((one) => retryFailedPost(server.url, one)))).toEqual([{}, {}]);
  expect(await stored('hello')).toEqual(['0 0']);
  // The pending row is gone by now, so the server's copy is found by its pending id and no draft
  // is made.
  expect((await returnToDraft(server.url, post)).sent?.message).toBe('hello');
  expect(await onServer('hello')).toBe(1);
});

test('a message that was confirmed late, while the offer to try again was open, isn’t sent again', async () => {
  await fault('POST', 'posts$', { delay: 200 });
  const sent = say('hello');
  await expect.poll(() => stored('hello')).toEqual(['1 0']);
  const post = await failedPost();
  await sent;
  const send = vi.spyOn(NetworkManagerSingleton.getClient(server.url), 'createPost');
  expect(await retryFailedPost(server.url, post)).toEqual({});
  expect(send).not.toHaveBeenCalled();
});

test('a message that got through by another try doesn’t come back when the first one ends', async () => {
  // Does nothing until the client is called, which puts the real `reject` here. The first try then
  // hangs until the test ends it.
  let fail = () => {};
  const client = NetworkManagerSingleton.getClient(server.url);
  vi.spyOn(client, 'createPost').mockImplementationOnce(
    () => new Promise((_, reject) => (fail = () => reject(new Error('timeout')))),
  );
  const sent = say('hello');
  await expect.poll(() => stored('hello')).toEqual(['1 0']);
  const post = await failedPost();
  // Without the mark, `retryFailedPost` would return at once, as for a message on its way.
  await getStore().database.write(
    () => post.update((row) => Object.assign(row, { props: { failed: true } })), // as after a long wait
    'fail',
  );
  expect(await retryFailedPost(server.url, post)).toEqual({});
  // The first try now wants to mark its post as failed, but `markAsFailed` finds no row under the
  // pending id and leaves the server's copy alone.
  fail();
  await sent;
  expect(await stored('hello')).toEqual(['0 0']);
});

test.each([
  ['counts as the latest post of its channel, which its writer has read', false],
  ['belongs to its thread alone while threads are collapsed', true],
])('a reply %s', async (_name, isCollapsed) => {
  await collapseThreads(isCollapsed);
  const root = await getAnn().post(getBoats().id, 'Who sails today?');
  // The channel starts as unread, so that the test can tell whether writing the reply has marked
  // it as read.
  await getStore().database.write(
    () => getStore().database.execute([{ sql: 'update MyChannel set is_unread = 1' }], ['MyChannel']),
    'unread',
  );
  const [before] = await read('select last_post_at from MyChannel');
  await say('I do', { root_id: root.id });
  const [after] = await read('select last_post_at from MyChannel');
  expect(Number(after) > Number(before)).toBe(!isCollapsed);
  expect(await read('select is_unread from MyChannel')).toEqual([isCollapsed ? '1' : '0']);
});
