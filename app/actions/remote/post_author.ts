import { attempt, type FetchOptions } from '@/actions/attempt';
import type { GroupLabel } from '@/client/rest/metrics';
import type { Database } from '@/database/objects/database';
import { getUnknownAuthorIds } from '@/database/queries/post';
import { getCurrentUserId } from '@/database/queries/system';
import { queryUsersByIdsOrUsernames } from '@/database/queries/user';
import type { ApiPost } from '@/types/post';
import { getNeededAtMentionedUsernames } from '@/utils/user/mention';
import { fetchUsersByIds } from './user';

/**
 * Fetches the authors of posts and the users mentioned in them, as far as they aren't stored. Skips those that can't be
 * fetched. `fetchOnly` doesn't store them.
 */
export const fetchPostAuthors = (
  serverUrl: string,
  posts: readonly Pick<ApiPost, 'user_id' | 'message' | 'props'>[],
  { fetchOnly = false, groupLabel }: FetchOptions = {},
) =>
  attempt('error on fetchPostAuthors', serverUrl, async ({ client, database, operator }) => {
    const { ids, usernames } = await findUnknownAuthors(database, posts);
    const answers = await Promise.allSettled([
      ids.length ? client.getProfilesByIds(ids, { groupLabel }) : [],
      usernames.length ? client.getProfilesByUsernames(usernames, groupLabel) : [],
    ]);
    const authors = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []));
    if (!fetchOnly && authors.length) await operator.handleUsers({ users: authors, prepareRecordsOnly: false });
    return { authors };
  });

/** Fetches the authors of stored posts whose profile couldn't be fetched with the post, in one channel or in all. */
export const fetchMissingAuthors = (
  serverUrl: string,
  { channelId, groupLabel }: { channelId?: string; groupLabel?: GroupLabel } = {},
) =>
  attempt('error on fetchMissingAuthors', serverUrl, async ({ database }) =>
    fetchUsersByIds(serverUrl, await getUnknownAuthorIds(database, channelId), { groupLabel }),
  );

/** The ids and usernames that `fetchPostAuthors` has to ask for. */
async function findUnknownAuthors(
  database: Database,
  posts: readonly Pick<ApiPost, 'user_id' | 'message' | 'props'>[],
) {
  const ids = new Set(posts.flatMap(({ user_id }) => user_id || []));
  const usernames = getNeededAtMentionedUsernames(new Set(), posts);
  ids.delete(await getCurrentUserId(database));
  const known = await queryUsersByIdsOrUsernames(database, [...ids], [...usernames]).fetchValues('id', 'username');
  for (const { id, username } of known) {
    ids.delete(String(id));
    usernames.delete(String(username));
  }
  return { ids: [...ids], usernames: [...usernames] };
}
