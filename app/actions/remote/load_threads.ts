/** Fetches and stores the threads that the user follows. A thread has the id of its first post. */

import { attempt, attemptLocally } from '@/actions/attempt';
import { inPostTurn } from '@/actions/local/post_turn';
import {
  getListingTeamId,
  prepareAsRead,
  prepareReceivedThreads,
  processReceivedThreads,
} from '@/actions/local/thread';
import { about, type HasHeard, storeLatestAnswer, whileListening } from '@/actions/order';
import { isBusy, orAgain, orResync } from '@/actions/resync';
import { isWishOpen } from '@/actions/wish/wish';
import type { GroupLabel } from '@/client/rest/metrics';
import type { ThreadsFilter } from '@/client/rest/thread';
import { General } from '@/constants';
import type { ThreadModel } from '@/database/models/thread';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { getUniqueRawsBy, removeDuplicatesModels } from '@/database/operator/records';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import type { RawTeamThreadsSync } from '@/database/operator/thread';
import { getConfigValue } from '@/database/queries/config';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getCurrentTeamId, getCurrentUserId } from '@/database/queries/system';
import { getTeamThreadsSyncData, queryThreads } from '@/database/queries/thread';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiThread } from '@/types/thread';
import { inNextTurn } from '@/utils/async/in_turn';
import { getThreadsListEdges, lastActivity } from '@/utils/post/crt';
import { withoutOutdated } from './post';
import { fetchPostAuthors } from './post_author';

interface SyncOptions {
  excludeDirect?: boolean;
  /** Asks for the newest threads rather than for what has changed. */
  refresh?: boolean;
  isPatient?: boolean;
  groupLabel?: GroupLabel;
}

interface FetchThreadsOptions {
  direction?: 'down' | 'up';
  pages?: number;
  /** Whether to wait while the server has had too many requests. False if the user is waiting for the list. */
  isPatient?: boolean;
  groupLabel?: GroupLabel;
}

/**
 * Fetches a team's threads page by page, towards older ("down") or newer ones ("up"). With `since`, ends with the page
 * that reaches threads without a reply since then: these were only read or left, and there may be thousands. Stores
 * nothing. `unreadCount` is how many unread ones the server had at the end. If a page fails, `threads` are those before
 * it.
 */
export const fetchThreads = (
  serverUrl: string,
  teamId: string,
  {
    direction = 'up',
    pages = Number.POSITIVE_INFINITY,
    isPatient = true,
    groupLabel,
    ...options
  }: FetchThreadsOptions & ThreadsFilter,
) =>
  attempt('error on fetchThreads', serverUrl, async ({ client, database }) => {
    const userId = await getCurrentUserId(database);
    if (!userId) throw new Error('currentUser not found');
    const version = await getConfigValue(database, 'Version');
    const { perPage = General.CRT_CHUNK_SIZE, deleted, unread, since = 0, excludeDirect } = options;
    const found: ApiThread[] = [];
    let { before, after } = options;
    for (let page = 1; ; page++) {
      const range = { before, after, perPage, deleted, unread, since, excludeDirect };
      const ask = () => client.getThreads(userId, teamId, { ...range, serverVersion: version, groupLabel });
      const { error, ...answer } = await attempt('error on fetchThreads', serverUrl, () =>
        isPatient ? client.patience.run(ask) : ask(),
      );
      if (error) return { error, threads: found };
      const threads = answer.threads ?? [];
      found.push(...threads.map(asFollowed));
      if (threads.length < perPage || page >= pages || threads.some((thread) => lastActivity(thread) < since))
        return { threads: found, unreadCount: answer.total_unread_threads ?? 0 };
      before = direction === 'down' ? threads.at(-1)?.id : undefined;
      after = direction === 'up' ? threads[0]?.id : undefined;
    }
  });

/** Some servers leave out `is_following` in lists, which only contain followed threads. */
const asFollowed = (thread: ApiThread): ApiThread => ({ ...thread, is_following: thread.is_following ?? true });

/**
 * Fetches and stores all unread threads of a team. The first sync also fetches the newest threads, and each later one
 * the threads that have changed since the sync before. Without `isPatient`, a busy server's refusal is the result, and
 * the threads come later.
 */
export const syncTeamThreads = (
  serverUrl: string,
  teamId: string,
  { excludeDirect = false, refresh = false, isPatient = true, groupLabel }: SyncOptions = {},
) =>
  attempt('error on syncTeamThreads', serverUrl, async ({ database, operator }) => {
    const latest = (await getTeamThreadsSyncData(database, teamId))?.latest ?? 0;
    const wanted = latest && !refresh ? { since: latest + 1, direction: 'down' as const } : { pages: 1 };
    const changeCount = EphemeralStoreSingleton.countPostChanges();
    return whileListening(serverUrl, async (hasHeard) => {
      // The first sync says from when on the device has all threads, so it leaves none out.
      const options = { excludeDirect: excludeDirect && latest > 0, isPatient, groupLabel };
      const scope = { teamId, includeDmGm: !options.excludeDirect };
      const before = await readUnread(database, scope);
      const [unread, listed] = await Promise.all([
        fetchThreads(serverUrl, teamId, { ...options, unread: true, direction: 'down' }),
        fetchThreads(serverUrl, teamId, { ...options, ...wanted, deleted: latest > 0 }),
      ]);
      if (!isPatient && (isBusy(unread.error) || isBusy(listed.error))) {
        void syncTeamThreads(serverUrl, teamId, { excludeDirect, refresh });
      } else for (const result of [unread, listed]) void orResync(serverUrl, result);
      const error = unread.error ?? listed.error;
      if (error && !latest) return { error };
      return inPostTurn(serverUrl, async () => {
        const received = [...(unread.threads ?? []), ...(listed.threads ?? [])];
        const answer = { teamId, threads: received, hasHeard, changeCount };
        const threads = await withoutOvertaken(serverUrl, database, answer);
        const models = await prepareThreads(serverUrl, operator, { teamId, threads });
        // The list lacks some if the thread at which a page began was deleted meanwhile.
        if (!unread.error && unread.threads.length >= unread.unreadCount) {
          const now = await readUnread(database, scope);
          models.push(...(await prepareReadElsewhere(serverUrl, database, { answer, before, now })));
        }
        // `refresh` only fetches the newest threads, and a page may have failed. Other changes may be missing, so the time
        // from which the next sync asks must stay.
        const isComplete = !listed.error && (!refresh || !latest);
        if (isComplete && listed.threads.length) {
          models.push(...(await prepareListed(operator, teamId, { threads: listed.threads, latest })));
        }
        await operator.batchRecordsInSlices(models, 'syncTeamThreads');
        return listed.error ? { error: listed.error } : { models };
      });
    });
  });

/**
 * Call it when the user has joined a channel: they may already follow threads there, and the server sends no event for
 * these.
 */
export const syncThreadsOfNewChannel = (serverUrl: string, channelTeamId: string) =>
  attemptLocally('error on syncThreadsOfNewChannel', serverUrl, async ({ database }) => {
    if (!(await getIsCRTEnabled(database))) return {};
    const teamId = channelTeamId || (await getCurrentTeamId(database));
    return inNextTurn('sync threads', `${serverUrl} ${teamId}`, () =>
      syncTeamThreads(serverUrl, teamId, { refresh: true }),
    );
  });

interface Answer {
  teamId: string;
  threads: ApiThread[];
  hasHeard: HasHeard;
  changeCount: number;
}

/** The team's unread threads. One that is answered or read has another key afterwards. */
async function readUnread(database: Database, options: { teamId: string; includeDmGm: boolean }) {
  const unread = await queryThreads(database, { ...options, onlyUnread: true }).fetch();
  return new Map(unread.map((thread) => [`${thread.id} ${thread.lastReplyAt} ${thread.lastViewedAt}`, thread]));
}

/**
 * Prepares as read what is unread here but not in `answer`, which has all unread threads of the team: of what was read
 * elsewhere, the list of changes may name only a part. A thread stays unread if it has changed since the server was
 * asked, or if the server hasn't heard yet that the user follows it.
 */
async function prepareReadElsewhere(
  serverUrl: string,
  database: Database,
  { answer, before, now }: { answer: Answer; before: Map<string, ThreadModel>; now: Map<string, ThreadModel> },
): Promise<Model[]> {
  const listedIds = new Set(answer.threads.map(({ id }) => id));
  const read: ThreadModel[] = [];
  for (const [key, thread] of now) {
    const { id } = thread;
    const isMissing = before.has(key) && !listedIds.has(id) && !isOvertaken(serverUrl, id, answer);
    if (isMissing && !(await isWishOpen(database, 'following', id))) read.push(thread);
  }
  return prepareAsRead(serverUrl, read);
}

const isOvertaken = (serverUrl: string, threadId: string, { hasHeard, changeCount }: Answer) =>
  hasHeard(about.thread(threadId)) ||
  EphemeralStoreSingleton.getPostChangeSince(serverUrl, threadId, changeCount)?.deleted === false;

/**
 * Some threads may have changed while the list was loading: an event was about them or their first post, or the user
 * has followed or left them. The list may show their former state, so they are taken out of it and fetched one by one.
 * Threads whose first post was deleted meanwhile are only taken out.
 */
function withoutOvertaken(serverUrl: string, database: Database, answer: Answer): Promise<ApiThread[]> {
  const threads = getUniqueRawsBy({ raws: answer.threads, key: 'id' }).filter(({ id }) => {
    if (!isOvertaken(serverUrl, id, answer)) return true;
    void orAgain(serverUrl, () => fetchThread(serverUrl, answer.teamId, { threadId: id }));
    return false;
  });
  return withCurrentPosts(serverUrl, database, { threads, changeCount: answer.changeCount });
}

/**
 * Takes out the first posts that have changed since `changeCount`, so that the stored posts aren't overwritten, and the
 * threads whose first post was deleted since then.
 */
async function withCurrentPosts(
  serverUrl: string,
  database: Database,
  { threads, changeCount }: { threads: ApiThread[]; changeCount: number },
) {
  const posts = await withoutOutdated(serverUrl, database, {
    posts: threads.flatMap(({ post }) => post ?? []),
    changeCount,
  });
  return threads
    .filter(
      ({ id, delete_at }) =>
        delete_at || !EphemeralStoreSingleton.getPostChangeSince(serverUrl, id, changeCount)?.deleted,
    )
    .map((thread) => ({ ...thread, post: posts.find(({ id }) => id === thread.id) }));
}

function prepareListed(
  operator: ServerDataOperator,
  teamId: string,
  { threads, latest }: { threads: ApiThread[]; latest: number },
) {
  const { earliestThread, latestThread } = getThreadsListEdges(threads);
  const stretch = latest
    ? { latest: Math.max(latest, lastActivity(latestThread)) }
    : { earliest: lastActivity(earliestThread), latest: lastActivity(latestThread) };
  return prepareStretch(operator, teamId, stretch);
}

async function prepareThreads(
  serverUrl: string,
  operator: ServerDataOperator,
  { teamId, threads }: { teamId: string; threads: ApiThread[] },
): Promise<Model[]> {
  if (!threads.length) return [];
  void fetchPostAuthors(
    serverUrl,
    threads.flatMap(({ post }) => post ?? []),
  ); // the participants are only those who replied, so the first posts' authors may be missing
  return prepareReceivedThreads(operator, threads, { teamId });
}

/** Stores the span of time from which the device has all threads of a team, by the team's id. @public */
export const updateTeamThreadsSync = (serverUrl: string, { id, ...stretch }: RawTeamThreadsSync) =>
  attemptLocally('Failed updateTeamThreadsSync', serverUrl, async ({ operator }) => {
    const models = await prepareStretch(operator, id, stretch);
    await operator.batchRecords(models, 'updateTeamThreadsSync');
    return { models };
  });

/** Prepares the span of time from which the device has all threads of the team. */
const prepareStretch = (
  operator: ServerDataOperator,
  teamId: string,
  stretch: { earliest?: number; latest?: number },
): Promise<Model[]> => operator.handleTeamThreadsSync({ data: [{ id: teamId, ...stretch }], prepareRecordsOnly: true });

interface SyncThreadsIfNeededOptions {
  isCRTEnabled: boolean;
  teams: readonly { id: string }[];
  groupLabel?: GroupLabel;
}

/**
 * Syncs the threads of other teams than the current one. After a team's first sync, leaves out the threads of direct and
 * group messages, which the current team's sync fetches.
 */
export const syncThreadsIfNeeded = (
  serverUrl: string,
  { isCRTEnabled, teams, groupLabel }: SyncThreadsIfNeededOptions,
) =>
  attemptLocally('syncThreadsIfNeeded: Error', serverUrl, async () => {
    const options = { excludeDirect: true, groupLabel };
    const synced = isCRTEnabled ? teams.map(({ id }) => syncTeamThreads(serverUrl, id, options)) : [];
    const models = removeDuplicatesModels((await Promise.all(synced)).flatMap((result) => result.models ?? []));
    return { models };
  });

/** Fetches a page of threads that were last answered before the given one. */
export const loadEarlierThreads = (serverUrl: string, teamId: string, beforeThreadId: string) =>
  attempt('error on loadEarlierThreads', serverUrl, async ({ database, operator }) => {
    const changeCount = EphemeralStoreSingleton.countPostChanges();
    return whileListening(serverUrl, async (hasHeard) => {
      const { error, threads } = await fetchThreads(serverUrl, teamId, {
        before: beforeThreadId,
        pages: 1,
        isPatient: false,
      });
      if (error) return { error };
      return inPostTurn(serverUrl, async () => {
        const current = await withoutOvertaken(serverUrl, database, { teamId, threads, hasHeard, changeCount });
        const models = await prepareThreads(serverUrl, operator, { teamId, threads: current });
        if (threads.length) {
          const earliest = lastActivity(getThreadsListEdges(threads).earliestThread);
          models.push(...(await prepareStretch(operator, teamId, { earliest })));
        }
        await operator.batchRecords(models, 'loadEarlierThreads');
        return { models, threads };
      });
    });
  });

/** Fetches and stores one thread. With `extended`, its participants come as whole users, and otherwise as their ids. */
export const fetchThread = (
  serverUrl: string,
  teamId: string,
  { threadId, extended = true }: { threadId: string; extended?: boolean },
) =>
  attempt('error on fetchThread', serverUrl, async ({ client, database }) => {
    const changeCount = EphemeralStoreSingleton.countPostChanges();
    const data = await storeLatestAnswer(serverUrl, about.thread(threadId), {
      ask: () => client.getThread('me', teamId, { threadId, extended }),
      store: async (thread) => {
        const threads = await withCurrentPosts(serverUrl, database, { threads: [asFollowed(thread)], changeCount });
        await processReceivedThreads(serverUrl, threads, {
          teamId: await getListingTeamId(database, thread.post?.channel_id, teamId),
        });
      },
    });
    return { data };
  });
