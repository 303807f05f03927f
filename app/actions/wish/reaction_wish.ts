import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { queryReactionsForPost } from '@/database/queries/reaction';
import { getCurrentUserId } from '@/database/queries/system';
import { t } from '@/i18n/messages';
import type { WishFields, WishKind } from './kind';

export const reactionWish: WishKind = {
  changesPosts: true,
  title: () => ({ id: t('post.reactions.title'), defaultMessage: 'Reactions' }),
  nameSubject: async (_, subject) => `:${subject.split(' ')[1]}:`,

  async read({ database }, subject, names) {
    const stored = await findOwn(database, postOf(subject), names);
    return presence(
      names,
      stored.map(({ emojiName }) => emojiName),
    );
  },

  async ask({ client, database }, subject, names) {
    const userId = await getCurrentUserId(database);
    const { metadata } = await client.getPost(postOf(subject));
    return presence(
      names,
      (metadata?.reactions ?? []).flatMap(({ emoji_name, user_id }) => (user_id === userId ? emoji_name : [])),
    );
  },

  async show({ database, operator }, subject, value) {
    const post_id = postOf(subject);
    const user_id = await getCurrentUserId(database);
    const { added, removed } = sort(value);
    const reactions = added.map((emoji_name) => ({ user_id, post_id, emoji_name, create_at: Date.now() }));
    const postsReactions = [{ post_id, reactions }];
    return [
      ...(await operator.handleReactions({ postsReactions, prepareRecordsOnly: true, skipSync: true })),
      ...(await findOwn(database, post_id, removed)).map((row) => row.prepareDestroyPermanently()),
    ];
  },

  async send({ client, database }, subject, value) {
    const userId = await getCurrentUserId(database);
    const { added, removed } = sort(value);
    await Promise.all([
      ...added.map((name) => client.addReaction(userId, postOf(subject), name)),
      ...removed.map((name) => client.removeReaction(userId, postOf(subject), name)),
    ]);
  },
};

const postOf = (subject: string) => subject.split(' ')[0] ?? '';

const presence = (names: string[], present: string[]): WishFields =>
  Object.fromEntries(names.map((name) => [name, present.includes(name)]));

function sort(value: WishFields) {
  const names = Object.keys(value);
  return { added: names.filter((name) => value[name]), removed: names.filter((name) => !value[name]) };
}

const findOwn = async (database: Database, postId: string, names: string[]) =>
  queryReactionsForPost(database, postId)
    .extend(where('user_id', await getCurrentUserId(database)), where('emoji_name', oneOf(names)))
    .fetch();
