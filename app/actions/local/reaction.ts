import { attemptLocally, type PrepareOptions } from '@/actions/attempt';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import { MAX_RECENT_EMOJIS } from '@/constants/emoji';
import type { SystemModel } from '@/database/models/system';
import { getRecentReactions } from '@/database/queries/system';

/** Adds emoji to those used recently. The last of `emojiNames` comes first. */
export async function addRecentReaction(
  serverUrl: string,
  emojiNames: string[],
  { prepareRecordsOnly = false }: PrepareOptions = {},
): Promise<SystemModel[] | { error: Error }> {
  if (!emojiNames.length) return [];
  const { error, models } = await attemptLocally(
    'Failed addRecentReaction',
    serverUrl,
    async ({ database, operator }) => {
      const { getEmojiFirstAlias } = await import('@/utils/emoji/emoji');
      const aliases = emojiNames.map(getEmojiFirstAlias);
      const others = (await getRecentReactions(database)).filter((name) => !aliases.includes(name));
      const recent = [...new Set([...aliases.reverse(), ...others])].slice(0, MAX_RECENT_EMOJIS);
      const systems = [{ id: SYSTEM_IDENTIFIERS.RECENT_REACTIONS, value: JSON.stringify(recent) }];
      return { models: await operator.handleSystem({ systems, prepareRecordsOnly }) };
    },
  );
  return error ? { error } : models;
}
