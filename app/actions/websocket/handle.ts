import { attemptLocally } from '@/actions/attempt';
import { inPostTurn } from '@/actions/local/post_turn';
import type { ServerDatabase } from '@/database/manager/database_manager';
import { logError } from '@/utils/log';

type Work = (server: ServerDatabase) => Promise<unknown>;

/** Runs a handler. Logs an error and returns it as `error`. */
export const handle = (name: string, serverUrl: string, work: Work) =>
  attemptLocally(`Failed ${name}`, serverUrl, async (server) => {
    await work(server);
    return {};
  });

/**
 * Runs a handler within `inPostTurn`. Use it for handlers that change posts, threads or counts, and that don't await
 * requests.
 */
export const handleInPostTurn: typeof handle = (name, serverUrl, work) =>
  inPostTurn(serverUrl, () => handle(name, serverUrl, work));

/** Stores items together or, if that fails, one by one. Gives those that can't be stored. */
export async function storeAll<Item>(name: string, items: Item[], store: (items: Item[]) => Promise<unknown>) {
  const missing: Item[] = [];
  const storeEach = async () => {
    for (const item of items) {
      await store([item]).catch((error) => {
        logError(`Failed ${name}`, error);
        missing.push(item);
      });
    }
  };
  await store(items).catch(storeEach);
  return missing;
}
