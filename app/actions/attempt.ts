import { forceLogoutIfNecessary } from '@/actions/remote/logout';
import type { Client } from '@/client/rest/client';
import type { GroupLabel } from '@/client/rest/metrics';
import { DatabaseManagerSingleton, type ServerDatabase } from '@/database/manager/database_manager';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { logDebug, logError } from '@/utils/log';
import { getFullErrorMessage } from '@/utils/server/client_error';

/**
 * What an action gives: all that its work can return, or an error. Take what you need from it:
 * `const { error, posts } = await …`. Once `error` is ruled out, the rest is there.
 */
export type ActionResult<T> = Complete<T | { error: Error }, KeyOf<T> | 'error'>;

type KeyOf<T> = T extends unknown ? keyof T : never;
type Complete<T, Key extends PropertyKey> = T extends unknown
  ? T & { [Absent in Exclude<Key, keyof T>]?: undefined }
  : never;

/** What most actions that ask a server can be told. */
export interface FetchOptions {
  /** Leaves the answer unstored, for the caller's own batch. */
  fetchOnly?: boolean;
  /** The data load that the requests belong to. */
  groupLabel?: GroupLabel;
}

/** `prepareRecordsOnly` leaves the writing to the caller's batch. All else that an action does, it does all the same. */
export interface PrepareOptions {
  prepareRecordsOnly?: boolean;
}

type LocalWork<T> = (server: ServerDatabase) => Promise<T>;
type Work<T> = (server: ServerDatabase & { client: Client }) => Promise<T>;

/**
 * The frame of every action that asks a server. Never fails: what goes wrong is logged and given as `error`, and a
 * refused session ends. The work may take the client alone; the database of a server that is being added isn't there.
 */
export function attempt<T extends object>(message: string, serverUrl: string, work: Work<T>): Promise<ActionResult<T>>;
export async function attempt(message: string, serverUrl: string, work: Work<object>): Promise<object> {
  try {
    return await work(accessTo(serverUrl));
  } catch (error) {
    logDebug(message, getFullErrorMessage(error));
    await forceLogoutIfNecessary(serverUrl, error);
    return { error: asError(error) };
  }
}

/** The same for an action that changes the store alone, with or without a client. */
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

/** Each part is looked up when the work takes it. One that isn't there ends the work. */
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

const asError = (error: unknown) => (error instanceof Error ? error : new Error(String(error)));
