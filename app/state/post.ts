/** How many changed posts are remembered. */
const MOST_CHANGES = 500;

interface Change {
  number: number;
  deleted: boolean;
}

/** The posts that events have changed lately, or that answers have called deleted, the newest last, by server URL and post id. */
const changes = new Map<string, Change>();
let changeCount = 0;

const shownLists = new Set<readonly { id: string }[]>();

export const postState = {
  /** Notes that a post, which may not be stored, was changed by an event or is gone. */
  addPostChange(serverUrl: string, postId: string, { deleted = false }: { deleted?: boolean } = {}): void {
    const key = `${serverUrl} ${postId}`;
    const wasDeleted = changes.get(key)?.deleted ?? false;
    changes.delete(key);
    changes.set(key, { number: ++changeCount, deleted: deleted || wasDeleted });
    const [oldest = ''] = changes.size > MOST_CHANGES ? changes.keys() : [];
    changes.delete(oldest);
  },

  /**
   * Call this before a request for posts, and `getPostChangeSince` after it: such changes are newer than the answer.
   */
  countPostChanges: (): number => changeCount,

  getPostChangeSince(serverUrl: string, postId: string, count: number): Change | undefined {
    const change = changes.get(`${serverUrl} ${postId}`);
    return change && change.number > count ? change : undefined;
  },

  /** Notes a list of posts that is on screen until the returned function is called. */
  showPosts(posts: readonly { id: string }[]): () => void {
    shownLists.add(posts);
    return () => shownLists.delete(posts);
  },

  getShownPostIds: (): string[] => [...shownLists].flatMap((posts) => posts.map(({ id }) => id)),
};

export function resetPostState(): void {
  changes.clear();
  shownLists.clear();
}
