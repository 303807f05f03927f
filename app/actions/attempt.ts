import { forceLogoutIfNecessary } from '@/actions/remote/logout';
import type { Client } from '@/client/rest/client';
import type { GroupLabel } from '@/client/rest/metrics';
import { DatabaseManagerSingleton, type ServerDatabase } from '@/database/manager/database_manager';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { logDebug, logError } from '@/utils/log';
import { getFullErrorMessage, hasRunOut } from '@/utils/server/client_error';

/**
 * The result of an action: either what its work returned or `{ error }`. Destructure what you need, as in `const {
 * error, posts } = await …`. The other properties are there if `error` is undefined.
 */
export type ActionResult<T> = Complete<T | { error: Error }, KeyOf<T> | 'error'>;

type KeyOf<T> = T extends unknown ? keyof T : never;
type Complete<T, Key extends PropertyKey> = T extends unknown
  ? T & { [Absent in Exclude<Key, keyof T>]?: undefined }
  : never;

/** Options of most actions that ask a server. */
export interface FetchOptions {
  /** Only returns the answer, without storing it. */
  fetchOnly?: boolean;
  /** The data load in which the requests are measured. */
  groupLabel?: GroupLabel;
}

type LocalWork<T> = (server: ServerDatabase) => Promise<T>;
type Work<T> = (server: ServerDatabase & { client: Client }) => Promise<T>;

/**
 * `work` throws this when the server's answer no longer fits the store. `attempt` then runs `work` again, with a new
 * request: so only work that changes nothing on the server may throw it.
 */
export class OutdatedAnswer extends Error {}

/**
 * Runs an action that asks a server. Never rejects: logs an error and returns it as `error`, and logs the user out when
 * the server has refused the session. `work` may use `client` alone, for a server that has no database yet.
 */
export function attempt<T extends object>(message: string, serverUrl: string, work: Work<T>): Promise<ActionResult<T>>;
export async function attempt(message: string, serverUrl: string, work: Work<object>): Promise<object> {
  const began = Date.now();
  try {
    return await work(accessTo(serverUrl));
  } catch (error) {
    if (error instanceof OutdatedAnswer) return attempt(message, serverUrl, work);
    failures.set(serverUrl, error);
    if (hasRunOut(error)) WebsocketManagerSingleton.doubt(serverUrl, began);
    logDebug(message, getFullErrorMessage(error));
    await forceLogoutIfNecessary(serverUrl, error);
    return { error: asError(error) };
  }
}

/** By server URL. */
const failures = new Map<string, unknown>();

/** Why the last action that asked this server in vain has failed. Undefined if none has. */
export const getLastFailure = (serverUrl: string): unknown => failures.get(serverUrl);

/**
 * Runs an action that only changes the store, and needs no client. Never rejects: logs an error and returns it as
 * `error`.
 */
export function attemptLocally<T extends object>(
  message: string,
  serverUrl: string,
  work: LocalWork<T>,
): Promise<ActionResult<T>>;
export async function attemptLocally(message: string, serverUrl: string, work: LocalWork<object>): Promise<object> {
  try {
    return await work(accessTo(serverUrl));
  } catch (error) {
    logError(message, error);
    return { error: asError(error) };
  }
}

/** Looks up a property when `work` reads it, and throws if it is missing. So `work` needs only those that it uses. */
const accessTo = (serverUrl: string) => ({
  get client() {
    return NetworkManagerSingleton.getClient(serverUrl);
  },
  get database() {
    return DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl).database;
  },
  get operator() {
    return DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl).operator;
  },
});

export const asError = (error: unknown) => (error instanceof Error ? error : new Error(String(error)));
