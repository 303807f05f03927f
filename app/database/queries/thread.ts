/** Reads threads, which have a list of their own while threads are collapsed. A thread has the id of its first post. */
import { distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import type { TeamThreadsSyncModel } from '@/database/models/team_threads_sync';
import type { ThreadModel } from '@/database/models/thread';
import type { UserModel } from '@/database/models/user';
import { type Condition, gt, gte, notEq, on, oneOf, or, sortBy, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { observeChannel } from './channel';
import { observeIsCRTEnabled } from './crt';
import { observePost } from './post';
import { findRow } from './shared';

const { CHANNEL, POST, TEAM_THREADS_SYNC, THREAD, THREADS_IN_TEAM, THREAD_PARTICIPANT, USER } = VL_TABLES.SERVER;

export interface ThreadUnreads {
  unreads: boolean;
  mentions: number;
}

const threadRows = (database: Database) => database.get<ThreadModel>(THREAD);

/** Matches threads in channels that meet the conditions and aren't archived. */
const inChannel = (...conditions: Condition[]) => on(POST, on(CHANNEL, where('delete_at', 0), ...conditions));

interface QueryThreadsOptions {
  teamId?: string;
  onlyUnread?: boolean;
  includeDmGm?: boolean;
}

/**
 * The followed threads of a team's channels or, without `teamId`, of all. `includeDmGm` adds those of direct and group
 * messages, which belong to no team.
 */
export function queryThreads(
  database: Database,
  { teamId, onlyUnread = false, includeDmGm = true }: QueryThreadsOptions = {},
) {
  const inTeam = teamId
    ? [where('team_id', oneOf(includeDmGm ? [teamId, ''] : [teamId]))]
    : includeDmGm
      ? []
      : [where('team_id', notEq(''))];
  return threadRows(database).query(
    where('is_following', true),
    where('reply_count', gt(0)),
    ...(onlyUnread ? [where('unread_replies', gt(0))] : []),
    inChannel(...inTeam),
  );
}

interface QueryThreadsInTeamOptions {
  onlyUnread?: boolean;
  hasReplies?: boolean;
  isFollowing?: boolean;
  sort?: boolean;
  earliest?: number;
}

/**
 * The threads that the server has listed for a team, and those of direct and group messages: it lists them for each team,
 * but most syncs only fetch them for the current one. `sort` puts the last answered first.
 */
export const queryThreadsInTeam = (
  database: Database,
  teamId: string,
  { onlyUnread, hasReplies, isFollowing, sort, earliest }: QueryThreadsInTeamOptions = {},
) =>
  threadRows(database).query(
    inChannel(),
    or(on(THREADS_IN_TEAM, where('team_id', teamId)), inChannel(where('team_id', ''))),
    ...(isFollowing ? [where('is_following', true)] : []),
    ...(hasReplies ? [where('reply_count', gt(0))] : []),
    ...(onlyUnread ? [where('unread_replies', gt(0))] : []),
    ...(earliest ? [where('last_reply_at', gte(earliest))] : []),
    ...(sort ? [sortBy('last_reply_at', 'desc')] : []),
  );

/** Emits no unread threads while threads aren't collapsed. */
export const observeUnreadsAndMentionsInTeam = (
  database: Database,
  { teamId, includeDmGm }: { teamId?: string; includeDmGm?: boolean } = {},
): Observable<ThreadUnreads> =>
  observeIsCRTEnabled(database).pipe(
    switchMap((isEnabled) =>
      isEnabled
        ? queryThreads(database, { teamId, onlyUnread: true, includeDmGm })
            .observeWithColumns(['unread_replies', 'unread_mentions'])
            .pipe(map(countUnreads))
        : of({ unreads: false, mentions: 0 }),
    ),
    distinctUntilChanged((last, next) => last.unreads === next.unreads && last.mentions === next.mentions),
  );

const countUnreads = (threads: ThreadModel[]): ThreadUnreads => ({
  unreads: threads.some(({ unreadReplies }) => unreadReplies),
  mentions: threads.reduce((sum, { unreadMentions }) => sum + unreadMentions, 0),
});

export const observeThreadMentionCount = (
  database: Database,
  { teamId, includeDmGm }: { teamId?: string; includeDmGm?: boolean } = {},
): Observable<number> =>
  observeUnreadsAndMentionsInTeam(database, { teamId, includeDmGm }).pipe(
    map(({ mentions }) => mentions),
    distinctUntilChanged(),
  );

/** Resolves to undefined when the thread isn't stored or can't be read. */
export const getThreadById = (database: Database, threadId: string): Promise<ThreadModel | undefined> =>
  findRow(threadRows(database), threadId);

export const queryThreadsById = (database: Database, threadIds: string[]) =>
  threadRows(database).query(where('id', oneOf(threadIds)));

export const observeThreadById = (database: Database, threadId: string): Observable<ThreadModel | undefined> =>
  threadRows(database).observe(threadId);

/** Emits "" for a thread in a direct or group message, and undefined while its first post or channel isn't stored. */
export const observeTeamIdByThreadId = (database: Database, threadId: string): Observable<string | undefined> =>
  observePost(database, threadId).pipe(
    switchMap((post) => (post ? observeChannel(database, post.channelId) : of(undefined))),
    map((channel) => channel?.teamId),
    distinctUntilChanged(),
  );

/** @public */
export const observeTeamIdByThread = (database: Database, thread: ThreadModel): Observable<string | undefined> =>
  observeTeamIdByThreadId(database, thread.id);

/** @public */
export const queryThreadParticipants = (database: Database, threadId: string) =>
  database.get<UserModel>(USER).query(on(THREAD_PARTICIPANT, where('thread_id', threadId)));

export const queryTeamThreadsSync = (database: Database, teamId: string) =>
  database.get<TeamThreadsSyncModel>(TEAM_THREADS_SYNC).query(where('id', teamId));

export const getTeamThreadsSyncData = async (
  database: Database,
  teamId: string,
): Promise<TeamThreadsSyncModel | undefined> => {
  const [sync] = await queryTeamThreadsSync(database, teamId).fetch();
  return sync;
};
