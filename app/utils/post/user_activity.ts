/** Summarises consecutive posts about people joining and leaving. */
import { PostTypes } from '@/constants/post';
import type { PostModel } from '@/database/models/post';
import { ensureString } from '@/utils/values';

/** The types in the order in which their sentences are shown. */
const ACTIVITY_TYPES = [
  PostTypes.JOIN_TEAM,
  PostTypes.ADD_TO_TEAM,
  PostTypes.LEAVE_TEAM,
  PostTypes.REMOVE_FROM_TEAM,
  PostTypes.JOIN_CHANNEL,
  PostTypes.ADD_TO_CHANNEL,
  PostTypes.LEAVE_CHANNEL,
  PostTypes.REMOVE_FROM_CHANNEL,
] as const;

export type ActivityType = (typeof ACTIVITY_TYPES)[number];

/** Types whose author has added or removed somebody else. */
const ACTOR_TYPES: readonly string[] = [PostTypes.ADD_TO_TEAM, PostTypes.ADD_TO_CHANNEL, PostTypes.REMOVE_FROM_CHANNEL];

export interface MessageData {
  postType: ActivityType;
  /** The people who came or went. Where a post lacks the id there is a username instead; these come first. */
  userIds: string[];
  actorId?: string;
}

export interface UserActivity {
  allUserIds: string[];
  allUsernames: string[];
  messageData: MessageData[];
}

type ActivityPost = Pick<PostModel, 'id' | 'type' | 'userId' | 'channelId' | 'createAt' | 'props'>;

/** Makes one post, in the server's format, that stands for all of these. `posts` must be newest first. */
export const generateCombinedPost = (id: string, posts: readonly ActivityPost[]) => ({
  id,
  type: PostTypes.COMBINED_USER_ACTIVITY,
  channel_id: posts[0]?.channelId ?? '',
  create_at: posts.at(-1)?.createAt ?? 0,
  props: { user_activity: extractUserActivityData(posts), system_post_ids: posts.map((post) => post.id) },
});

export function extractUserActivityData(posts: readonly ActivityPost[]): UserActivity {
  const messageData = ACTIVITY_TYPES.flatMap((postType): MessageData[] => {
    const ofType = posts.filter(({ type }) => type === postType);
    const authors = distinct(ofType.map(({ userId }) => userId));
    if (!ACTOR_TYPES.includes(postType)) return authors.length ? [{ postType, userIds: authors }] : [];
    return authors.map((actorId) => {
      const { ids, usernames } = targetsOf(ofType.filter(({ userId }) => userId === actorId));
      return { postType, userIds: [...usernames, ...ids], actorId };
    });
  });
  const { ids, usernames } = targetsOf(posts.filter(({ type }) => ACTOR_TYPES.includes(type)));
  return { allUserIds: distinct([...posts.map(({ userId }) => userId), ...ids]), allUsernames: usernames, messageData };
}

function targetsOf(posts: readonly ActivityPost[]) {
  const targets = posts.map(({ props }) => {
    const id = ensureString(props?.addedUserId) || ensureString(props?.removedUserId);
    return { id, username: id ? '' : ensureString(props?.addedUsername) || ensureString(props?.removedUsername) };
  });
  return { ids: distinct(targets.map(({ id }) => id)), usernames: distinct(targets.map(({ username }) => username)) };
}

const distinct = (values: string[]) => [...new Set(values)].filter(Boolean);
