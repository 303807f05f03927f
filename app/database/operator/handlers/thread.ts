/*
 * Stores threads together with their participants and their links to teams, and removes deleted
 * threads. `handleThreads` leads: it destroys the deleted threads in a write of its own, then has
 * the rows of the live ones prepared by `handleRecords` and by the handlers for participants and
 * team links, and batches them together unless it should only prepare. Those two handlers can also
 * be called by themselves. The sync rows of teams take a separate path, which ends in prepared
 * models.
 */
import { VL_TABLES } from '@/constants/database';
import type { TeamThreadsSyncModel } from '@/database/models/team_threads_sync';
import type { ThreadModel } from '@/database/models/thread';
import type { ThreadInTeamModel } from '@/database/models/thread_in_team';
import type { ThreadParticipantModel } from '@/database/models/thread_participant';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { BaseDataOperator } from '@/database/operator/base_operator';
import { getRawRecordPairs, getUniqueRawsBy, retrieveRecords } from '@/database/operator/records';
import {
  type RawTeamThreadsSync,
  type RawThreadInTeam,
  type RawThreadParticipant,
  transformTeamThreadsSyncRecord,
  transformThreadInTeamRecord,
  transformThreadParticipantRecord,
  transformThreadRecord,
} from '@/database/operator/transformers/thread';
import type { ApiThread } from '@/types/thread';
import { logWarning } from '@/utils/log';
import { recordsIn } from '@/utils/values';
import { isEmptyInput } from './empty_input';

const { TEAM_THREADS_SYNC, THREAD, THREADS_IN_TEAM, THREAD_PARTICIPANT } = VL_TABLES.SERVER;

interface HandleThreads {
  threads: ApiThread[] | undefined;
  /** The team for which the server has listed the threads. */
  teamId?: string;
  /**
   * False when left out, unlike in the handlers for categories, drafts or users: the models are
   * then written at once.
   */
  prepareRecordsOnly?: boolean;
}

interface ThreadParticipants {
  thread_id: string;
  participants: RawThreadParticipant[];
}

interface HandleThreadParticipants {
  /**
   * A thread should be listed once. Each entry is compared with the same stored rows, so a second
   * entry would create the thread's new participants again.
   */
  threadsParticipants: ThreadParticipants[];
  prepareRecordsOnly?: boolean;
  /** Only adds participants; otherwise a thread's list is all that it has. */
  skipSync?: boolean;
}

interface HandleThreadInTeam {
  /** By team id. */
  threadsMap: Record<string, Pick<ApiThread, 'id'>[]> | undefined;
  prepareRecordsOnly?: boolean;
}

interface HandleTeamThreadsSync {
  data: RawTeamThreadsSync[];
  /** Of no effect: these rows belong into the batch of the threads that they describe. */
  prepareRecordsOnly?: boolean;
}

/** Deleted threads go at once, whatever `prepareRecordsOnly` says. */
export async function handleThreads(operator: BaseDataOperator, options: HandleThreads): Promise<Model[]> {
  const { threads, teamId, prepareRecordsOnly = false } = options;
  if (isEmptyInput(threads, 'threads', 'handleThreads method')) return [];
  const received = getUniqueRawsBy({ raws: threads, key: 'id' });
  // A thread without `delete_at` counts as live, and so does one with 0.
  const deleted = received.filter(({ delete_at = 0 }) => delete_at > 0);
  await destroyThreads(
    operator.database,
    deleted.map(({ id }) => id),
  );
  const live = received.filter((thread) => !deleted.includes(thread));
  // An empty result may also mean that all received threads were deleted ones, whose removal has
  // already been written.
  if (!live.length) return [];

  // All three parts only prepare, so that a single batch can store a thread with its participants
  // and links. Were one of them to write by itself, a failure in another could leave a thread half
  // stored.
  const models = await Promise.all([
    operator.handleRecords<ThreadModel, ApiThread>(
      {
        fieldName: 'id',
        transformer: transformThreadRecord,
        createOrUpdateRawValues: live,
        tableName: THREAD,
        prepareRecordsOnly: true,
        shouldUpdate: shouldUpdateThreadRecord,
      },
      'handleThreads',
    ),
    handleThreadParticipants(operator, { threadsParticipants: participantsOf(live), prepareRecordsOnly: true }),
    teamId ? handleThreadInTeam(operator, { threadsMap: { [teamId]: live }, prepareRecordsOnly: true }) : [],
  ]);
  if (!prepareRecordsOnly) await operator.batchRecords(models.flat(), 'handleThreads');
  return models.flat();
}

/** What the raw record lacks is no difference, but for the count of replies. */
export function shouldUpdateThreadRecord(record: ThreadModel, raw: ApiThread): boolean {
  // Only null and undefined are passed over. 0 and false are values: `is_following` false against
  // a stored true is a difference.
  const differs = <T>(value: T | null | undefined, stored: T) =>
    value !== undefined && value !== null && value !== stored;
  // `lastFetchedAt` counts only when it is newer: 5 against a stored 8 is no reason to update.
  // `reply_count` is compared directly, so a raw thread without it counts as changed.
  return (
    differs(raw.last_reply_at, record.lastReplyAt) ||
    (raw.lastFetchedAt ?? 0) > record.lastFetchedAt ||
    differs(raw.last_viewed_at, record.lastViewedAt) ||
    raw.reply_count !== record.replyCount ||
    differs(raw.is_following, record.isFollowing) ||
    differs(raw.unread_replies, record.unreadReplies) ||
    differs(raw.unread_mentions, record.unreadMentions)
  );
}

/**
 * Removes threads with their team links and participants in one batch, so that no such row stays
 * behind for a thread that is gone. Ids that aren't stored are passed over, and when none is
 * stored no write is opened.
 */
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

/** Threads without a list keep the participants that they have. */
const participantsOf = (threads: ApiThread[]): ThreadParticipants[] =>
  threads.flatMap(({ id: thread_id, participants }) =>
    Array.isArray(participants)
      ? { thread_id, participants: recordsIn(participants).map(({ id }) => ({ id, thread_id })) }
      : [],
  );

/**
 * An empty list of participants isn't the same as no entry for the thread: unless `skipSync` is
 * set, it deletes all participants stored for it.
 */
export async function handleThreadParticipants(
  operator: BaseDataOperator,
  { threadsParticipants, prepareRecordsOnly = false, skipSync = false }: HandleThreadParticipants,
): Promise<ThreadParticipantModel[]> {
  const stored = await retrieveRecords<ThreadParticipantModel>(operator.database, THREAD_PARTICIPANT, {
    column: 'thread_id',
    values: threadsParticipants.map(({ thread_id }) => thread_id),
  });
  // One query has fetched the rows of all threads. Grouping them keeps a user's row in one thread
  // from being taken for the same user's row in another.
  const storedByThread = new Map<string, ThreadParticipantModel[]>();
  for (const record of stored) {
    storedByThread.set(record.threadId, [...(storedByThread.get(record.threadId) ?? []), record]);
  }
  const models = threadsParticipants.flatMap(({ thread_id, participants }) => {
    const ofThread = storedByThread.get(thread_id) ?? [];
    const { createParticipants, deleteParticipants } = sanitizeThreadParticipants(ofThread, participants);
    // With `skipSync`, duplicate rows stay as well, since they are among `deleteParticipants`.
    return operator.prepareRecords({
      createRaws: getRawRecordPairs(createParticipants),
      deleteRaws: skipSync ? [] : deleteParticipants,
      transformer: transformThreadParticipantRecord,
    });
  });
  if (!prepareRecordsOnly) await operator.batchRecords(models, 'handleThreadParticipants');
  return models;
}

/** Tells a thread's new participants, each once, and the stored ones that are gone or stand there twice. */
function sanitizeThreadParticipants(stored: ThreadParticipantModel[], raws: RawThreadParticipant[]) {
  // For a user with several rows the map keeps the last, and the earlier ones are later deleted as
  // not present. With rows A and B for user u1, C for u2, and u1 and u3 received, B stays, A and C
  // are deleted and u3 is created.
  const storedByUser = new Map(stored.map((record) => [record.userId, record]));
  const unique = getUniqueRawsBy({ raws, key: 'id' });
  // A new participant adds `undefined` to this set, which matches no stored row.
  const present = new Set(unique.map(({ id }) => storedByUser.get(id)));
  return {
    createParticipants: unique.filter(({ id }) => !storedByUser.has(id)),
    deleteParticipants: stored.filter((record) => !present.has(record)),
  };
}

/** Adds the missing links between teams and threads. */
export async function handleThreadInTeam(
  operator: BaseDataOperator,
  { threadsMap = {}, prepareRecordsOnly = false }: HandleThreadInTeam,
): Promise<ThreadInTeamModel[]> {
  const teams = Object.entries(threadsMap);
  if (!teams.length) {
    logWarning('An empty or undefined "threadsMap" object has been passed to the handleThreadInTeam method');
    return [];
  }
  // The id is made of the pair, as in `t1-a` for thread t1 in team a, so linking the two again
  // finds the existing row instead of adding a second one.
  const links = teams.flatMap(([team_id, threads]) =>
    threads.map(({ id }) => ({ id: `${id}-${team_id}`, thread_id: id, team_id })),
  );
  return operator.handleRecords<ThreadInTeamModel, RawThreadInTeam>(
    {
      fieldName: 'id',
      transformer: transformThreadInTeamRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: links, key: 'id' }),
      tableName: THREADS_IN_TEAM,
      prepareRecordsOnly,
      // A link holds nothing beyond the pair that its id is made of, so a stored one has nothing
      // to update.
      shouldUpdate: () => false,
    },
    'handleThreadInTeam',
  );
}

/** Only prepares. */
export async function handleTeamThreadsSync(
  operator: BaseDataOperator,
  { data }: HandleTeamThreadsSync,
): Promise<TeamThreadsSyncModel[]> {
  if (isEmptyInput(data, 'data', 'handleTeamThreadsSync method')) return [];
  // No `shouldUpdate` is given, so what happens to rows already stored is left to `handleRecords`.
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformTeamThreadsSyncRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: data, key: 'id' }),
      tableName: TEAM_THREADS_SYNC,
      prepareRecordsOnly: true,
    },
    'handleTeamThreadsSync',
  );
}
