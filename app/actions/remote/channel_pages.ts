import { noteFirstPost } from '@/actions/local/post';
import type { Database } from '@/database/objects/database';
import { hasFirstPost } from '@/database/queries/post';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { fetchPosts, fetchPostsBefore } from './post';

/**
 * `oldestId` is only set if the server has no older posts. It is the oldest post's id, or "" if the channel has no
 * posts.
 */
export interface OlderPage {
  error?: unknown;
  oldestId?: string;
}

/**
 * Fetches the newest page of a channel with few stored posts, since these may be just the ones that arrived as events.
 * Sends no request if the channel's first post is stored, or if the server has just said that the channel is empty.
 * Always sends it if the last request for the channel's posts has failed.
 */
export async function loadNewestPage(serverUrl: string, database: Database, channelId: string): Promise<OlderPage> {
  const hasFailed = EphemeralStoreSingleton.haveMessagesFailedForChannel(serverUrl, channelId);
  if (!hasFailed && (await hasFirstPost(database, channelId))) return {};
  if (!hasFailed && EphemeralStoreSingleton.takeEmptyAnswer(serverUrl, channelId)) return { oldestId: '' };
  const page = await fetchPosts(serverUrl, channelId);
  if (page.error) return { error: page.error };
  await noteFirstPost(serverUrl, channelId, page);
  return page.order.length ? {} : { oldestId: '' };
}

/** Fetches the page of posts before the post `before.postId`. */
export async function loadBefore(
  serverUrl: string,
  channelId: string,
  before: { postId: string; perPage: number },
): Promise<OlderPage> {
  const { error, order } = await fetchPostsBefore(serverUrl, channelId, before);
  if (error) return { error };
  return order.length ? {} : { oldestId: before.postId };
}
