import { VL_TABLES } from '@/constants/database';
import type { TeamThreadsSyncModel } from '@/database/models/team_threads_sync';
import type { ThreadModel } from '@/database/models/thread';
import type { ThreadInTeamModel } from '@/database/models/thread_in_team';
import type { ThreadParticipantModel } from '@/database/models/thread_participant';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiThread } from '@/types/thread';

const { TEAM_THREADS_SYNC, THREAD, THREADS_IN_TEAM, THREAD_PARTICIPANT } = VL_TABLES.SERVER;

export interface RawThreadParticipant {
  /** The user's. */
  id: string;
  thread_id: string;
}

export interface RawThreadInTeam {
  /** Of the thread, "-" and that of the team. */
  id: string;
  thread_id: string;
  team_id: string;
}

/** The stretch of a team's threads, by their last replies, that the device has. */
export interface RawTeamThreadsSync {
  /** The team's. */
  id: string;
  earliest?: number;
  latest?: number;
}

/** Of what the raw record lacks, the stored value stays. */
export const transformThreadRecord = ({ database, value }: TransformerArgs<ThreadModel, ApiThread>): ThreadModel =>
  prepareBaseRecord({
    database,
    tableName: THREAD,
    value,
    fieldsMapper: (thread) => {
      const { raw, record } = value;
      if (!record && raw.id) thread.id = raw.id;
      thread.lastReplyAt = raw.last_reply_at || record?.lastReplyAt || raw.post?.create_at || 0;
      thread.lastViewedAt = raw.last_viewed_at ?? record?.lastViewedAt ?? 0;
      thread.replyCount = raw.reply_count;
      thread.isFollowing = raw.is_following ?? record?.isFollowing ?? false;
      thread.unreadReplies = raw.unread_replies ?? record?.unreadReplies ?? 0;
      thread.unreadMentions = raw.unread_mentions ?? record?.unreadMentions ?? 0;
      thread.lastFetchedAt = Math.max(record?.lastFetchedAt ?? 0, raw.lastFetchedAt ?? 0);
    },
  });

export const transformThreadParticipantRecord = ({
  database,
  value,
}: TransformerArgs<ThreadParticipantModel, RawThreadParticipant>): ThreadParticipantModel =>
  prepareBaseRecord({
    database,
    tableName: THREAD_PARTICIPANT,
    value,
    fieldsMapper: (participant) => {
      const { id, thread_id } = value.raw;
      if (!value.record) participant.id = `${thread_id}-${id}`;
      participant.threadId = thread_id;
      participant.userId = id;
    },
  });

export const transformThreadInTeamRecord = ({
  database,
  value,
}: TransformerArgs<ThreadInTeamModel, RawThreadInTeam>): ThreadInTeamModel =>
  prepareBaseRecord({
    database,
    tableName: THREADS_IN_TEAM,
    value,
    fieldsMapper: (link) => {
      if (!value.record) link.id = value.raw.id;
      link.threadId = value.raw.thread_id;
      link.teamId = value.raw.team_id;
    },
  });

export const transformTeamThreadsSyncRecord = ({
  database,
  value,
}: TransformerArgs<TeamThreadsSyncModel, RawTeamThreadsSync>): TeamThreadsSyncModel =>
  prepareBaseRecord({
    database,
    tableName: TEAM_THREADS_SYNC,
    value,
    fieldsMapper: (sync) => {
      const { raw, record } = value;
      if (!record && raw.id) sync.id = raw.id;
      sync.earliest = raw.earliest || record?.earliest || 0;
      sync.latest = raw.latest || record?.latest || 0;
    },
  });
