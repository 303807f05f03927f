import { attemptLocally } from '@/actions/attempt';
import { inPostTurn } from '@/actions/local/post_turn';
import type { ServerDatabase } from '@/database/manager/database_manager';

type Work = (server: ServerDatabase) => Promise<unknown>;

/** The frame of a handler: what the work throws is logged and given as `error`. */
export const handle = (name: string, serverUrl: string, work: Work) =>
  attemptLocally(`Failed ${name}`, serverUrl, async (server) => {
    await work(server);
    return {};
  });

/** For one that changes posts, threads or counts, and waits for no request: no page of posts is stored meanwhile. */
export const handleInPostTurn: typeof handle = (name, serverUrl, work) =>
  inPostTurn(serverUrl, () => handle(name, serverUrl, work));
