import { toMilliseconds } from '@/constants/duration';
import type { ApiPost } from '@/types/post';
import { marks } from './marks';

/** How long an early event is held for a post that is still being stored. */
const HOLD_MS = toMilliseconds({ seconds: 30 });

interface EarlyEvent {
  /** What the edit made of the post; none for a deletion. */
  post?: ApiPost;
  timeout: ReturnType<typeof setTimeout>;
}

/** So many changed posts are remembered. */
const MOST_CHANGES = 500;

interface Change {
  number: number;
  deleted: boolean;
}

/** What events have lately changed in posts, the newest last, by server URL and post id. */
const changes = new Map<string, Change>();
let changeCount = 0;

const acknowledging = marks();
const unacknowledging = marks();
/** Edits and deletions of posts that weren't stored when the event came, by server URL and post id. */
const earlyEvents = new Map<string, Map<string, EarlyEvent>>();

export const postState = {
  setAcknowledgingPost: acknowledging.add,
  unsetAcknowledgingPost: acknowledging.remove,
  isAcknowledgingPost: acknowledging.has,

  setUnacknowledgingPost: unacknowledging.add,
  unsetUnacknowledgingPost: unacknowledging.remove,
  isUnacknowledgingPost: unacknowledging.has,

  /** For changes that a post's own time of change doesn't tell: of its reactions, and that it is gone. */
  addPostChange(serverUrl: string, postId: string, deleted = false): void {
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

  /** Holds an edited post, unless it is deleted or a newer edit is held. */
  addEditingPost(serverUrl: string, post: ApiPost): void {
    const held = earlyEvents.get(serverUrl)?.get(post.id);
    if (held && (!held.post || post.update_at < held.post.update_at)) return;
    hold(serverUrl, post.id, post);
  },

  addRemovingPost(serverUrl: string, postId: string): void {
    const held = earlyEvents.get(serverUrl)?.get(postId);
    if (held && !held.post) return;
    hold(serverUrl, postId);
  },

  /** What became of a post before it was stored; nothing when no event came early. */
  getLastPostWebsocketEvent(serverUrl: string, postId: string): { deleted: boolean; post?: ApiPost } | undefined {
    const held = earlyEvents.get(serverUrl)?.get(postId);
    return held && { deleted: !held.post, post: held.post };
  },
};

export function resetPostState(): void {
  acknowledging.clear();
  unacknowledging.clear();
  for (const held of earlyEvents.values()) for (const { timeout } of held.values()) clearTimeout(timeout);
  earlyEvents.clear();
  changes.clear();
}

function hold(serverUrl: string, postId: string, post?: ApiPost): void {
  const events = earlyEvents.get(serverUrl) ?? new Map<string, EarlyEvent>();
  earlyEvents.set(serverUrl, events);
  clearTimeout(events.get(postId)?.timeout);
  events.set(postId, { post, timeout: setTimeout(() => events.delete(postId), HOLD_MS) });
}
