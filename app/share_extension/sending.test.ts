/*
 * Tests `send` from the share's state to the posts that a test server holds. The first test loses
 * each answer after the post has been made, and checks that trying again adds nothing unless the
 * channel or text differs. The second checks that a share to a deactivated person ends as a
 * failure before any request for a post.
 */
import * as page from '@platform/media/shared_data';
import { expect, test, vi } from 'vitest';
import { openTestPosts } from '@/actions/testing/test_posts';
import { getCurrentUserId } from '@/database/queries/system';
import { apiChannel, apiUser } from '@/database/testing/test_records';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import type { ApiPostList } from '@/types/post';
import { send } from './sending';
import { getShareExtensionState, setShareExtensionState } from './state';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@platform/media/shared_data');
vi.mock('@/utils/log');

const { server, getAnn, getBoats, getStore } = openTestPosts();

test('after a lost answer the same share stays one post, and one that has changed is posted too', async () => {
  const notes: Record<string, string> = {};
  // The two mocks share one object, so a time noted by one call of `send` can be read by the next,
  // as it would be after a reload.
  vi.mocked(page.writeShareNote).mockImplementation(async (name, text) => void Object.assign(notes, { [name]: text }));
  vi.mocked(page.readShareNote).mockImplementation(async (name) => notes[name]);
  const client = NetworkManagerSingleton.getClient(server.url);
  // Taken before the spy replaces it, since the mock below has to reach the real method.
  const { createPost } = client;
  vi.spyOn(client, 'createPost').mockImplementation(async (post) => {
    // The server has stored the post by the time the error is thrown, so `send` sees a failure
    // although the post exists.
    await createPost(post);
    throw new Error('The answer is lost');
  });
  const bob = await server.signIn('bob');
  const events = await getAnn().channel('events');
  const share = async (channelId: string, message: string) => {
    // Only these fields are set, as the failure before has already cleared `progress`, which would
    // otherwise stop the next try.
    setShareExtensionState({ serverUrl: server.url, userId: bob.id, channelId, message });
    await send();
  };
  const texts = async (channelId: string) => {
    const { posts } = await getAnn().ask<ApiPostList>('GET', `/channels/${channelId}/posts`);
    // The empty array drops other posts of the channel, so that only those of the share are
    // counted.
    return Object.values(posts).flatMap(({ message }) => (message.startsWith('High tide') ? message : []));
  };

  await share(getBoats().id, 'High tide');
  await share(events.id, 'High tide');
  await share(events.id, 'High tide at six');
  // Repeats the first share after two different ones. Its time must be found among several noted
  // ones, not just as the latest.
  await share(getBoats().id, 'High tide');
  expect(await texts(getBoats().id)).toEqual(['High tide']);
  // Sorted, so that the order in which the posts are listed doesn't matter.
  expect((await texts(events.id)).sort()).toEqual(['High tide', 'High tide at six']);
});

test('nothing is sent to somebody whose account is deactivated', async () => {
  const { database, operator } = getStore();
  const id = await getCurrentUserId(database);
  // A `delete_at` other than 0 marks the account as deactivated.
  await operator.handleUsers({ users: [apiUser('otto', { delete_at: 1 })], prepareRecordsOnly: false });
  // The name of a direct channel joins the ids of its two members, which is how the other person
  // can be found.
  const channels = [apiChannel('direct', { type: 'D', name: `${id}__otto` })];
  await operator.handleChannel({ channels, prepareRecordsOnly: false });
  // Has no replacement: it only records whether the request was made.
  const createPost = vi.spyOn(NetworkManagerSingleton.getClient(server.url), 'createPost');
  setShareExtensionState({ serverUrl: server.url, userId: id, channelId: 'direct', message: 'High tide' });
  await send();
  expect(getShareExtensionState().failure?.message).toMatch('deactivated user');
  expect(createPost).not.toHaveBeenCalled();
});
