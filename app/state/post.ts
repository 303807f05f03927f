/** How many changed posts are remembered, and how many threads with new or deleted replies. */
const MOST_CHANGES = 500;

interface Change {
  number: number;
  deleted: boolean;
}

/**
 * The latest changes to posts, by server URL and post id, the newest last: from events, or from answers that call a
 * post deleted.
 */
const changes = new Map<string, Change>();
/** How many replies threads have by the latest events, by server URL and thread id. */
const replyCounts = new Map<string, { number: number; replies: number }>();
/** The number of the change that last deleted all posts of a server, by server URL. */
const emptied = new Map<string, number>();
let changeCount = 0;

const shownLists = new Set<readonly { id: string }[]>();

export const postState = {
  /** Notes that a post, which may not be stored, was changed by an event or is gone. */
  addPostChange(serverUrl: string, postId: string, { deleted = false }: { deleted?: boolean } = {}): void {
    const key = `${serverUrl} ${postId}`;
    const wasDeleted = changes.get(key)?.deleted ?? false;
    remember(changes, key, { number: ++changeCount, deleted: deleted || wasDeleted });
  },

  /** Notes how many replies a thread has now, as an event tells. */
  noteReplyCount: (serverUrl: string, threadId: string, replies: number): void =>
    remember(replyCounts, `${serverUrl} ${threadId}`, { number: ++changeCount, replies }),

  /** Gives undefined if no reply has come or gone since `countPostChanges` gave `count`. */
  getReplyCountSince(serverUrl: string, threadId: string, count: number): number | undefined {
    const known = replyCounts.get(`${serverUrl} ${threadId}`);
    return known && known.number > count ? known.replies : undefined;
  },

  /**
   * Call this before a request for posts, and `getPostChangeSince` after it: the changes that it gives are newer than
   * the answer.
   */
  countPostChanges: (): number => changeCount,

  getPostChangeSince(serverUrl: string, postId: string, count: number): Change | undefined {
    const change = changes.get(`${serverUrl} ${postId}`);
    return change && change.number > count ? change : undefined;
  },

  /** Notes that all posts of a server were deleted, because collapsed threads were switched on or off. */
  notePostsEmptied: (serverUrl: string): unknown => emptied.set(serverUrl, ++changeCount),

  /** Whether all posts of the server were deleted since `countPostChanges` gave `count`. */
  werePostsEmptiedSince: (serverUrl: string, count: number): boolean => (emptied.get(serverUrl) ?? 0) > count,

  /** Notes a list of posts that is on screen until the returned function is called. */
  showPosts(posts: readonly { id: string }[]): () => void {
    shownLists.add(posts);
    return () => shownLists.delete(posts);
  },

  getShownPostIds: (): string[] => [...shownLists].flatMap((posts) => posts.map(({ id }) => id)),
};

function remember<Value>(map: Map<string, Value>, key: string, value: Value) {
  map.delete(key);
  map.set(key, value);
  const [oldest = ''] = map.size > MOST_CHANGES ? map.keys() : [];
  map.delete(oldest);
}

export function resetPostState(): void {
  changes.clear();
  replyCounts.clear();
  emptied.clear();
  shownLists.clear();
}
