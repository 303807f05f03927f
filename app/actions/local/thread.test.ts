import { Navigation } from '@platform/navigation/navigation';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import { newChannel, newPost, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import * as navigation from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiPost } from '@/types/post';
import type { ApiThread } from '@/types/thread';
import * as actions from './thread';

vi.mock('@/utils/log');
vi.mock('@/navigation/navigation');

let store: Awaited<ReturnType<typeof openTestStore>>;
beforeEach(async () => {
  store = await openTestStore();
  await store.setSystem({ currentTeamId: 't1' });
  const town = newChannel(store.database, 'c1', { teamId: 't2', type: 'O', displayName: '$& Square' });
  const direct = newChannel(store.database, 'd1', { teamId: '', type: 'D', displayName: 'ann' });
  await save(store.database, town, direct);
});
afterEach(() => {
  EphemeralStoreSingleton.reset();
  NavigationStoreSingleton.reset();
  vi.clearAllMocks();
});

const post = (id: string, values: Partial<ApiPost> = {}): ApiPost => ({
  id,
  create_at: 10,
  update_at: 10,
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
const thread = (id: string, values: Partial<ApiThread> = {}): ApiThread => ({
  id,
  reply_count: 2,
  last_viewed_at: 100,
  is_following: true,
  unread_replies: 1,
  unread_mentions: 1,
  post: post(id),
  participants: [apiUser('ann'), apiUser('me', { username: 'old' }), { id: 'unknown' }],
  ...values,
});
const threads = () =>
  store.read('select id, reply_count, unread_replies, viewed_at, last_viewed_at from Thread order by id');

test('a team’s threads are stored with posts and people, and read all at once', async () => {
  vi.spyOn(Date, 'now').mockReturnValue(500);
  const received = [thread('p1'), thread('p2', { is_following: false }), thread('p3', { unread_replies: 0 })];
  await actions.processReceivedThreads(serverUrl, received, { teamId: 't2' });
  expect(await store.read('select username from User order by id')).toEqual(['ann', 'me']);
  expect(await store.read('select thread_id, team_id from ThreadsInTeam order by 1')).toEqual([
    'p1 t2',
    'p2 t2',
    'p3 t2',
  ]);
  expect(await store.read('select id from Post')).toHaveLength(3);

  await actions.markTeamThreadsAsRead(serverUrl, 't2');
  expect(await threads()).toEqual(['p1 2 0 500 500', 'p2 2 1 0 100', 'p3 2 0 0 100']);
  await actions.markThreadAsViewed(serverUrl, 'p2');
  await actions.updateThread(serverUrl, 'p3', { changes: { is_following: false, unread_replies: null } });
  expect(await threads()).toEqual(['p1 2 0 500 500', 'p2 2 1 100 500', 'p3 2 0 0 100']);
  expect((await actions.markThreadAsViewed(serverUrl, 'p9')).error?.message).toBe('Thread not found');
  vi.restoreAllMocks();
});

test('new posts begin threads or join them', async () => {
  const receive = async (...posts: ApiPost[]) =>
    store.operator.batchRecords(await actions.prepareThreadsFromNewPosts(store.operator, posts), 'new posts');
  await receive(post('p1'), post('p2', { type: 'system_join_channel' }));
  await receive(
    post('r1', { root_id: 'p1', reply_count: 6 }),
    post('r2', { root_id: 'p9', user_id: 'bob' }),
    post('r3', { root_id: 'p1', reply_count: 7 }),
  );
  expect(await threads()).toEqual(['p1 7 0 0 0']);
  expect(await store.read('select id from ThreadParticipant order by id')).toEqual(['p1-ann', 'p9-bob']);
  await actions.createThreadFromNewPost(serverUrl, post('r4', { root_id: 'p1', reply_count: 8 }));
  expect(await threads()).toEqual(['p1 8 0 0 0']);
});

test.each([
  ['a channel', 'c1', 'in $& Square', ['currentChannelId "c1"', 'currentTeamId "t2"', 'teamHistory ["t2"]']],
  ['a direct message', 'd1', 'ann', ['currentTeamId "t1"']],
])('the thread of %s opens in its team', async (_name, channelId, subtitle, system) => {
  await save(store.database, newPost(store.database, 'p1', { channelId }));
  expect(await actions.switchToThread(serverUrl, 'p1')).toEqual({});
  const options = { topBar: { title: { text: 'Thread' }, subtitle: { text: subtitle, color: expect.any(String) } } };
  expect(navigation.goToScreen).toHaveBeenCalledWith('Thread', '', { passProps: { rootId: 'p1' }, options });
  expect(EphemeralStoreSingleton.getCurrentThreadId()).toBe('p1');
  expect(await store.read("select id, value from System where id != 'currentUserId' order by id")).toEqual(system);
});

test('a notification about the thread on screen only clears what lies over it', async () => {
  await save(store.database, newPost(store.database, 'p1'));
  await Navigation.setRoot({ name: 'Home' });
  await Navigation.push({ name: 'Thread' });
  EphemeralStoreSingleton.setCurrentThreadId('p1');
  await actions.switchToThread(serverUrl, 'p1', { isFromNotification: true });
  expect(navigation.dismissAllOverlays).toHaveBeenCalledOnce();
  expect(navigation.goToScreen).not.toHaveBeenCalled();

  vi.mocked(navigation.dismissAllModalsAndPopToRoot).mockImplementation(Navigation.popToRoot);
  EphemeralStoreSingleton.setCurrentThreadId('p0');
  await actions.switchToThread(serverUrl, 'p1', { isFromNotification: true });
  expect(navigation.goToScreen).toHaveBeenCalledOnce();

  expect((await actions.switchToThread(serverUrl, 'p9')).error?.message).toBe('Post not found');
  expect(EphemeralStoreSingleton.getCurrentThreadId()).toBe('');
});

test('the threads of a team open in place of a channel', async () => {
  await store.setSystem({ currentChannelId: 'c1' });
  await actions.switchToGlobalThreads(serverUrl);
  expect(await store.read('select id, channel_ids from TeamChannelHistory')).toEqual(['t1 ["GlobalThreads"]']);
  expect(await store.read("select value from System where id = 'currentChannelId'")).toEqual(['""']);
  expect(navigation.goToScreen).toHaveBeenCalledWith('GlobalThreads', '', { options: { topBar: { visible: false } } });
  await store.setSystem({ currentTeamId: '' });
  expect((await actions.switchToGlobalThreads(serverUrl)).error?.message).toBe('no team to switch to');
  expect(navigation.goToScreen).toHaveBeenCalledOnce();
});
