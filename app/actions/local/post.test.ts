import { beforeEach, expect, test, vi } from 'vitest';
import { sendEphemeralPost } from '@/actions/remote/ephemeral_post';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import { apiChannel, apiMember, apiUser } from '@/database/testing/test_records';
import type { ApiPost } from '@/types/post';
import { storeMyChannelsForTeam } from './channel';
import * as actions from './post';

vi.mock('@/utils/log');

let store: Awaited<ReturnType<typeof openTestStore>>;
beforeEach(async () => {
  store = await openTestStore();
  await storeMyChannelsForTeam(serverUrl, [apiChannel('c1')], { memberships: [apiMember('c1')], isCRTEnabled: false });
});

const apiPost = (id: string, create_at: number, values: Partial<ApiPost> = {}): ApiPost => ({
  id,
  create_at,
  update_at: create_at,
  edit_at: 0,
  delete_at: 0,
  user_id: 'ann',
  channel_id: 'c1',
  root_id: '',
  original_id: '',
  message: id,
  type: '',
  pending_post_id: '',
  ...values,
});
const receive = (...posts: ApiPost[]) => {
  const order = posts.map(({ id }) => id).reverse();
  return actions.storePostsForChannel(serverUrl, 'c1', {
    posts,
    order,
    previousPostId: '',
    actionType: 'RECEIVED_IN_CHANNEL',
    users: [apiUser('ann')],
  });
};
const posts = () => store.read('select id from Post order by create_at');
const times = () => store.read('select last_post_at, last_fetched_at from MyChannel');

test.each([
  ['counts as the channel’s latest post', false, ['200 250'], ['0']],
  ['belongs to its thread alone while threads are collapsed', true, ['100 250'], ['1']],
])('a reply %s', async (_name, isCollapsed, expectedTimes, threads) => {
  if (isCollapsed) await store.collapseThreads();
  await receive(apiPost('p1', 100), apiPost('p2', 200, { root_id: 'p1', update_at: 250 }));
  expect(await times()).toEqual(expectedTimes);
  expect(await store.read('select count(*) from Thread')).toEqual(threads);
  expect(await store.read("select earliest, latest from PostsInChannel where channel_id = 'c1'")).toEqual(['100 200']);

  await receive(apiPost('p0', 50));
  expect(await posts()).toEqual(['p0', 'p1', 'p2']);
  expect(await times()).toEqual(expectedTimes);
});

test.each([
  ['is noted', '', [], ['0 200']],
  ['isn’t noted while the server has posts before the page', 'p0', [], ['100 200']],
  ['isn’t noted when an event has begun a later stretch', '', [apiPost('p9', 900)], ['100 200', '900 900']],
])('that a page holds the channel’s first post %s', async (_name, previousPostId, later, stretches) => {
  const page = [apiPost('p1', 100), apiPost('p2', 200)];
  await receive(...page);
  if (later.length) await receive(...later);
  await actions.noteFirstPost(serverUrl, 'c1', { posts: page, order: ['p2', 'p1'], previousPostId });
  expect(await store.read('select earliest, latest from PostsInChannel order by latest')).toEqual(stretches);
});

test('an incomplete post doesn’t set its channel’s times back', async () => {
  await receive(apiPost('p1', 100));
  await receive(JSON.parse('{ "id": "p2", "channel_id": "c1", "delete_at": 0 }'));
  expect(await times()).toEqual(['100 100']);
});

test('posts go with all that hangs off them, one by one, as a row of several or in bulk', async () => {
  await store.collapseThreads();
  const reactions = [{ user_id: 'me', post_id: 'p1', emoji_name: 'smile', create_at: 1 }];
  const all = ['p1', 'p2', 'p3', 'p4', 'p5'].map((id, i) => apiPost(id, i + 1, { metadata: { reactions } }));
  await receive(...all, apiPost('r1', 9, { root_id: 'p1' }), apiPost('r5', 10, { root_id: 'p5' }));
  const dependants = () =>
    store.read(
      'select post_id from Reaction union select root_id from PostsInThread union select id from Thread order by 1',
    );

  await actions.removePost(serverUrl, apiPost('p1', 1));
  expect(await dependants()).toEqual(['p2', 'p3', 'p4', 'p5']);
  const row = { type: 'system_combined_user_activity', props: { system_post_ids: ['p2', 'gone', 'p3'] } };
  const combined = { ...row, id: 'user-activity-p2_gone_p3' };
  expect(await actions.removePost(serverUrl, combined)).toEqual({ post: combined });
  expect((await actions.removePost(serverUrl, { ...row, id: 'p4' })).error?.message).toContain('Invalid prefix');
  expect(await posts()).toEqual(['p4', 'p5', 'r1', 'r5']);
  const post = await store.database.get('Post').find('p5');
  await actions.deletePosts(serverUrl, ['p5', 'gone']);
  expect(await actions.deletePosts(serverUrl, [])).toEqual({});
  expect([await posts(), await dependants()]).toEqual([['p4', 'r1', 'r5'], ['p4']]);
  expect(post.row.state).toBe('gone');
});

test('a person acknowledges a post once, and may take it back; a deletion leaves the bare post', async () => {
  await receive(apiPost('p1', 1, { metadata: { priority: { priority: 'urgent' } }, props: { a: 1 } }));
  const content = async () => (await store.read('select metadata from Post'))[0];
  await actions.addPostAcknowledgement(serverUrl, 'p1', { userId: 'me', acknowledgedAt: 5 });
  await actions.addPostAcknowledgement(serverUrl, 'p1', { userId: 'ann', acknowledgedAt: 6 });
  await actions.addPostAcknowledgement(serverUrl, 'p1', { userId: 'me', acknowledgedAt: 7 });
  await actions.removePostAcknowledgement(serverUrl, 'p1', 'ann');
  const acknowledgements = [{ user_id: 'me', acknowledged_at: 5, post_id: 'p1' }];
  expect(JSON.parse((await content()) ?? '')).toEqual({ priority: { priority: 'urgent' }, acknowledgements });

  expect((await actions.removePostAcknowledgement(serverUrl, 'p9', 'ann')).error?.message).toBe('Post not found');

  await actions.markPostAsDeleted(serverUrl, { id: 'p1' });
  expect(
    await store.read("select message || ifnull(props, '') || ifnull(metadata, '') from Post where delete_at"),
  ).toEqual(['']);
  expect((await actions.markPostAsDeleted(serverUrl, { id: 'p9' })).error?.message).toBe('Post not found');
});

test('the device’s own posts come at the end of the channel, though its clock is behind the server’s', async () => {
  const ahead = Date.now() + 600_000;
  await receive(apiPost('p1', ahead));
  const { post } = await sendEphemeralPost(serverUrl, 'done', { channelId: 'c1', userId: 'bot' });
  const [first, second] =
    (
      await actions.sendAddToChannelEphemeralPost(serverUrl, apiUser('me'), {
        addedUsernames: ['ann', 'bob'],
        messages: ['a', 'b'],
        channelId: 'c1',
        rootId: 'p1',
      })
    ).posts ?? [];
  expect(await store.read('select message, type, user_id, root_id from Post order by type, message')).toEqual([
    'p1  ann ',
    'done system_ephemeral bot ',
    'a system_ephemeral_add_to_channel me p1',
    'b system_ephemeral_add_to_channel me p1',
  ]);
  expect(second?.create_at).toBe(first?.create_at);
  expect(second?.props).toEqual({ username: 'me', addedUsername: 'bob' });
  expect(await store.read('select earliest, latest from PostsInChannel')).toEqual([`${ahead} ${ahead + 2}`]);
  expect(second?.create_at).toBe(ahead + 2);
  expect(post?.id).not.toBe(first?.id);
  expect((await sendEphemeralPost(serverUrl, 'done', { channelId: '' })).error?.message).toBe('channel Id not defined');
});

test('reading gives nothing where there is no store', async () => {
  await receive(apiPost('p1', 1), apiPost('p2', 2));
  expect((await actions.getPosts(serverUrl, ['p1', 'p2', 'p3'], 'desc')).map(({ id }) => id)).toEqual(['p2', 'p1']);
  expect(await actions.getUsersCountFromMentions(serverUrl, ['ann', 'nobody'])).toBe(1);
  expect(await actions.getPosts('https://gone.example', ['p1'])).toEqual([]);
  expect(await actions.getUsersCountFromMentions('https://gone.example', ['ann'])).toBe(0);
});
