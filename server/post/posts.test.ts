/*
 * Tests reading, threads, refusals and search by sending requests to a test server as bob. Before
 * each test he creates the private channel quay, which write then fills. Expected lists run from
 * newest to oldest, because messages follows the answer's order.
 */
import type { PlainClient } from '@server/testing/plain_client';
import { TestServer } from '@server/testing/test_server';
import { beforeEach, expect, test } from 'vitest';
import { ServerErrors } from '@/constants/server_errors';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost, ApiPostList } from '@/types/post';

const server = new TestServer();
let bob: PlainClient;
let channel: ApiChannel;

beforeEach(async () => {
  bob = await server.signIn('bob');
  const { team_id } = await bob.channel('boats');
  channel = await bob.ask('POST', '/channels', { team_id, name: 'quay', display_name: 'Quay', type: 'P' });
});

const write = async (messages: string[], root?: ApiPost) => {
  const posts: ApiPost[] = [];
  // The posts are sent one after another, since the tests depend on the order of their times.
  for (const message of messages) posts.push(await bob.post(channel.id, message, { root_id: root?.id }));
  return posts;
};

const messages = ({ order, posts }: ApiPostList) => order.map((id) => posts[id]?.message);

test('a channel is read page by page, around a post and since a time', async () => {
  const [a, , c, d] = await write(['a', 'b', 'c', 'd', 'e']);
  const page = (query: string) => bob.ask<ApiPostList>('GET', `/channels/${channel.id}/posts?${query}`);
  const newest = await page('page=0&per_page=2');
  // The page holds d and e, so the next older post is c.
  expect([messages(newest), newest.prev_post_id]).toEqual([['e', 'd'], c?.id]);
  expect(messages(await page('page=1&per_page=2'))).toEqual(['c', 'b']);
  expect(messages(await page(`before=${c?.id}&per_page=60`))).toEqual(['b', 'a']);
  // The page after a post begins right next to it: b and c, not the newest two.
  expect(messages(await page(`after=${a?.id}&per_page=2`))).toEqual(['c', 'b']);

  await bob.ask('DELETE', `/posts/${a?.id}`);
  const changes = await page(`since=${d?.create_at}`);
  // Deleting a moves its update_at past the time of d, so it is listed along with e. The post d
  // itself is missing, because only later changes count. The result is e, not deleted, then a,
  // deleted.
  expect(changes.order.map((id) => changes.posts[id]?.delete_at !== 0)).toEqual([false, true]);
});

test('a page of a thread holds its first post beside the replies, and collapsed channels hold no replies', async () => {
  const [root] = await write(['root']);
  const [, second] = await write(['1', '2', '3'], root);
  const page = (query: string) => bob.ask<ApiPostList>('GET', `/posts/${root?.id}/thread?${query}`);
  // The root comes on top of the two replies asked for.
  expect(messages(await page('perPage=2&direction=up'))).toEqual(['3', '2', 'root']);
  // The reply named as the edge isn't part of the page, in either direction.
  expect(messages(await page(`perPage=60&fromPost=${second?.id}&direction=up`))).toEqual(['1', 'root']);
  expect(messages(await page(`perPage=60&fromCreateAt=${second?.create_at}&direction=down`))).toEqual(['3', 'root']);
  const collapsed = await bob.ask<ApiPostList>('GET', `/channels/${channel.id}/posts?collapsedThreads=true`);
  expect(messages(collapsed)).toEqual(['root']);
  // The replies are missing from the list but still counted.
  expect(collapsed.posts[root?.id ?? '']).toMatchObject({ reply_count: 3, is_following: true });
});

test('what cannot be posted says why', async () => {
  const [root] = await write(['root']);
  await bob.ask('DELETE', `/posts/${root?.id}`);
  const square = await bob.channel('town-square');
  // The limit of 10 leaves room for "Too late" and "Hello", so those posts fail for their own
  // reasons; the row of 11 letters is one too long.
  await server.control('config', { ExperimentalTownSquareIsReadOnly: 'true', MaxPostSize: '10' });
  const refusals = [
    { channel_id: channel.id, message: 'Too late', root_id: root?.id },
    { channel_id: square.id, message: 'Hello' },
    { channel_id: channel.id, message: 'x'.repeat(11) },
    { channel_id: channel.id, message: ' ' },
  ].map(async (post) => (await (await bob.fetch('POST', '/posts', { body: post })).json()).id);
  // Promise.all keeps the order of the requests, so each error stands in the place of its post.
  expect(await Promise.all(refusals)).toEqual([
    ServerErrors.DELETED_ROOT_POST_ERROR,
    ServerErrors.TOWN_SQUARE_READ_ONLY_ERROR,
    'model.post.is_valid.message_length.app_error',
    'api.context.invalid_body_param.app_error',
  ]);
});

// Of the two posts that "tid*" finds, the later one comes first. "tide -noon" finds nothing, as
// the only post with "tide" also has "noon", and the search for cleo is empty because bob wrote
// everything. The Japanese word is found although other characters adjoin it. Plain lowercasing
// would turn "İ" into an i with a separate dot, which "iskele" wouldn't match.
test.each([
  ['low tide', ['Low tide at noon']],
  ['tid*', ['Tidy up the quay', 'Low tide at noon']],
  ['"tide at" from:bob', ['Low tide at noon']],
  ['tide -noon', []],
  ['noon in:quay from:@cleo', []],
  ['議事録', ['本日の議事録です']],
  ['iskele', ['İSKELE açık']],
])('the search for %s finds %j', async (terms, found) => {
  await write(['Low tide at noon', 'Tidy up the quay', '本日の議事録です', 'İSKELE açık']);
  const { team_id } = channel;
  // The added filter keeps posts of other channels out of the result.
  const result = await bob.ask<ApiPostList>('POST', `/teams/${team_id}/posts/search`, { terms: `${terms} in:quay` });
  expect(messages(result)).toEqual(found);
});
