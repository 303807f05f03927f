/*
 * Builds the copy of a post that goes out to clients, leaving the stored post unchanged. Files,
 * reactions, emoji and thread figures are looked up at each call, so the copy shows their present
 * state.
 */
import type { Store } from '@server/store';
import type { ApiPost, ApiPostMetadata, ApiThreadParticipant } from '@/types/post';

/** A post as clients get it: with its files, reactions and custom emoji, and with what became of its thread. */
export function showPost(store: Store, post: ApiPost, viewerId?: string): ApiPost {
  // Only the shell of a deleted post goes out. deletePost therefore takes its copy before it sets
  // delete_at.
  if (post.delete_at) return { ...post, message: '', props: {}, metadata: {}, file_ids: [] };
  // The looked-up values come after the spread and so win over stored ones, while the empty embeds
  // give way.
  const metadata: ApiPostMetadata = {
    embeds: [],
    ...post.metadata,
    files: (post.file_ids ?? []).flatMap((id) => store.files.get(id)?.info ?? []),
    reactions: store.reactions.get(post.id) ?? [],
    emojis: emojisOf(store, post),
  };
  if (post.root_id) return { ...post, metadata, reply_count: threadOf(store, post.root_id).reply_count };
  // Events for a whole channel pass no viewer, and is_following is then left out.
  const following = viewerId && { is_following: store.threadMembers.get(post.id, viewerId)?.following ?? false };
  return { ...post, metadata, ...threadOf(store, post.id), ...following };
}

interface ThreadSummary {
  reply_count: number;
  /** 0 without replies. */
  last_reply_at: number;
  participants: ApiThreadParticipant[];
}

export function threadOf(store: Store, rootId: string): ThreadSummary {
  const replies = store.posts.repliesTo(rootId).filter(({ delete_at }) => !delete_at);
  // The set names each author once, in the order of their first replies.
  const authors = new Set(replies.map(({ user_id }) => user_id));
  return {
    reply_count: replies.length,
    last_reply_at: replies.at(-1)?.create_at ?? 0,
    participants: Array.from(authors, (id) => ({ id })),
  };
}

function emojisOf(store: Store, post: ApiPost) {
  if (!store.emojis.size) return [];
  const names = new Set((store.reactions.get(post.id) ?? []).map(({ emoji_name }) => emoji_name));
  for (const [, name = ''] of post.message.matchAll(/:([\w+-]+):/g)) names.add(name);
  // Names that aren't in the store's emoji drop out here.
  return [...names].flatMap((name) => store.emojis.get(name) ?? []);
}
