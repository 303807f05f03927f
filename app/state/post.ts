/** So many changed posts are remembered. */
const MOST_CHANGES = 500;

interface Change {
  number: number;
  deleted: boolean;
}

/** What events have lately changed in posts, the newest last, by server URL and post id. */
const changes = new Map<string, Change>();
let changeCount = 0;

export const postState = {
  /** An event has changed the post, whether it is stored or not. */
  addPostChange(serverUrl: string, postId: string, { deleted = false }: { deleted?: boolean } = {}): void {
    const key = `${serverUrl} ${postId}`;
    changes.delete(key);
    changes.set(key, { number: ++changeCount, deleted });
    const [oldest = ''] = changes.size > MOST_CHANGES ? changes.keys() : [];
    changes.delete(oldest);
  },

  /** To be kept while the server is asked for posts: what changed since then is newer than the answer. */
  countPostChanges: (): number => changeCount,

  getPostChangeSince(serverUrl: string, postId: string, count: number): Change | undefined {
    const change = changes.get(`${serverUrl} ${postId}`);
    return change && change.number > count ? change : undefined;
  },
};

export const resetPostState = (): void => changes.clear();
