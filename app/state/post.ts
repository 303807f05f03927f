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
}

function hold(serverUrl: string, postId: string, post?: ApiPost): void {
  const events = earlyEvents.get(serverUrl) ?? new Map<string, EarlyEvent>();
  earlyEvents.set(serverUrl, events);
  clearTimeout(events.get(postId)?.timeout);
  events.set(postId, { post, timeout: setTimeout(() => events.delete(postId), HOLD_MS) });
}
