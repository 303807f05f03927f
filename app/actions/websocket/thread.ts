/** What a server tells of threads that the user follows, or has read or chosen on another device. */

import { getListingTeamId, markTeamThreadsAsRead, processReceivedThreads, updateThread } from '@/actions/local/thread';
import { fetchThread, syncTeamThreads } from '@/actions/remote/thread';
import { orResync } from '@/actions/resync';
import { getMyChannel } from '@/database/queries/channel';
import { getPostById } from '@/database/queries/post';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiThread } from '@/types/thread';
import type { WebSocketMessage } from '@/types/websocket';
import { ensureString, safeParseJSON } from '@/utils/values';
import { handleInPostTurn } from './handle';

export async function handleThreadUpdatedEvent(serverUrl: string, { broadcast, data }: WebSocketMessage) {
  const thread = safeParseJSON(data.thread);
  if (!isThread(thread)) return;
  await handleInPostTurn('handleThreadUpdatedEvent', serverUrl, async ({ database }) => {
    if (thread.post && !(await getMyChannel(database, thread.post.channel_id))) return; // the user has left it since
    const teamId = await getListingTeamId(database, thread.post?.channel_id, broadcast.team_id);
    await processReceivedThreads(serverUrl, [{ ...thread, is_following: true }], { teamId });
  });
}

/** One thread, or all of a team. The line of new replies stays while the user looks at it. */
export async function handleThreadReadChangedEvent(serverUrl: string, { broadcast, data }: WebSocketMessage) {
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

/** The server has left out the channels that the user has come into since, and whose threads may be stored by now. */
async function readAll(serverUrl: string, teamId: string): Promise<void> {
  await markTeamThreadsAsRead(serverUrl, teamId);
  void syncTeamThreads(serverUrl, teamId);
}

/** A thread that is followed from now on joins the team's list. */
export async function handleThreadFollowChangedEvent(serverUrl: string, { broadcast, data }: WebSocketMessage) {
  await handleInPostTurn('handleThreadFollowChangedEvent', serverUrl, async ({ database, operator }) => {
    const id = ensureString(data.thread_id);
    const is_following = data.state === true;
    const changes = { is_following, reply_count: readNumber(data.reply_count) };
    const { model: thread } = await updateThread(serverUrl, id, { changes });
    if (!is_following) return;
    const teamId = await getListingTeamId(database, (await getPostById(database, id))?.channelId, broadcast.team_id);
    if (thread) await operator.handleThreadInTeam({ threadsMap: { [teamId]: [{ id }] }, prepareRecordsOnly: false });
    // How much is unread there, the event doesn't tell.
    void orResync(serverUrl, fetchThread(serverUrl, teamId, id));
  });
}

const readNumber = (value: unknown) => (typeof value === 'number' ? value : undefined);

const isThread = (value: unknown): value is ApiThread => typeof value === 'object' && value !== null && 'id' in value;
