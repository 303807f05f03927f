/** Fetches threads from their newest replies on, page after page, and doesn't give up while they are open. */

import { filter, firstValueFrom, map, race, skip, timer } from 'rxjs';
import { type ActionResult, attempt } from '@/actions/attempt';
import { isRefusal, patiently } from '@/actions/resync';
import { toMilliseconds } from '@/constants/duration';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { failedThreads, fetchingThreads, threadKey, threadsBehind } from '@/state/fetching_thread';
import type { ApiPost } from '@/types/post';

/** The first pause after a failure, and the longest one. Each is twice as long as the one before. */
const PAUSE = { first: toMilliseconds({ seconds: 2 }), longest: toMilliseconds({ minutes: 2 }) };

type Replies = ActionResult<{ posts: ApiPost[]; hasMore?: boolean }>;

export interface Walk {
  /** Sends a request until it is answered. Rejects when the walk has to end. */
  ask: <Answer>(request: () => Promise<Answer>) => Promise<Answer>;
  /** Call it after each write: the newest replies are there by then. */
  noteStored: () => void;
}

/** The result of the newest walk through each thread, by `threadKey`. */
const newestWalks = new Map<string, Promise<Replies>>();

/**
 * Calls `fetch`, which asks for a thread page by page. An earlier walk through it ends, since it would miss what has
 * changed in the pages that it already has. Resolves when all pages have come, or with the error of the first request
 * that fails: while the thread is open, that one is made again and again, unless the server has refused it. Whoever waits
 * for a walk that has ended early gets the result of the newest one.
 */
export function walkThread(
  serverUrl: string,
  rootId: string,
  fetch: (walk: Walk) => Promise<Replies>,
): Promise<Replies> {
  const key = threadKey(serverUrl, rootId);
  let resolve = (_result: Replies | Promise<Replies>) => {};
  const walk = new Promise<Replies>((settle) => {
    resolve = settle;
  });
  const isNewest = () => newestWalks.get(key) === walk;
  const noteStored = () => isNewest() && threadsBehind.set(key, false);

  function tell(result: Replies) {
    const later = result.error && !isNewest() ? newestWalks.get(key) : undefined;
    resolve(later ?? result);
    if (!isNewest()) return;
    failedThreads.set(key, Boolean(result.error));
    if (!result.error) noteStored();
    fetchingThreads.set(key, false);
  }

  async function ask<Answer>(request: () => Promise<Answer>) {
    const once = () => attempt('error on walkThread', serverUrl, async () => ({ answer: await request() }));
    let pause = PAUSE.first;
    for (let send = once; isNewest(); send = () => patiently(serverUrl, once)) {
      const { error, answer } = await send();
      if (!error) return answer;
      tell({ error });
      if (isRefusal(error)) break;
      pause = await waitFor(serverUrl, pause);
      if (!(await isOpen(serverUrl, rootId))) break;
    }
    throw new Error('The thread is no longer fetched');
  }

  newestWalks.set(key, walk);
  fetchingThreads.set(key, true);
  void fetch({ ask, noteStored }).then(tell);
  return walk;
}

/** Waits until the time is up or the server is connected again. Gives the next pause. */
function waitFor(serverUrl: string, pause: number): Promise<number> {
  const isUp = timer(pause).pipe(map(() => Math.min(2 * pause, PAUSE.longest)));
  const isBack = WebsocketManagerSingleton.getConnectedSubject(serverUrl).pipe(
    skip(1),
    filter((state) => state === 'connected'),
    map(() => PAUSE.first),
  );
  return firstValueFrom(race(isUp, isBack));
}

const isOpen = async (serverUrl: string, rootId: string) =>
  EphemeralStoreSingleton.getCurrentThreadId() === rootId &&
  (await DatabaseManagerSingleton.getActiveServerUrl()) === serverUrl;

/** Ends all walks. @internal */
export function resetThreadWalks(): void {
  newestWalks.clear();
  for (const store of [fetchingThreads, failedThreads, threadsBehind]) store.reset();
}
