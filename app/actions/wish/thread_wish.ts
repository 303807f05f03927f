import { getListingTeamId, updateThread } from '@/actions/local/thread';
import { about, noteOwnChange, storeAnswer } from '@/actions/order';
import { isRefusal } from '@/actions/resync';
import type { Database } from '@/database/objects/database';
import { getPostById } from '@/database/queries/post';
import { getThreadById } from '@/database/queries/thread';
import { t } from '@/i18n/messages';
import { ensureNumber } from '@/utils/values';
import type { WishFields, WishKind } from './kind';

export const followingWish: WishKind = {
  changesPosts: true,
  title: () => ({ id: t('threads.followThread'), defaultMessage: 'Follow Thread' }),

  async read({ database }, threadId) {
    return { is_following: (await getThreadById(database, threadId))?.isFollowing ?? null };
  },

  async ask({ client, database }, threadId) {
    const teamId = await getTeamId(database, threadId);
    await client.getPost(threadId);
    const isFollowing = client.getThread('me', teamId, { threadId }).then(
      (thread) => thread.is_following ?? true,
      (error) => {
        if (isRefusal(error)) return false; // the server may only know threads that one follows
        throw error;
      },
    );
    return { is_following: await isFollowing };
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

/** The server counts the replies after `until` as unread. */
export const threadReadingWish: WishKind = {
  // The store follows the server, since reading can be undone by hand and on other devices.
  read: async () => ({}),
  ask: async () => ({}),
  show: async () => [],
  waitsForLoad: true,
  title: null,

  /**
   * A wish that is sent late must not undo what another device has done since. The server tells how far the thread has
   * been read: the stored threads are loaded only after the wishes were sent. If nothing was new here (no `until`), the
   * wish could only undo a mark as unread. If something was new, such a mark can't be told from a thread that nobody has
   * read: then the wish is sent.
   */
  async stillHolds({ client, database }, threadId, value) {
    if (!value.until) return false;
    const thread = await client.getThread('me', await getTeamId(database, threadId), { threadId });
    return ensureNumber(thread.last_viewed_at) < readUntil(value);
  },

  async send({ client, database, serverUrl }, threadId, value) {
    if (value.until === null) return;
    const teamId = await getTeamId(database, threadId);
    await storeAnswer(serverUrl, about.thread(threadId), {
      ask: () => client.markThreadAsRead('me', teamId, { threadId, timestamp: readUntil(value) }),
      store: ({ unread_replies, unread_mentions }) => {
        noteOwnChange(serverUrl, about.thread(threadId));
        return updateThread(serverUrl, threadId, { changes: { unread_replies, unread_mentions } });
      },
    });
  },
};

const readUntil = ({ until, knownUntil }: WishFields) => Math.max(Number(until ?? 0), Number(knownUntil ?? 0));

const getTeamId = async (database: Database, threadId: string) =>
  getListingTeamId(database, (await getPostById(database, threadId))?.channelId);
