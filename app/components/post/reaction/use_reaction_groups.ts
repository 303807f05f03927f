import { useState } from 'react';
import type { PostReaction } from '@/components/post/post_row';
import { getEmojiFirstAlias } from '@/utils/emoji/emoji';

export interface ReactionGroup {
  /** The emoji's first name. */
  emojiName: string;
  /** The ids of those who have reacted, in the order of their reactions. */
  userIds: readonly string[];
}

/**
 * Groups reactions by emoji, even if an emoji has several names. A group keeps its place until its last reaction is
 * removed, and new groups are added at the end. Returns the same objects while `reactions` is the same.
 */
export function useReactionGroups(reactions: readonly PostReaction[]): readonly ReactionGroup[] {
  const [known, setKnown] = useState(() => ({ reactions, groups: group(reactions, []) }));
  if (known.reactions === reactions) return known.groups;
  const groups = group(reactions, known.groups);
  setKnown({ reactions, groups });
  return groups;
}

function group(reactions: readonly PostReaction[], before: readonly ReactionGroup[]): ReactionGroup[] {
  const users = new Map(before.map(({ emojiName }) => [emojiName, new Set<string>()]));
  for (const { emojiName, userId } of reactions) {
    const name = getEmojiFirstAlias(emojiName);
    users.set(name, (users.get(name) ?? new Set<string>()).add(userId));
  }
  return [...users].flatMap(([emojiName, ids]) => (ids.size ? { emojiName, userIds: [...ids] } : []));
}
