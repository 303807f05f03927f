/*
 * Exercises thread following, unread counts, paging and notifications through real requests to a
 * running server. Bob, Cleo, a channel and a root post by Cleo are made afresh before each test,
 * and the tests add replies to them. Expected counts therefore depend on who wrote, who was
 * mentioned and what was read.
 */
import type { PlainClient } from '@server/testing/plain_client';
import { TestServer } from '@server/testing/test_server';
import { beforeEach, expect, test } from 'vitest';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost } from '@/types/post';
import type { ApiThread, ApiThreads } from '@/types/thread';

/**
 * Created above the `beforeEach` below so that its own reset runs first; otherwise the reset would
 * come after the sign-ins and the root post.
 */
const server = new TestServer();
let bob: PlainClient;
let cleo: PlainClient;
let boats: ApiChannel;
let root: ApiPost;

beforeEach(async () => {
  bob = await server.signIn('bob');
  cleo = await server.signIn('cleo');
  boats = await bob.channel('boats');
  root = await cleo.post(boats.id, 'Who has seen the long rope?');
});

/**
 * Reads `boats` when called, so it works only after the setup has run.
 */
const threadsOf = (client: PlainClient, query = '') =>
  client.ask<ApiThreads>('GET', `/users/me/teams/${boats.team_id}/threads?per_page=60&${query}`);

test('whoever takes part follows a thread and has it unread until it is read', async () => {
  const dan = await server.signIn('dan');
  const reply = await bob.post(boats.id, 'On pier 2. @dan moved it', { root_id: root.id });
  // Gives undefined if the thread is not in the unread list, which happens both when it is read
  // and when it is not followed.
  const unread = async (client: PlainClient) => {
    const { threads } = await threadsOf(client, 'unread=true');
    const thread = threads?.find(({ id }) => id === root.id);
    return thread && [thread.unread_replies, thread.unread_mentions];
  };
  // Cleo wrote the root and has one unread reply, Dan has the same reply with a mention in it, and
  // Bob has nothing unread because he wrote it.
  expect(await Promise.all([cleo, dan, bob].map(unread))).toEqual([[1, 0], [1, 1], undefined]);

  const path = `/users/me/teams/${boats.team_id}/threads/${root.id}`;
  // A second ahead, so that the time surely lies after the reply's creation.
  await cleo.ask('PUT', `${path}/read/${Date.now() + 1000}`, {});
  expect(await unread(cleo)).toBeUndefined();
  // Moves the read mark to just before the reply, so it counts as unread again.
  await cleo.ask('POST', `${path}/set_unread/${reply.id}`);
  expect(await unread(cleo)).toEqual([1, 0]);

  // The membership stays, with `following` false. Bob's next reply doesn't mention Dan, so it
  // doesn't bring him back, though the thread still counts both replies.
  await dan.ask('DELETE', `${path}/following`, {});
  await bob.post(boats.id, 'Found it', { root_id: root.id });
  expect(await unread(dan)).toBeUndefined();
  expect(await dan.ask<ApiThread>('GET', path)).toMatchObject({ is_following: false, reply_count: 2 });
});

test('a list of threads goes on before its last, and tells what changed or vanished since', async () => {
  const others: ApiPost[] = [];
  for (const message of ['a', 'b', 'c']) {
    const post = await cleo.post(boats.id, message);
    // The answer is what makes Cleo a follower; a post without one would not appear in her list.
    await cleo.post(boats.id, 'answer', { root_id: post.id });
    others.push(post);
  }
  const ids = ({ threads }: ApiThreads) => threads?.map(({ id }) => id);
  const [a, b, c] = others.map(({ id }) => id);
  const newest = await threadsOf(cleo);
  expect(ids(newest)?.slice(0, 3)).toEqual([c, b, a]);
  expect(ids(await threadsOf(cleo, `before=${c}`))?.slice(0, 2)).toEqual([b, a]);

  // One millisecond after the newest reply, so the untouched thread `c` drops out and just the two
  // changes below remain.
  const since = (newest.threads?.[0]?.last_reply_at ?? 0) + 1;
  await cleo.ask('DELETE', `/posts/${a}`);
  await cleo.ask('DELETE', `/users/me/teams/${boats.team_id}/threads/${b}/following`, {});
  const changed = await threadsOf(cleo, `since=${since}&deleted=true`);
  // The thread she left is reported as no longer followed, and the deleted one is still followed
  // but has a deletion time.
  expect(changed.threads?.map(({ id, is_following, delete_at }) => [id, is_following, delete_at !== 0])).toEqual([
    [b, false, false],
    [a, true, true],
  ]);
});

test('people who do not collapse threads hear of no thread, and are called for answers if they wish', async () => {
  // With this preference Cleo gets no thread events, so the reply reaches her as 'posted' alone.
  const setting = { user_id: cleo.id, category: 'display_settings', name: 'collapsed_reply_threads', value: 'off' };
  await cleo.ask('PUT', '/users/me/preferences', [setting]);
  await cleo.ask('PUT', '/users/me/patch', { notify_props: { comments: 'root' } });
  await cleo.connect();
  await bob.post(boats.id, 'On pier 2', { root_id: root.id });
  await expect.poll(() => cleo.heard).toEqual(['posted']);
  // The mentions travel as JSON text inside the event. Cleo is in them without being named,
  // through the setting for comments.
  expect(cleo.events.at(-1)?.data.mentions).toBe(JSON.stringify([cleo.id]));
});

test.each([
  ['always_on', 1],
  ['disabled', 0],
])('with collapsed threads %s, who replies has %i mentions left in the channel', async (CollapsedThreads, left) => {
  // Lasts until the reset before the next test.
  await server.control('config', { CollapsedThreads });
  await bob.ask('POST', '/channels/members/me/view', { channel_id: boats.id });
  await cleo.post(boats.id, '@bob look');
  await bob.post(boats.id, 'On pier 2', { root_id: root.id });
  expect(await bob.ask('GET', `/channels/${boats.id}/members/${bob.id}`)).toMatchObject({ mention_count_root: left });
});
