/** Summarises consecutive posts about people joining and leaving. */
import { PostTypes } from '@/constants/post';
import type { PostModel } from '@/database/models/post';
import { ensureString, fieldsOf, groupBy, isStringArray } from '@/utils/values';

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
export function generateCombinedPost(id: string, posts: readonly (ActivityPost & Pick<PostModel, 'message'>)[]) {
  const messages = posts.map(({ message }) => message);
  return {
    ...{ root_id: '', original_id: '', hashtags: '', pending_post_id: '', user_id: '' },
    ...{ delete_at: 0, edit_at: 0, update_at: 0, reply_count: 0, is_pinned: false, metadata: {} },
    id,
    type: PostTypes.COMBINED_USER_ACTIVITY,
    channel_id: posts[0]?.channelId ?? '',
    create_at: posts.at(-1)?.createAt ?? 0,
    message: messages.join('\n'),
    props: {
      messages,
      user_activity: extractUserActivityData(posts),
      user_activity_posts: posts,
      system_post_ids: posts.map((post) => post.id),
    },
  };
}

/** Whether the value has the shape of a `UserActivity`. @public */
export function isUserActivityProp(value: unknown): boolean {
  const { allUserIds, allUsernames, messageData } = fieldsOf(value);
  const areNames = isStringArray(allUserIds) && isStringArray(allUsernames);
  return areNames && Array.isArray(messageData) && messageData.every(isMessageData);
}

function isMessageData(value: unknown) {
  const { postType, userIds, actorId = '' } = fieldsOf(value);
  return typeof postType === 'string' && isStringArray(userIds) && typeof actorId === 'string';
}

/** `posts` must be newest first. What happened last to somebody stands last, though its kind would come earlier. */
export function extractUserActivityData(posts: readonly ActivityPost[]): UserActivity {
  const ofPeople = groupBy(posts, (post) => Object.values(personOf(post)).join());
  const late = [...ofPeople.values()].flatMap(([last, ...earlier]) =>
    last && earlier.some((post) => rankOf(post) > rankOf(last)) ? last : [],
  );
  const early = posts.filter((post) => !late.includes(post));
  const { ids, usernames } = peopleIn(posts);
  return {
    allUserIds: distinct([...posts.map(({ userId }) => userId), ...ids]),
    allUsernames: usernames,
    messageData: [...combineUserActivitySystemPost(early), ...combineUserActivitySystemPost(late)],
  };
}

export const combineUserActivitySystemPost = (posts: readonly ActivityPost[]) =>
  ACTIVITY_TYPES.flatMap((postType): MessageData[] => {
    const ofType = posts.filter(({ type }) => type === postType);
    if (!ofType.length) return [];
    const describe = (about: readonly ActivityPost[]) => {
      const { ids, usernames } = peopleIn(about);
      return { postType, userIds: [...usernames, ...ids] };
    };
    if (!ACTOR_TYPES.includes(postType)) return [describe(ofType)];
    return distinct(ofType.map(({ userId }) => userId)).map((actorId) => ({
      ...describe(ofType.filter(({ userId }) => userId === actorId)),
      actorId,
    }));
  });

const rankOf = ({ type }: ActivityPost) => (ACTIVITY_TYPES as readonly string[]).indexOf(type);

/** The one whom a post names came or went. If it names nobody, its author did. */
function personOf({ type, userId, props }: ActivityPost) {
  const id = ensureString(props?.addedUserId) || ensureString(props?.removedUserId);
  const username = id ? '' : ensureString(props?.addedUsername) || ensureString(props?.removedUsername);
  return { id: id || username || ACTOR_TYPES.includes(type) ? id : userId, username };
}

function peopleIn(posts: readonly ActivityPost[]) {
  const people = posts.map(personOf);
  return { ids: distinct(people.map(({ id }) => id)), usernames: distinct(people.map(({ username }) => username)) };
}

const distinct = (values: string[]) => [...new Set(values)].filter(Boolean);
