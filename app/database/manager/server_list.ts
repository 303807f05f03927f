import { VL_TABLES } from '@/constants/database';
import type { ConfigModel } from '@/database/models/config';
import type { ServersModel } from '@/database/models/server';
import type { Database } from '@/database/objects/database';
import type { AppDataOperator } from '@/database/operator/app_operator';
import { logError } from '@/utils/log';
import { findActiveServer, findServer, findServerByIdentifier, serverRows } from './server_rows';

export interface AppDatabase {
  database: Database;
  operator: AppDataOperator;
}

interface ServerRow {
  databaseFilePath: string;
  displayName: string;
  serverUrl: string;
  identifier?: string;
}

/** The app's list of servers: the rows of `ServersModel` in the app's own database, which `DatabaseManager` opens. */
export abstract class ServerList {
  appDatabase?: AppDatabase;

  /** Gives the app's database as soon as it is open. */
  abstract whenOpen(): Promise<AppDatabase | undefined>;

  /** Adds the server to the app's list or updates its row. Resolves to false when that fails. */
  async addServerToAppDatabase({ databaseFilePath, displayName, serverUrl, identifier = '' }: ServerRow) {
    try {
      const app = this.appDatabase?.database;
      if (!app) return false;
      const server = await findServer(app, serverUrl);
      if (!server) {
        const fill = (row: ServersModel) => {
          row.dbPath = databaseFilePath;
          row.displayName = displayName;
          row.url = serverUrl;
          row.identifier = identifier;
        };
        await app.write(() => serverRows(app).create(fill), 'addServerToAppDatabase');
      } else if (server.dbPath !== databaseFilePath) {
        await this.#changeServer(serverUrl, (row) => {
          row.dbPath = databaseFilePath;
        });
      } else if (identifier) {
        await this.updateServerIdentifier(serverUrl, identifier, displayName);
      }
      return true;
    } catch (error) {
      logError('Error adding server to App database', error);
      return false;
    }
  }

  updateServerIdentifier(serverUrl: string, identifier: string, displayName?: string): Promise<void> {
    return this.#changeServer(serverUrl, (server) => {
      server.identifier = identifier;
      if (displayName) server.displayName = displayName;
    });
  }

  updateServerDisplayName(serverUrl: string, displayName: string): Promise<void> {
    return this.#changeServer(serverUrl, (server) => {
      server.displayName = displayName;
    });
  }

  /**
   * Makes a server the active one: its `lastActiveAt` becomes the latest of all, even if the clock was ahead when
   * another server was used.
   */
  async setActiveServerDatabase(serverUrl: string): Promise<void> {
    const app = (await this.whenOpen())?.database;
    await app?.write(async () => {
      const servers = await serverRows(app).query().fetch();
      const latest = Math.max(...servers.map((server) => server.lastActiveAt));
      await servers
        .find(({ url }) => url === serverUrl)
        ?.update((server) => {
          server.lastActiveAt = Math.max(Date.now(), latest + 1);
        });
    }, 'setActiveServerDatabase');
  }

  /** Reads one row of the app's list. Resolves to undefined when nothing is found or the database can't be read. */
  async readServerRow(read: (app: Database) => Promise<ServersModel | undefined>): Promise<ServersModel | undefined> {
    try {
      const app = await this.whenOpen();
      return app && (await read(app.database));
    } catch {
      return undefined;
    }
  }

  /** The URL of the signed-in server that was used last. */
  getActiveServerUrl = async (): Promise<string | undefined> => (await this.readServerRow(findActiveServer))?.url;

  getActiveServerDisplayName = async (): Promise<string | undefined> =>
    (await this.readServerRow(findActiveServer))?.displayName;

  /** Whether the list has the server, signed in or not. */
  isServerPresent = async (serverUrl: string): Promise<boolean> =>
    Boolean(await this.readServerRow((app) => findServer(app, serverUrl)));

  getServerUrlFromIdentifier = async (identifier: string): Promise<string | undefined> =>
    (await this.readServerRow((app) => findServerByIdentifier(app, identifier)))?.url;

  /** Fills a server's row from the server's own database, for when the app's database was lost. */
  protected async restoreServer(serverUrl: string, database: Database): Promise<void> {
    const configs = database.get<ConfigModel>(VL_TABLES.SERVER.CONFIG);
    const [identifier, name] = await Promise.all(['DiagnosticId', 'SiteName'].map((id) => configs.findOptional(id)));
    if (!identifier?.value) return;
    await this.#changeServer(serverUrl, (server) => {
      server.identifier = identifier.value;
      server.displayName = name?.value || server.displayName;
      server.lastActiveAt ||= 1; // 0 means signed out
    });
  }

  /** After a logout the server stays in the list, without an identifier. */
  protected markSignedOut(serverUrl: string): Promise<void> {
    return this.#changeServer(serverUrl, (server) => {
      server.lastActiveAt = 0;
      server.identifier = '';
    });
  }

  protected async removeServer(serverUrl: string): Promise<void> {
    const app = this.appDatabase?.database;
    await app?.write(async () => (await findServer(app, serverUrl))?.destroyPermanently(), 'destroyServerDatabase');
  }

  async #changeServer(serverUrl: string, change: (server: ServersModel) => void): Promise<void> {
    const app = (await this.whenOpen())?.database;
    await app?.write(async () => (await findServer(app, serverUrl))?.update(change), 'change a server');
  }
}
