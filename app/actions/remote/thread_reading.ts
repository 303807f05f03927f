/** Marks threads as read and unread. */

import { attempt, attemptLocally } from '@/actions/attempt';
import { inPostTurn } from '@/actions/local/post_turn';
import { markTeamThreadsAsRead, updateThread } from '@/actions/local/thread';
import { orFoundDone } from '@/actions/lost_answer';
import { about, noteOwnChange, storeAnswer, whileListening } from '@/actions/order';
import { wish } from '@/actions/wish/wish';
import type { Database } from '@/database/objects/database';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getLastPostInThread, getPostById } from '@/database/queries/post';
import { getCurrentTeamId } from '@/database/queries/system';
import { getThreadById } from '@/database/queries/thread';
import { PushNotificationsSingleton } from '@/managers/push_notifications';

export const updateTeamThreadsAsRead = (serverUrl: string, teamId: string) =>
  attempt('error on updateTeamThreadsAsRead', serverUrl, async ({ client }) => ({
    data: await storeAnswer(serverUrl, about.thread(), {
      ask: () => client.updateTeamThreadsAsRead('me', teamId),
      store: () => {
        noteOwnChange(serverUrl, about.thread());
        return markTeamThreadsAsRead(serverUrl, teamId);
      },
    }),
  }));

/** The thread that the user has marked as unread last, unless they have read it since. */
let keptUnread = '';

/**
 * Marks a thread as read. Pass `updateLastViewed: false` when a reply arrives while the thread is open: the line above
 * the new replies then stays in its place, and a thread that the user has just marked as unread stays unread.
 */
export const markThreadAsRead = (
  serverUrl: string,
  threadId: string,
  { updateLastViewed = true }: { updateLastViewed?: boolean } = {},
) =>
  attemptLocally('error on markThreadAsRead', serverUrl, async ({ database }) => {
    if (!updateLastViewed && keptUnread === threadId) return {};
    keptUnread = '';
    const thread = await getThreadById(database, threadId);
    const newest = (await getLastPostInThread(database, threadId)) ?? (await getPostById(database, threadId));
    const until = Math.max(thread?.lastReplyAt ?? 0, newest?.createAt ?? 0);
    const hasNews = !thread || thread.unreadReplies > 0 || until > thread.lastReplyAt;
    const read = { unread_replies: 0, unread_mentions: 0, last_viewed_at: updateLastViewed ? until : undefined };
    await inPostTurn(serverUrl, () => updateThread(serverUrl, threadId, { changes: read }));
    await removeNotifications(serverUrl, database, threadId);
    const value = { [hasNews ? 'until' : 'knownUntil']: until };
    const { error } = await wish(serverUrl, { kind: 'thread_reading', subject: threadId, value });
    return error ? { error } : {};
  });

async function removeNotifications(serverUrl: string, database: Database, threadId: string) {
  const post = await getPostById(database, threadId);
  if (!post) return;
  if (await getIsCRTEnabled(database)) await PushNotificationsSingleton.removeThreadNotifications(serverUrl, threadId);
  else await PushNotificationsSingleton.removeChannelNotifications(serverUrl, post.channelId);
}

/** Marks a post of the thread and all later replies as unread. An undefined `teamId` means the current team. */
export const markThreadAsUnread = async (
  serverUrl: string,
  teamId: string | undefined,
  { threadId, postId }: { threadId: string; postId: string },
) => {
  const before = keptUnread;
  keptUnread = threadId; // at once: a reply may arrive before the answer
  const result = await attempt('error on markThreadAsUnread', serverUrl, async ({ client, database }) => {
    const inTeamId = teamId || (await getCurrentTeamId(database));
    await (await wish(serverUrl, { kind: 'thread_reading', subject: threadId, value: { until: null } })).sent;
    const post = await getPostById(database, postId);
    return whileListening(serverUrl, async (hasHeard) => {
      const data = await orFoundDone(
        () => client.markThreadAsUnread('me', inTeamId, { threadId, postId }),
        async () => {
          const thread = await client.getThread('me', inTeamId, { threadId });
          return post && Number(thread.last_viewed_at) < post.createAt && thread;
        },
      );
      await inPostTurn(serverUrl, async () => {
        const time = post && post.createAt - 1;
        const { unread_replies, unread_mentions } = data;
        // An event about the thread has told how much is unread, and the answer may be older.
        const counts = hasHeard(about.thread(threadId)) ? {} : { unread_replies, unread_mentions };
        noteOwnChange(serverUrl, about.thread(threadId));
        await updateThread(serverUrl, threadId, { changes: { last_viewed_at: time, viewed_at: time, ...counts } });
      });
      return { data };
    });
  });
  if (result.error && keptUnread === threadId) keptUnread = before;
  return result;
};
