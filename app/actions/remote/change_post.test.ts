import { beforeEach, expect, test, vi } from 'vitest';
import { openTestPosts } from '@/actions/testing/test_posts';
import type { ApiPost } from '@/types/post';
import * as actions from './change_post';
import { fetchPostById, fetchPostsForChannel } from './post';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getAnn, getBoats, read, requests, fault, collapseThreads } = openTestPosts();

let post: ApiPost;
beforeEach(async () => {
  const bob = await server.signIn('bob');
  post = await bob.post(getBoats().id, 'one');
  await fetchPostById(server.url, post.id);
  await requests();
});

const row = (columns: string) => read(`select ${columns} from Post where id = '${post.id}'`);

test('a post is edited with all that the server makes of it, and pinned', async () => {
  await actions.editPost(server.url, post.id, 'See https://example.com/tides');
  expect(await row("message, edit_at > 0, json_array_length(metadata, '$.embeds')")).toEqual([
    'See https://example.com/tides 1 1',
  ]);
  await actions.togglePinPost(server.url, post.id);
  expect(await row('is_pinned')).toEqual(['1']);
  await actions.togglePinPost(server.url, post.id, { wasPinned: false }); // somebody else was faster
  expect(await row('is_pinned')).toEqual(['1']);
  await fault('POST', 'unpin', { status: 403 });
  expect((await actions.togglePinPost(server.url, post.id)).error).toBeInstanceOf(Error);
  expect(await row('is_pinned')).toEqual(['1']);
});

test('nothing is sent about a post that isn’t stored', async () => {
  const calls = [actions.togglePinPost(server.url, 'x'), actions.markPostAsUnread(server.url, 'x')];
  expect(await Promise.all([...calls, actions.editPost(server.url, 'x', 'text')])).toEqual([{}, {}, {}]);
  expect(await requests()).toEqual([]);
});

test.each([
  ['all messages', false, '3 1'],
  ['those outside threads, while threads are collapsed', true, '2 0'],
])('a post marked as unread counts %s from there on', async (_what, isCollapsed, expected) => {
  await collapseThreads(isCollapsed);
  await getAnn().post(getBoats().id, '@bob two', { root_id: post.id });
  await getAnn().post(getBoats().id, 'three');
  await actions.markPostAsUnread(server.url, post.id);
  expect(await read('select message_count, mentions_count from MyChannel')).toEqual([expected]);
  expect(await read('select last_viewed_at from MyChannel')).toEqual([String(post.create_at - 1)]);
});

test('a row of several posts is deleted with all of them, or not at all', async () => {
  const bob = await server.signIn('bob');
  const other = await bob.post(getBoats().id, 'two');
  await fetchPostsForChannel(server.url, getBoats().id);
  const ids = [post.id, other.id];
  const item = {
    id: `user-activity-${ids.join('_')}`,
    type: 'system_combined_user_activity',
    props: { system_post_ids: ids },
  };
  const left = () => read(`select message from Post where id in ('${ids.join("','")}') order by create_at`);
  await fault('DELETE', 'posts', { status: 403, times: 2 });
  expect((await actions.deletePost(server.url, item)).error).toBeInstanceOf(Error);
  expect(await left()).toEqual(['one', 'two']);
  expect((await actions.deletePost(server.url, item)).error).toBeUndefined();
  expect(await left()).toEqual([]);
});

test('a page that was asked for before doesn’t bring a deleted post back', async () => {
  await fault('GET', '/posts\\?', { delay: 500 });
  const page = fetchPostsForChannel(server.url, getBoats().id);
  await expect.poll(async () => JSON.stringify(await requests())).toContain('/posts?');
  await actions.deletePost(server.url, post);
  await page;
  expect(await row('id')).toEqual([]);
});

test('an acknowledgement is given and taken back', async () => {
  const given = () => row("json_array_length(metadata, '$.acknowledgements')");
  await actions.acknowledgePost(server.url, post.id);
  expect(await given()).toEqual(['1']);
  await actions.unacknowledgePost(server.url, post.id);
  expect(await given()).toEqual(['0']);
});
