import { attemptLocally } from '@/actions/attempt';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import { MAX_RECENT_EMOJIS } from '@/constants/emoji';
import type { SystemModel } from '@/database/models/system';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getRecentReactions } from '@/database/queries/system';

/** Adds emoji to those used recently. The last of `emojiNames` comes first. */
export const addRecentReaction = (serverUrl: string, emojiNames: string[]) =>
  attemptLocally('Failed addRecentReaction', serverUrl, async ({ operator }) => {
    const models = await prepareRecentReactions(operator, emojiNames);
    await operator.batchRecords(models, 'addRecentReaction');
    return { models };
  });

/** Prepares what `addRecentReaction` stores. */
export async function prepareRecentReactions(
  operator: ServerDataOperator,
  emojiNames: string[],
): Promise<SystemModel[]> {
  if (!emojiNames.length) return [];
  const { getEmojiFirstAlias } = await import('@/utils/emoji/emoji');
  const aliases = emojiNames.map(getEmojiFirstAlias);
  const others = (await getRecentReactions(operator.database)).filter((name) => !aliases.includes(name));
  return prepareRecent(operator, [...new Set([...aliases.reverse(), ...others])].slice(0, MAX_RECENT_EMOJIS));
}

/** Prepares that emoji are no longer among those used recently. */
export async function prepareWithoutRecent(operator: ServerDataOperator, names: ReadonlySet<string>) {
  const recent = await getRecentReactions(operator.database);
  const others = recent.filter((name) => !names.has(name));
  return others.length < recent.length ? prepareRecent(operator, others) : [];
}

function prepareRecent(operator: ServerDataOperator, recent: string[]): Promise<SystemModel[]> {
  const systems = [{ id: SYSTEM_IDENTIFIERS.RECENT_REACTIONS, value: JSON.stringify(recent) }];
  return operator.handleSystem({ systems, prepareRecordsOnly: true });
}
