/*
 * Turns one post into the data of its row, without the values that depend on neighbours.
 * Everything comes through `get`, which takes a lookup and a key and may have no answer yet. The
 * post, its channel, its author and its reactions come first, then the scope of all names in its
 * texts, then files, thread and replies. The result is `undefined` until the session and the
 * channel are known. The row before is passed in so that it, or its scope, can be used again.
 */
import { readScope } from '@/components/markdown/observe_scope';
import { getFirstEmbed } from '@/components/post/content/embeds';
import { statusEmojiOf } from '@/components/post/header/status_emoji';
import type { PostPlace, PostRow, PostThread } from '@/components/post/post_row';
import { Preferences } from '@/constants';
import type { PostModel } from '@/database/models/post';
import type { UserModel } from '@/database/models/user';
import type { Get } from '@/database/objects/derive';
import { isPostEphemeral } from '@/utils/post/post';
import { isUserActivityPost } from '@/utils/post/post_list';
import { extractUserActivityData } from '@/utils/post/user_activity';
import { namesInPost } from './post_names';
import {
  CHANNELS,
  EXPANDED_LINKS,
  FILES_OF_POST,
  IS_SAVED,
  PARTICIPANTS_OF_THREAD,
  POSTS,
  REACTIONS_TO_POST,
  REPLIES,
  SESSION,
  THREADS,
  USERS,
} from './row_lookups';

/** A row without the values that depend on the neighbouring posts. */
export type ReadPost = Omit<PostRow, keyof PostPlace>;

/**
 * Reads everything that a post shows. Calls `get` for all of it before it looks at the answers, so that everything is
 * read together.
 *
 * If a post is no longer in the database, its row stays until the list drops it. That avoids a gap when the server
 * confirms a post, which replaces its record.
 */
export function readPost(listed: PostModel, get: Get, last?: ReadPost): ReadPost | undefined {
  const stored = get(POSTS, listed.id);
  // Returns before anything else is asked, so the old row stays whole, with its files, even if
  // those now belong to another post.
  if (!stored && last) return last;
  // A listed post that isn't stored and has no row yet is read from the list's own object.
  const post = stored ?? listed;
  const session = get(SESSION, '');
  const channel = get(CHANNELS, post.channelId);
  const author = get(USERS, post.userId);
  const reactions = readReactions(post, get);
  const link = getFirstEmbed(post.metadata)?.url;
  // A status may have no emoji, and such empty values are dropped.
  const emojis = [...reactions.map(({ emojiName }) => emojiName), statusEmojiOf(post, author)].filter(Boolean);
  const names = namesInPost(post, author?.username);
  // The old scope is passed in so that it can stay the same object when nothing in it has changed.
  const scope = readScope(
    { ...names, mentions: [...names.mentions, ...readActivityNames(post, get)], emojis: [...names.emojis, ...emojis] },
    get,
    last?.scope,
  );
  // The comparison with `false` is deliberate: while the session is unknown, the thread is asked
  // for too, together with the rest.
  const own = {
    files: get(FILES_OF_POST, post.id) ?? NONE,
    isSaved: get(IS_SAVED, post.id) ?? false,
    expandedLink: link ? get(EXPANDED_LINKS, link) : undefined,
    thread: session?.settings.isCRTEnabled === false ? undefined : readThread(post, get),
    ...readReplies(post, get, session?.currentUser),
  };
  // This check has to come after the calls of `get` above. An earlier return would leave files,
  // thread and replies unasked until the session and the channel are there.
  if (!session || !channel) return undefined;

  const { currentUser, currentTeamId, settings, showLinkPreviews } = session;
  // A closed channel forbids deleting whoever wrote the post. Otherwise the author decides which
  // of two rights counts: with only `canDeleteOwn`, the user can delete their own post but not
  // Ann's. A channel without a team takes the current team.
  return {
    ...own,
    post,
    author,
    reactions,
    scope,
    currentUser,
    settings,
    showLinkPreviews,
    channelType: channel.type,
    teamId: channel.teamId || currentTeamId,
    canAddReaction: channel.canAddReaction,
    canRemoveReaction: channel.canRemoveReaction,
    areReactionsDisabled: channel.isClosed,
    canDelete: !channel.isClosed && (post.userId === currentUser?.id ? channel.canDeleteOwn : channel.canDeleteOthers),
    canDeleteOthers: channel.canDeleteOthers,
    isPostAddChannelMember:
      Boolean(post.props?.add_channel_member) && isPostEphemeral(post) && channel.canManageMembers,
  };
}

/**
 * One shared empty list, so that nothing is the same object at each read.
 */
const NONE: readonly never[] = [];

/**
 * Oldest first, which decides the order of the emojis in a new row. `toSorted` makes a copy and
 * leaves the looked-up list as it is.
 */
const readReactions = (post: PostModel, get: Get) =>
  get(REACTIONS_TO_POST, post.id)
    ?.toSorted((one, other) => one.createAt - other.createAt)
    .map(({ emojiName, userId }) => ({ emojiName, userId })) ?? NONE;

/** Returns the usernames of people who have joined or left, or were added or removed. */
function readActivityNames(post: PostModel, get: Get): readonly string[] {
  if (!isUserActivityPost(post)) return NONE;
  const { allUserIds, allUsernames } = extractUserActivityData([post]);
  // People whose records aren't found are left out.
  return [...allUserIds.flatMap((id) => get(USERS, id)?.username ?? []), ...allUsernames];
}

/**
 * Only the first post of a thread has one; replies return early. The participants are asked for
 * before the thread is checked, so that both are read together.
 */
function readThread(post: PostModel, get: Get): PostThread | undefined {
  if (post.rootId) return undefined;
  const thread = get(THREADS, post.id);
  const members = get(PARTICIPANTS_OF_THREAD, post.id);
  if (!thread) return undefined;
  const { replyCount, isFollowing, unreadMentions, unreadReplies } = thread;
  const userIds = new Set(members?.map(({ userId }) => userId));
  // The set drops repeated people, and those without a record are skipped. Stored as Bob, then me,
  // they are shown as me, then Bob.
  const participants = [...userIds].flatMap((id) => get(USERS, id) ?? []).reverse();
  return { replyCount, isFollowing, isUnread: unreadMentions !== 0 || unreadReplies !== 0, participants };
}

function readReplies(post: PostModel, get: Get, currentUser?: UserModel) {
  // Replies are kept under the id of the thread's first post, so a reply asks with its `rootId`
  // and a first post with its own id.
  const replies = get(REPLIES, post.rootId || post.id);
  const root = post.rootId ? get(POSTS, post.rootId) : undefined;
  const hasStretch = Boolean(replies?.hasStretch);
  // What a webhook posts under the user's own id still counts as written by someone else.
  const isByOther = post.userId !== currentUser?.id || Boolean(post.props?.from_webhook);
  // Without the check for `undefined`, an unknown first post and an unknown user would count as
  // equal.
  const beganThread = root !== undefined && root.userId === currentUser?.id;
  const wish = currentUser?.notifyProps?.comments;
  // With "any", Bob's thread is watched if the user has replied within its latest stretch. With
  // "root", only threads that the user began are watched.
  const isWatched =
    (wish === Preferences.COMMENTS_ROOT && beganThread) ||
    (wish === Preferences.COMMENTS_ANY && (beganThread || Boolean(replies?.hasOwnInStretch)));
  // A reply needs the thread's first post in the database as well as a stretch. A first post also
  // has replies if its thread merely counts some, such as 1 that was never loaded.
  return {
    commentCount: replies?.count ?? 0,
    hasReplies: post.rootId
      ? hasStretch && root !== undefined
      : hasStretch || Boolean(get(THREADS, post.id)?.replyCount),
    highlightReplyBar: hasStretch && isByOther && isWatched,
    rootPostAuthor: root && get(USERS, root.userId),
  };
}
