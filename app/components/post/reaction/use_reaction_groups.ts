import { useState } from 'react';
import type { PostReaction } from '@/components/post/post_row';
import { getEmojiFirstAlias } from '@/utils/emoji/emoji';

export interface ReactionGroup {
  /** The first of the emoji's names. */
  emojiName: string;
  /** Each once, the first to react first. */
  userIds: readonly string[];
}

/**
 * One group for each emoji, under whichever names it was given. A group keeps its place while anybody is in it, and a
 * new one comes last. The groups stay the same objects while `reactions` does.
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
