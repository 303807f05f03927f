import { buildNumber, version } from '@platform/device/app_version';
import type { Observable } from 'rxjs';
import { MIGRATION_EVENTS, VL_TABLES } from '@/constants/database';
import type { Engine, Notice } from '@/database/engine/protocol';
import { appMigrations } from '@/database/migration/app';
import { GlobalModel } from '@/database/models/global';
import { InfoModel } from '@/database/models/info';
import { ServersModel } from '@/database/models/server';
import type { ModelClass } from '@/database/objects/collection';
import type { Database } from '@/database/objects/database';
import { deleteDatabase, type OpenOptions, openAsItIs, openDatabase } from '@/database/objects/open';
import { AppDataOperator } from '@/database/operator/app_operator';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { schema as appSchema } from '@/database/schema/app';
import { forgetUnsavedTexts } from '@/database/unsaved_text';
import { DeviceEvents } from '@/utils/device_events';
import { logDebug, logError } from '@/utils/log';
import { urlSafeBase64Encode } from '@/utils/server/security';
import { removeProtocol } from '@/utils/url/url';
import type { Rescued } from './rescue';
import { type AppDatabase, ServerList } from './server_list';
import { findServer } from './server_rows';
import { APP, type DatabaseTrouble, DatabaseTroubles } from './trouble';

export interface ServerDatabase {
  database: Database;
  operator: ServerDataOperator;
}

interface ServerConfig {
  dbName: string;
  displayName?: string;
  /** The server's `DiagnosticId`. Only a login sets it. */
  identifier?: string;
  serverUrl: string;
}

const APP_DATABASE = 'app';

type DatabaseOptions = Pick<OpenOptions, 'schema' | 'migrations' | 'models'>;

/** Opens, closes and deletes the app's database and one for each signed-in server. `ServerList` is a part of it. */
class DatabaseManager extends ServerList {
  /** The open databases by server URL. */
  serverDatabases: Record<string, ServerDatabase> = {};
  readonly appModels: ModelClass[] = [InfoModel, GlobalModel, ServersModel];
  readonly databaseDirectory = '/databases/';

  #startedEngine?: Engine;
  #opening: Promise<unknown> = Promise.resolve();
  #troubles = new DatabaseTroubles();
  #lastTurn: Promise<unknown> = Promise.resolve();

  /**
   * Call this before anything else. The engine tells through `onNotice` whether this window may use the database files.
   */
  setUp(startEngine: (onNotice: (notice: Notice) => void) => Engine): void {
    this.#startedEngine = startEngine(this.#troubles.notice);
  }

  async init(serverUrls: string[]): Promise<void> {
    const opening = this.createAppDatabase();
    await Promise.all([opening, ...serverUrls.map((serverUrl) => this.initServerDatabase(serverUrl))]);
  }

  /** Records the app's version, so that a later update can find out which one ran before it. */
  async recordVersion(): Promise<void> {
    const info = [{ build_number: buildNumber, created_at: Date.now(), version_number: version }];
    const app = await this.whenOpen();
    await app?.operator
      .handleInfo({ info, prepareRecordsOnly: false })
      .catch((error) => logError('Unable to record the version of the app', error));
  }

  createAppDatabase(): Promise<AppDatabase | undefined> {
    const opening = this.#openApp();
    this.#opening = opening;
    return opening;
  }

  /**
   * Gives the app's database as soon as it is open, and undefined when it can't be opened. The screens for people who
   * aren't signed in come before any database is open, so whatever these screens use must call this.
   */
  async whenOpen(): Promise<AppDatabase | undefined> {
    await this.#opening;
    return this.appDatabase;
  }

  async #openApp(): Promise<AppDatabase | undefined> {
    try {
      const database = await this.#open(APP_DATABASE, APP, this.#appOptions);
      this.appDatabase = { database, operator: new AppDataOperator(database) };
      return this.appDatabase;
    } catch (error) {
      logError('Unable to create the App Database!!', error);
      this.#troubles.report(APP, error);
      return undefined;
    }
  }

  /** Resolves to undefined when the database can't be opened, or when a login can't be added to the list of servers. */
  async createServerDatabase({ config }: { config: ServerConfig }): Promise<ServerDatabase | undefined> {
    return config.serverUrl ? this.#inTurn(() => this.#openServer(config)) : undefined;
  }

  async initServerDatabase(serverUrl: string): Promise<void> {
    const server = await this.createServerDatabase({ config: { dbName: serverUrl, serverUrl } });
    const row = await this.readServerRow((app) => findServer(app, serverUrl));
    if (!server || !row || row.identifier) return;
    await this.restoreServer(serverUrl, server.database).catch((error) =>
      logError('Unable to restore a server', error),
    );
  }

  /** Why the database of a server can't be used; without a URL, why the app's own can't. */
  getTrouble = (serverUrl = APP): DatabaseTrouble | undefined => this.#troubles.of(serverUrl);

  observeTrouble = (serverUrl = APP): Observable<DatabaseTrouble | undefined> => this.#troubles.observe(serverUrl);

  /**
   * Call this when the user `to` has signed in at an open server whose database belongs to the user `from`, or to
   * nobody yet (''). What `from` hasn't sent is put aside until their next login, and what was put aside for `to` comes
   * back.
   */
  async changeUser(config: ServerConfig, { from, to }: { from: string; to: string }) {
    const { serverUrl } = config;
    const name = urlSafeBase64Encode(serverUrl);
    const files = await this.#engine.call('list');
    if (!from && !files.includes(fileOf(waitingName(name, to)))) return this.serverDatabases[serverUrl];
    await this.#remove(serverUrl, async () => {}, { keepUnsent: from !== '' });
    forgetUnsavedTexts(serverUrl);
    await this.deleteServerDatabaseFilesByName(waitingName(name, from));
    await this.renameDatabase(name, waitingName(name, from));
    await this.renameDatabase(waitingName(name, to), name);
    return this.createServerDatabase({ config });
  }

  getAppDatabaseAndOperator(): AppDatabase {
    if (!this.appDatabase) throw new Error('App database not found');
    return this.appDatabase;
  }

  getServerDatabaseAndOperator(serverUrl: string): ServerDatabase {
    const server = this.serverDatabases[serverUrl];
    if (!server) throw new Error(`${serverUrl} database not found`);
    return server;
  }

  /** Gives undefined when no server is active, or when its database isn't open. */
  async getActiveServerDatabase(): Promise<Database | undefined> {
    const serverUrl = await this.getActiveServerUrl();
    return serverUrl ? this.serverDatabases[serverUrl]?.database : undefined;
  }

  /** The URL of the open database that equals `url` apart from http or https. */
  searchUrl(url: string): string | undefined {
    const address = removeProtocol(url);
    return Object.keys(this.serverDatabases).find((serverUrl) => removeProtocol(serverUrl) === address);
  }

  /** Whether the URL names something within one of the open databases' servers. */
  isWithinServer(url: string): boolean {
    const address = removeProtocol(url);
    return Object.keys(this.serverDatabases).some((serverUrl) => address.startsWith(`${removeProtocol(serverUrl)}/`));
  }

  /** Deletes the data at a logout. The server stays in the app's list. */
  deleteServerDatabase(serverUrl: string, { keepUnsent = false }: { keepUnsent?: boolean } = {}): Promise<void> {
    return this.#remove(serverUrl, () => this.markSignedOut(serverUrl), { keepUnsent });
  }

  /** Deletes all data of a server that the user removes, and its row in the app's list. */
  async destroyServerDatabase(serverUrl: string): Promise<void> {
    await this.#remove(serverUrl, () => this.removeServer(serverUrl));
    for (const name of await this.#waitingNames(serverUrl)) await this.deleteServerDatabaseFilesByName(name);
  }

  /**
   * Gives what `read` finds in the databases that hold what other users of the server haven't sent. They aren't signed
   * in now.
   */
  readWaiting<T>(serverUrl: string, read: (database: Database) => Promise<T[]>): Promise<T[]> {
    return this.#inTurn(async () => {
      const found: T[] = [];
      for (const name of await this.#waitingNames(serverUrl)) {
        const { serverOptions } = await import('./server_database');
        const database = await this.#open(name, serverUrl, serverOptions);
        found.push(...(await read(database).finally(() => database.close())));
      }
      return found;
    });
  }

  deleteServerDatabaseFiles = (serverUrl: string): Promise<void> =>
    this.deleteServerDatabaseFilesByName(urlSafeBase64Encode(serverUrl));

  deleteServerDatabaseFilesByName = (databaseName: string): Promise<void> =>
    deleteDatabase(this.#engine, fileOf(databaseName));

  /**
   * Replaces the app's own database, which is damaged or of a later version, and keeps what can be read of it. Servers
   * whose rows can't be read are restored at the next start, from their own databases.
   */
  renewAppDatabase(): Promise<void> {
    const { APP: tables } = VL_TABLES;
    return this.#renew(APP_DATABASE, this.#appOptions, async (former) => {
      const { rescueRows } = await import('./rescue');
      const read = async (table: string) => [table, await rescueRows(former, table)] as const;
      return new Map([await read(tables.GLOBAL), await read(tables.SERVERS)]);
    });
  }

  /**
   * Replaces a server's database that is damaged or of a later version. What its user hasn't sent stays as far as it
   * can be read.
   */
  async renewServerDatabase(serverUrl: string): Promise<void> {
    const { rescueUnsent, serverOptions } = await import('./server_database');
    await this.#inTurn(() => this.#renew(urlSafeBase64Encode(serverUrl), serverOptions, rescueUnsent));
  }

  /** Does nothing when there is no database of the old name, or already one of the new name. */
  async renameDatabase(databaseName: string, newName: string): Promise<void> {
    const files = await this.#engine.call('list');
    if (!files.includes(fileOf(databaseName)) || files.includes(fileOf(newName))) return;
    await this.#engine.call('rename', fileOf(databaseName), fileOf(newName));
  }

  /** Deletes every database. Resolves to false when there was none or when one couldn't be deleted. */
  async factoryReset(): Promise<boolean> {
    try {
      await this.#closeAll();
      const files = await this.#engine.call('list');
      for (const file of files) await deleteDatabase(this.#engine, file);
      return files.length > 0;
    } catch {
      return false;
    }
  }

  getDatabaseFilePath = (databaseName: string): string => this.databaseDirectory + fileOf(databaseName);

  buildMigrationCallbacks = (dbName: string) => ({
    onStart: () => {
      logDebug('DB Migration start', dbName);
      DeviceEvents.emit(MIGRATION_EVENTS.MIGRATION_STARTED, { dbName });
    },
    onSuccess: () => {
      logDebug('DB Migration success', dbName);
      DeviceEvents.emit(MIGRATION_EVENTS.MIGRATION_SUCCESS, { dbName });
    },
    onError: (error: unknown) => {
      logDebug('DB Migration error', dbName, error);
      DeviceEvents.emit(MIGRATION_EVENTS.MIGRATION_ERROR, { dbName, error });
    },
  });

  /** Closes all databases and forgets the engine. The files stay. */
  async reset(): Promise<void> {
    await this.#closeAll();
    this.#startedEngine = undefined;
    this.#troubles.reset();
  }

  get #appOptions(): DatabaseOptions {
    return { schema: appSchema, migrations: appMigrations, models: this.appModels };
  }

  get #engine(): Engine {
    if (!this.#startedEngine) throw new Error('The database manager has not been set up');
    return this.#startedEngine;
  }

  async #open(databaseName: string, serverUrl: string, options: DatabaseOptions): Promise<Database> {
    const database = await openDatabase({
      ...options,
      engine: this.#troubles.watch(this.#engine, serverUrl),
      file: fileOf(databaseName),
      migrationEvents: this.buildMigrationCallbacks(databaseName),
    });
    this.#troubles.clear(serverUrl);
    return database;
  }

  async #renew(databaseName: string, given: DatabaseOptions, rescue: (former: Database) => Promise<Rescued>) {
    const options = { ...given, engine: this.#engine, file: fileOf(databaseName) };
    const rescued = await openAsItIs(options)
      .then(rescue)
      .catch((error) => logError('Nothing can be read any more', error));
    await deleteDatabase(this.#engine, options.file);
    if (!rescued?.size) return;
    const { storeRescued } = await import('./rescue');
    const database = await openDatabase(options);
    await storeRescued(database, rescued).finally(() => database.close());
  }

  async #openServer({ dbName, displayName, identifier, serverUrl }: ServerConfig): Promise<ServerDatabase | undefined> {
    try {
      const { createOperator, serverOptions } = await import('./server_database');
      const databaseName = urlSafeBase64Encode(serverUrl);
      await this.serverDatabases[serverUrl]?.database.close();
      const [database] = await Promise.all([this.#open(databaseName, serverUrl, serverOptions), this.whenOpen()]);
      const recorded = await this.addServerToAppDatabase({
        databaseFilePath: this.getDatabaseFilePath(databaseName),
        displayName: displayName || dbName,
        serverUrl,
        identifier,
      });
      if (identifier && !recorded) {
        await database.close();
        throw new Error(`${serverUrl} could not be added to the list of servers`);
      }
      const server = { database, operator: createOperator(database) };
      this.serverDatabases[serverUrl] = server;
      return server;
    } catch (error) {
      logError('Error initializing database', error);
      delete this.serverDatabases[serverUrl];
      this.#troubles.report(serverUrl, error);
      return undefined;
    }
  }

  /** Deletes the server's data from the device, even when `changeRow` fails. */
  #remove(serverUrl: string, changeRow: () => Promise<void>, { keepUnsent = false } = {}): Promise<void> {
    return this.#inTurn(async () => {
      try {
        await changeRow();
      } finally {
        const open = this.serverDatabases[serverUrl];
        delete this.serverDatabases[serverUrl];
        if (!keepUnsent || !(await this.#keepUnsent(serverUrl, open))) {
          forgetUnsavedTexts(serverUrl);
          await (open ? open.database.delete() : this.deleteServerDatabaseFiles(serverUrl));
        }
        this.#troubles.clear(serverUrl);
      }
    });
  }

  async #waitingNames(serverUrl: string): Promise<string[]> {
    const start = waitingName(urlSafeBase64Encode(serverUrl), '');
    const files = await this.#engine.call('list');
    return files.filter((file) => file.startsWith(start)).map((file) => file.slice(0, -fileOf('').length));
  }

  /**
   * Deletes everything from a server's database but what its user hasn't sent. Gives false when that fails, or when the
   * database doesn't name its user. Closes the `open` connection first, so that screens that still show its records
   * keep them.
   */
  async #keepUnsent(serverUrl: string, open: ServerDatabase | undefined): Promise<boolean> {
    try {
      const { keepUnsent, serverOptions } = await import('./server_database');
      await open?.database.close();
      const database = await this.#open(urlSafeBase64Encode(serverUrl), serverUrl, serverOptions);
      return await keepUnsent(database).finally(() => database.close());
    } catch (error) {
      logError('Unable to keep what was not sent', error);
      return false;
    }
  }

  /**
   * Runs logins and logouts one after the other: a logout that is still deleting files would delete the new login's
   * too.
   */
  #inTurn<T>(work: () => Promise<T>): Promise<T> {
    const turn = this.#lastTurn.then(work);
    this.#lastTurn = turn.catch(() => undefined);
    return turn;
  }

  async #closeAll(): Promise<void> {
    const open = [this.appDatabase, ...Object.values(this.serverDatabases)];
    this.appDatabase = undefined;
    this.serverDatabases = {};
    await Promise.allSettled(open.map((entry) => entry?.database.close()));
  }
}

const fileOf = (databaseName: string) => `${databaseName}.db`;

/** The name of the database that holds what a user hasn't sent, while somebody else is signed in at the server. */
const waitingName = (databaseName: string, userId: string) => `${databaseName}~${userId}`;

export const DatabaseManagerSingleton = new DatabaseManager();
