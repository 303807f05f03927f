/** Handles events about threads that the user follows, has read or marked on another device. */

import { getListingTeamId, markTeamThreadsAsRead, processReceivedThreads, updateThread } from '@/actions/local/thread';
import { fetchThread, syncTeamThreads } from '@/actions/remote/load_threads';
import { orAgain } from '@/actions/resync';
import type { ServerDatabase } from '@/database/manager/database_manager';
import { getMyChannel } from '@/database/queries/channel';
import { getPostById } from '@/database/queries/post';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiThread } from '@/types/thread';
import type { WebsocketEventMessage } from '@/types/websocket';
import { ensureString, safeParseJSON } from '@/utils/values';
import { handleInPostTurn } from './handle';

/** Stores the present state of threads that the user follows. */
export async function storeFollowedThreads(
  serverUrl: string,
  { database }: ServerDatabase,
  messages: WebsocketEventMessage[],
) {
  const byTeam = new Map<string, Map<string, ApiThread>>();
  for (const { broadcast, data } of messages) {
    const thread = safeParseJSON(data.thread);
    if (!isThread(thread)) continue;
    if (thread.post && !(await getMyChannel(database, thread.post.channel_id))) continue; // the user has left it since
    const teamId = await getListingTeamId(database, thread.post?.channel_id, broadcast.team_id);
    const threads = byTeam.get(teamId) ?? new Map<string, ApiThread>();
    byTeam.set(teamId, threads.set(thread.id, { ...thread, is_following: true }));
  }
  for (const [teamId, threads] of byTeam) await processReceivedThreads(serverUrl, [...threads.values()], { teamId });
}

/**
 * The user has read a thread or, without `thread_id`, all threads of a team. If the thread is open here, the line above
 * new replies stays.
 */
export async function handleThreadReadChangedEvent(serverUrl: string, { broadcast, data }: WebsocketEventMessage) {
  await handleInPostTurn('handleThreadReadChangedEvent', serverUrl, async () => {
    const threadId = ensureString(data.thread_id);
    if (!threadId) return readAll(serverUrl, broadcast.team_id ?? '');
    const timestamp = readNumber(data.timestamp);
    const isShown = EphemeralStoreSingleton.getCurrentThreadId() === threadId;
    return updateThread(serverUrl, threadId, {
      changes: {
        unread_mentions: readNumber(data.unread_mentions),
        unread_replies: readNumber(data.unread_replies),
        last_viewed_at: timestamp,
        viewed_at: isShown ? undefined : timestamp,
      },
    });
  });
}

/**
 * Marks all threads of a team as read, then fetches them: if the user has joined a channel after the server marked the
 * threads, those of that channel may still be unread.
 */
async function readAll(serverUrl: string, teamId: string): Promise<void> {
  await markTeamThreadsAsRead(serverUrl, teamId);
  void syncTeamThreads(serverUrl, teamId);
}

/** The user has followed or unfollowed a thread. A followed thread is added to its team's list. */
export async function handleThreadFollowChangedEvent(serverUrl: string, { broadcast, data }: WebsocketEventMessage) {
  await handleInPostTurn('handleThreadFollowChangedEvent', serverUrl, async ({ database, operator }) => {
    const id = ensureString(data.thread_id);
    EphemeralStoreSingleton.addPostChange(serverUrl, id); // its first post tells whether one follows
    const is_following = data.state === true;
    const changes = { is_following, reply_count: readNumber(data.reply_count) };
    const { model: thread } = await updateThread(serverUrl, id, { changes });
    if (!is_following) return;
    const teamId = await getListingTeamId(database, (await getPostById(database, id))?.channelId, broadcast.team_id);
    if (thread) await operator.handleThreadInTeam({ threadsMap: { [teamId]: [{ id }] }, prepareRecordsOnly: false });
    // The event doesn't tell how many replies are unread.
    void orAgain(serverUrl, () => fetchThread(serverUrl, teamId, { threadId: id }));
  });
}

const readNumber = (value: unknown) => (typeof value === 'number' ? value : undefined);

const isThread = (value: unknown): value is ApiThread => typeof value === 'object' && value !== null && 'id' in value;
