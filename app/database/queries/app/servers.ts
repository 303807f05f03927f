/** The servers that the user has added. A server stays in the list after a logout, with an empty `identifier`. */
import { distinctUntilChanged, map, type Observable, of } from 'rxjs';
import { SupportedServer } from '@/constants/supported_server';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { findActiveServer, findServer, findServerByIdentifier, serverRows } from '@/database/manager/server_rows';
import type { ServersModel } from '@/database/models/server';
import { gt, notEq, where } from '@/database/objects/conditions';
import { getConfigValue } from '@/database/queries/config';
import { isMinimumServerVersion } from '@/utils/server/version';

const appDatabase = () => DatabaseManagerSingleton.appDatabase?.database;

export const getAllServers = async (): Promise<ServersModel[]> => {
  const app = await DatabaseManagerSingleton.whenOpen();
  return app ? serverRows(app.database).query().fetch() : [];
};

export const getServer = (serverUrl: string) =>
  DatabaseManagerSingleton.readServerRow((app) => findServer(app, serverUrl));

export const getServerByIdentifier = (identifier: string) =>
  DatabaseManagerSingleton.readServerRow((app) => findServerByIdentifier(app, identifier));

/** The signed-in server that was used last. */
export const getActiveServer = () => DatabaseManagerSingleton.readServerRow(findActiveServer);

/** The URL of the active server, or "" without one. @public */
export const getActiveServerUrl = async (): Promise<string> => (await getActiveServer())?.url ?? '';

/** Finds a server by its name, in upper or lower case. */
export async function getServerByDisplayName(displayName: string): Promise<ServersModel | undefined> {
  const name = displayName.toLowerCase();
  return (await getAllServers()).find((server) => server.displayName.toLowerCase() === name);
}

export const queryServerDisplayName = (serverUrl: string) => {
  const app = appDatabase();
  return app && serverRows(app).query(where('url', serverUrl));
};

/** The server's name, or its URL when it has none. */
export async function getServerDisplayName(serverUrl: string): Promise<string> {
  const [server] = (await queryServerDisplayName(serverUrl)?.fetch()) ?? [];
  return server?.displayName || serverUrl;
}

export function observeServerDisplayName(serverUrl: string): Observable<string> {
  const servers = queryServerDisplayName(serverUrl)?.observeWithColumns(['display_name']) ?? of([]);
  return servers.pipe(
    map(([server]) => server?.displayName || serverUrl),
    distinctUntilChanged(),
  );
}

/** The servers that the user is signed in to and has used since. */
export const queryAllActiveServers = () => {
  const app = appDatabase();
  return app && serverRows(app).query(where('identifier', notEq('')), where('last_active_at', gt(0)));
};

export const observeAllActiveServers = (): Observable<ServersModel[]> => queryAllActiveServers()?.observe() ?? of([]);

/**
 * Whether the app supports the versions of all servers in use. A server whose version can't be read counts as
 * supported.
 */
export async function areAllServersSupported(): Promise<boolean> {
  for (const { url, lastActiveAt } of await getAllServers()) {
    if (lastActiveAt && !(await isSupported(url))) return false;
  }
  return true;
}

async function isSupported(serverUrl: string): Promise<boolean> {
  const { MAJOR_VERSION, MIN_VERSION, PATCH_VERSION } = SupportedServer;
  try {
    const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
    const version = await getConfigValue(database, 'Version');
    return isMinimumServerVersion(version, MAJOR_VERSION, MIN_VERSION, PATCH_VERSION);
  } catch {
    return true;
  }
}
