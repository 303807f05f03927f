import { noteFirstPost } from '@/actions/local/post';
import type { Database } from '@/database/objects/database';
import { hasFirstPost } from '@/database/queries/post';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { fetchPosts, fetchPostsBefore } from './post';

/** `oldestId` is only set if the server has no older posts. It is the oldest post's id, or "" if there are none. */
export interface OlderPage {
  error?: unknown;
  oldestId?: string;
}

/**
 * If there are few posts in the database, they may be just those that arrived as events. Only the server's newest page
 * tells whether there are more, unless it has done so before. What is new comes with the request that is made when a
 * channel opens; if that has failed, this one is a second try.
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

/** Fetches the page before that post. */
export async function loadBefore(
  serverUrl: string,
  channelId: string,
  before: { postId: string; perPage: number },
): Promise<OlderPage> {
  const { error, order } = await fetchPostsBefore(serverUrl, channelId, before);
  if (error) return { error };
  return order.length ? {} : { oldestId: before.postId };
}
