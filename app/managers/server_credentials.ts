/** The session token of each server, kept where the device keeps secrets. */
import * as credentials from '@platform/credentials/credentials';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';

export type { ServerCredentials } from '@platform/credentials/credentials';

export const getAllServerCredentials = credentials.list;

/** Null for a server without a session. */
export const getServerCredentials = credentials.get;

/** Stores a server's session token. @public */
export const setServerCredentials = credentials.set;

export const removeServerCredentials = credentials.remove;

/** The active server or, if the app's database names none, the first one that has a session. */
export async function getActiveOrFirstServerUrl(): Promise<string | undefined> {
  const active = await DatabaseManagerSingleton.getActiveServerUrl();
  return active ?? (await getAllServerCredentials())[0]?.serverUrl;
}
