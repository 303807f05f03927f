import { getListingTeamId } from '@/actions/local/thread';
import type { Database } from '@/database/objects/database';
import { getPostById } from '@/database/queries/post';
import { getThreadById } from '@/database/queries/thread';
import type { WishKind } from './kind';

export const followingWish: WishKind = {
  changesPosts: true,

  async read({ database }, threadId) {
    return { is_following: (await getThreadById(database, threadId))?.isFollowing ?? null };
  },

  async ask({ client, database }, threadId) {
    const thread = await client.getThread('me', await getTeamId(database, threadId), threadId);
    return { is_following: thread.is_following ?? true };
  },

  async show({ database }, threadId, { is_following }) {
    const thread = await getThreadById(database, threadId);
    thread?.prepareUpdate((row) => {
      row.isFollowing = Boolean(is_following);
    });
    return thread ? [thread] : [];
  },

  async send({ client, database }, threadId, { is_following }) {
    const teamId = await getTeamId(database, threadId);
    await client.updateThreadFollow('me', teamId, { threadId, following: Boolean(is_following) });
  },
};

const getTeamId = async (database: Database, threadId: string) =>
  getListingTeamId(database, (await getPostById(database, threadId))?.channelId);
