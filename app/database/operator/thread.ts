import { VL_TABLES } from '@/constants/database';
import type { TeamThreadsSyncModel } from '@/database/models/team_threads_sync';
import type { ThreadModel } from '@/database/models/thread';
import type { ThreadInTeamModel } from '@/database/models/thread_in_team';
import type { ThreadParticipantModel } from '@/database/models/thread_participant';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { ApiThread } from '@/types/thread';
import { logWarning } from '@/utils/log';
import { recordsIn } from '@/utils/values';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getRawRecordPairs, getUniqueRawsBy, retrieveRecords, transformerOf } from './records';

const { TEAM_THREADS_SYNC, THREAD, THREADS_IN_TEAM, THREAD_PARTICIPANT } = VL_TABLES.SERVER;

interface HandleThreads {
  threads: ApiThread[] | undefined;
  /** The id of a team, when the server has listed the threads for that team. */
  teamId?: string;
  /** Threads with a `delete_at` are deleted at once, also with `true`. */
  prepareRecordsOnly: boolean;
}

interface ThreadParticipants {
  thread_id: string;
  participants: RawThreadParticipant[];
}

interface HandleThreadParticipants {
  threadsParticipants: ThreadParticipants[];
  prepareRecordsOnly: boolean;
  /** Only add participants. Otherwise stored participants that the list lacks are deleted. */
  skipSync?: boolean;
}

interface HandleThreadInTeam {
  /** By team id. */
  threadsMap: Record<string, Pick<ApiThread, 'id'>[]> | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleTeamThreadsSync {
  data: RawTeamThreadsSync[];
  /** These rows must be written in one batch with their threads. */
  prepareRecordsOnly: true;
}

/** Stores threads with their participants. */
export async function handleThreads(operator: BaseDataOperator, options: HandleThreads): Promise<Model[]> {
  const { threads, teamId, prepareRecordsOnly } = options;
  if (isEmptyInput(threads, 'threads', 'handleThreads method')) return [];
  const received = getUniqueRawsBy({ raws: threads, key: 'id' });
  const deleted = received.filter(({ delete_at = 0 }) => delete_at > 0);
  await destroyThreads(
    operator.database,
    deleted.map(({ id }) => id),
  );
  const live = received.filter((thread) => !deleted.includes(thread));
  if (!live.length) return [];

  const models = await Promise.all([
    operator.handleRecords<ThreadModel, ApiThread>(
      {
        fieldName: 'id',
        transformer: transformThreadRecord,
        createOrUpdateRawValues: live,
        prepareRecordsOnly: true,
      },
      'handleThreads',
    ),
    handleThreadParticipants(operator, { threadsParticipants: participantsOf(live), prepareRecordsOnly: true }),
    teamId ? handleThreadInTeam(operator, { threadsMap: { [teamId]: live }, prepareRecordsOnly: true }) : [],
  ]);
  if (!prepareRecordsOnly) await operator.batchRecords(models.flat(), 'handleThreads');
  return models.flat();
}

async function destroyThreads(database: Database, ids: string[]): Promise<void> {
  const threads = await retrieveRecords<ThreadModel>(database, THREAD, { column: 'id', values: ids });
  if (!threads.length) return;
  await database.write(async () => {
    const storedIds = threads.map(({ id }) => id);
    const links = await retrieveRecords<ThreadInTeamModel>(database, THREADS_IN_TEAM, {
      column: 'thread_id',
      values: storedIds,
    });
    const participants = await retrieveRecords<ThreadParticipantModel>(database, THREAD_PARTICIPANT, {
      column: 'thread_id',
      values: storedIds,
    });
    const records: Model[] = [...threads, ...links, ...participants];
    await database.batch(records.map((record) => record.prepareDestroyPermanently()));
  }, 'destroy deleted threads');
}

/** The participants of threads. A thread without a list is left out, and keeps its stored participants. */
const participantsOf = (threads: ApiThread[]): ThreadParticipants[] =>
  threads.flatMap(({ id: thread_id, participants }) =>
    Array.isArray(participants)
      ? { thread_id, participants: recordsIn(participants).map(({ id }) => ({ id, thread_id })) }
      : [],
  );

export async function handleThreadParticipants(
  operator: BaseDataOperator,
  { threadsParticipants, prepareRecordsOnly, skipSync = false }: HandleThreadParticipants,
): Promise<ThreadParticipantModel[]> {
  const stored = await retrieveRecords<ThreadParticipantModel>(operator.database, THREAD_PARTICIPANT, {
    column: 'thread_id',
    values: threadsParticipants.map(({ thread_id }) => thread_id),
  });
  const storedByThread = new Map<string, ThreadParticipantModel[]>();
  for (const record of stored) {
    storedByThread.set(record.threadId, [...(storedByThread.get(record.threadId) ?? []), record]);
  }
  const models = threadsParticipants.flatMap(({ thread_id, participants }) => {
    const ofThread = storedByThread.get(thread_id) ?? [];
    const { createParticipants, deleteParticipants } = sanitizeThreadParticipants(ofThread, participants);
    return operator.prepareRecords({
      createRaws: getRawRecordPairs(createParticipants),
      deleteRaws: skipSync ? [] : deleteParticipants,
      transformer: transformThreadParticipantRecord,
    });
  });
  if (!prepareRecordsOnly) await operator.batchRecords(models, 'handleThreadParticipants');
  return models;
}

/** Finds the participants to create, and the stored ones to delete because they are gone or stored twice. */
export function sanitizeThreadParticipants(stored: ThreadParticipantModel[], raws: RawThreadParticipant[]) {
  const storedByUser = new Map(stored.map((record) => [record.userId, record]));
  const unique = getUniqueRawsBy({ raws, key: 'id' });
  const present = new Set(unique.map(({ id }) => storedByUser.get(id)));
  return {
    createParticipants: unique.filter(({ id }) => !storedByUser.has(id)),
    deleteParticipants: stored.filter((record) => !present.has(record)),
  };
}

/** Adds the missing links between teams and threads. */
export async function handleThreadInTeam(
  operator: BaseDataOperator,
  { threadsMap = {}, prepareRecordsOnly }: HandleThreadInTeam,
): Promise<ThreadInTeamModel[]> {
  const teams = Object.entries(threadsMap);
  if (!teams.length) {
    logWarning('An empty or undefined "threadsMap" object has been passed to the handleThreadInTeam method');
    return [];
  }
  const links = teams.flatMap(([team_id, threads]) =>
    threads.map(({ id }) => ({ id: `${id}-${team_id}`, thread_id: id, team_id })),
  );
  return operator.handleRecords<ThreadInTeamModel, RawThreadInTeam>(
    {
      fieldName: 'id',
      transformer: transformThreadInTeamRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: links, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleThreadInTeam',
  );
}

export async function handleTeamThreadsSync(
  operator: BaseDataOperator,
  { data, prepareRecordsOnly }: HandleTeamThreadsSync,
): Promise<TeamThreadsSyncModel[]> {
  if (isEmptyInput(data, 'data', 'handleTeamThreadsSync method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformTeamThreadsSyncRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: data, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleTeamThreadsSync',
  );
}

export interface RawThreadParticipant {
  /** The user's id. */
  id: string;
  thread_id: string;
}

export interface RawThreadInTeam {
  /** "thread id-team id" */
  id: string;
  thread_id: string;
  team_id: string;
}

/** The span of time, by last reply, from which a team's threads are stored. */
export interface RawTeamThreadsSync {
  /** The team's id. */
  id: string;
  earliest?: number;
  latest?: number;
}

/** Missing fields keep their stored values. */
export const transformThreadRecord = transformerOf<ThreadModel, ApiThread>(THREAD, (thread, raw) => {
  thread.lastReplyAt = raw.last_reply_at || thread.lastReplyAt || raw.post?.create_at || 0;
  thread.lastViewedAt = raw.last_viewed_at ?? thread.lastViewedAt;
  thread.replyCount = raw.reply_count;
  thread.isFollowing = raw.is_following ?? thread.isFollowing;
  thread.unreadReplies = raw.unread_replies ?? thread.unreadReplies;
  thread.unreadMentions = raw.unread_mentions ?? thread.unreadMentions;
  thread.lastFetchedAt = Math.max(thread.lastFetchedAt, raw.lastFetchedAt ?? 0);
});

/**
 * Whether the server's thread would change the stored one.
 * @public
 */
export const shouldUpdateThreadRecord = (record: ThreadModel, raw: ApiThread): boolean =>
  transformThreadRecord.wouldChange(record, raw);

export const transformThreadParticipantRecord = transformerOf<ThreadParticipantModel, RawThreadParticipant>(
  THREAD_PARTICIPANT,
  (participant, raw) => {
    const { id, thread_id } = raw;
    if (participant.isNew) participant.id = `${thread_id}-${id}`;
    participant.threadId = thread_id;
    participant.userId = id;
  },
);

export const transformThreadInTeamRecord = transformerOf<ThreadInTeamModel, RawThreadInTeam>(
  THREADS_IN_TEAM,
  (link, raw) => {
    link.threadId = raw.thread_id;
    link.teamId = raw.team_id;
  },
);

export const transformTeamThreadsSyncRecord = transformerOf<TeamThreadsSyncModel, RawTeamThreadsSync>(
  TEAM_THREADS_SYNC,
  (sync, raw) => {
    sync.earliest = raw.earliest || sync.earliest;
    sync.latest = raw.latest || sync.latest;
  },
);
