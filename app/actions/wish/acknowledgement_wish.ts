/*
 * Describes the wish to acknowledge a post or to take that back, as a single value: the time of
 * the current user's acknowledgement, or null without one. `read` takes it from the stored post
 * and `ask` from the server's, `show` puts it into the stored post, and `send` makes the request.
 */
import { getPostById } from '@/database/queries/post';
import { getCurrentUserId } from '@/database/queries/system';
import { t } from '@/i18n/messages';
import type { ApiPostMetadata } from '@/types/post';
import type { WishKind } from './kind';

export const acknowledgementWish: WishKind = {
  changesPosts: true,
  title: () => ({ id: t('mobile.acknowledgements.header'), defaultMessage: 'Acknowledgements' }),

  async read({ database }, postId) {
    const post = await getPostById(database, postId);
    return { acknowledged_at: timeOf(post?.metadata, await getCurrentUserId(database)) };
  },

  async ask({ client, database }, postId) {
    const post = await client.getPost(postId);
    return { acknowledged_at: timeOf(post.metadata, await getCurrentUserId(database)) };
  },

  async show({ database }, post_id, { acknowledged_at }) {
    const post = await getPostById(database, post_id);
    const user_id = await getCurrentUserId(database);
    // Returns no record if the post isn't stored or already shows the wanted value.
    if (!post || timeOf(post.metadata, user_id) === acknowledged_at) return [];
    // Replaces only the user's own entry and keeps those of others. With null, none is added in
    // its place.
    const others = (post.metadata?.acknowledgements ?? []).filter((one) => one?.user_id !== user_id);
    const own = typeof acknowledged_at === 'number' ? [{ user_id, post_id, acknowledged_at }] : [];
    post.prepareUpdate((row) => {
      row.metadata = { ...row.metadata, acknowledgements: [...others, ...own] };
    });
    return [post];
  },

  async send({ client, database }, postId, { acknowledged_at }) {
    const userId = await getCurrentUserId(database);
    await (acknowledged_at ? client.acknowledgePost : client.unacknowledgePost)(postId, userId);
  },
};

/**
 * Gives null rather than undefined when there is no entry, so that values from the device and the
 * server compare as equal.
 */
const timeOf = (metadata: ApiPostMetadata | null | undefined, userId: string) =>
  metadata?.acknowledgements?.find((one) => one?.user_id === userId)?.acknowledged_at ?? null;
