import type { BehaviorSubject } from 'rxjs';
import type { Occasion } from '@/client/rest/metrics';
import { MAX_RETRY_DELAY, RETRY_DELAY, ServerWebSocket } from '@/client/websocket/server_websocket';
import { General } from '@/constants';
import { toMilliseconds } from '@/constants/duration';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { notEq, where } from '@/database/objects/conditions';
import { getCurrentUserId } from '@/database/queries/system';
import { queryAllUsers } from '@/database/queries/user';
import type { WebSocketMessage } from '@/types/websocket';
import { logError } from '@/utils/log';

export type WebsocketConnectionState = 'connected' | 'connecting' | 'not_connected';

/** What follows from a connection: actions, which come later than the managers. */
export interface ConnectionWork {
  handleWebSocketEvent(serverUrl: string, message: WebSocketMessage): unknown;
  /** These two bring the store up to date, and give the error when they couldn't. */
  handleFirstConnect(serverUrl: string, occasion: Occasion): Promise<unknown>;
  handleReconnect(serverUrl: string, occasion: Occasion): Promise<unknown>;
  fetchStatusByIds(serverUrl: string, userIds: string[]): Promise<unknown>;
  refreshWebsocketAddress(serverUrl: string): Promise<unknown>;
  setCurrentUserStatus(serverUrl: string, status: string): Promise<unknown>;
}

/**
 * How long the first load waits for the connection, in milliseconds. What happens between the two would be missed, so
 * a connection that comes later makes the load run once more.
 */
const PATIENCE = 1000;

/** Before the first resync that somebody asks for, in milliseconds. It doubles with each that follows closely. */
const RESYNC_PAUSE = 1000;
/** After so long without one, the pause is short again. */
const RESYNC_CALM = toMilliseconds({ minutes: 1 });

/** The connection to one server, and what keeps the device's picture of the server true while it stands. */
export class ServerLink {
  readonly client: ServerWebSocket;
  readonly #state: BehaviorSubject<WebsocketConnectionState>;
  readonly #serverUrl: string;
  readonly #work: ConnectionWork;
  #isSynced = false;
  /** Something may have happened unheard since the sync began. */
  #isStale = false;
  #firstSync?: Promise<void>;
  #syncing?: Promise<void>;
  #failedSyncs = 0;
  #resyncTimer?: ReturnType<typeof setTimeout>;
  #resyncPause = 0;
  #resyncedAt = 0;
  #poll?: ReturnType<typeof setInterval>;
  #endPatience = () => {};
  #hasEnded = false;

  constructor(
    serverUrl: string,
    token: string,
    { state, work }: { state: BehaviorSubject<WebsocketConnectionState>; work: ConnectionWork },
  ) {
    this.#serverUrl = serverUrl;
    this.#state = state;
    this.#work = work;
    this.client = new ServerWebSocket(serverUrl, token, {
      event: (message) => work.handleWebSocketEvent(serverUrl, message),
      firstConnect: () => this.#onFirstConnect(),
      reconnect: () => this.#onReconnect(),
      reliableReconnect: () => this.#onReliableReconnect(),
      close: (count) => this.#onClose(count),
    });
  }

  /** The first time, it waits until the server's data is loaded or the load has failed. */
  async open(occasion: Occasion): Promise<void> {
    if (this.client.isConnected()) return;
    void this.client.initialize(!this.#isSynced);
    if (this.#isSynced) return;
    this.#firstSync ??= this.#syncFirst(occasion);
    await this.#firstSync;
  }

  /** Without a connection it waits for the next one. */
  resync(): void {
    if (this.#resyncTimer) return;
    const isCalm = Date.now() - this.#resyncedAt > RESYNC_CALM;
    this.#resyncPause = isCalm ? RESYNC_PAUSE : Math.min(this.#resyncPause * 2, MAX_RETRY_DELAY);
    this.#resyncTimer = setTimeout(() => {
      this.#resyncTimer = undefined;
      this.#resyncedAt = Date.now();
      this.#isStale = true;
      if (this.client.isConnected()) void this.#sync('WebSocket Reconnect');
    }, this.#resyncPause);
  }

  close(): void {
    this.client.close();
    this.#state.next('not_connected');
  }

  /** For a session that is over. */
  end(): void {
    this.#hasEnded = true;
    clearTimeout(this.#resyncTimer);
    this.close();
  }

  async #syncFirst(occasion: Occasion): Promise<void> {
    await new Promise<void>((resolve) => {
      this.#endPatience = resolve;
      setTimeout(resolve, PATIENCE);
    });
    await this.#sync(occasion);
  }

  #onFirstConnect(): void {
    this.#startPoll();
    this.#state.next('connected');
    this.#endPatience();
    if (!this.#isSynced && !this.#syncing) return;
    this.#isStale = true;
    void this.#sync('WebSocket Reconnect');
  }

  #onReconnect(): void {
    this.#startPoll();
    this.#state.next('connected');
    this.#endPatience();
    this.#isStale = true;
    void this.#sync('WebSocket Reconnect');
  }

  /** The close has shown the user as offline, too. */
  #onReliableReconnect(): void {
    this.#startPoll(true);
    this.#state.next('connected');
    if (this.#isStale) void this.#sync('WebSocket Reconnect');
  }

  #onClose(count: number): void {
    this.#state.next('not_connected');
    this.#endPatience();
    if (count > 1) {
      void this.#work.refreshWebsocketAddress(this.#serverUrl);
      return;
    }
    clearInterval(this.#poll);
    if (!this.#hasEnded) void this.#work.setCurrentUserStatus(this.#serverUrl, General.OFFLINE);
  }

  /** One at a time: who comes later waits for the one that runs. */
  #sync(occasion: Occasion): Promise<void> {
    this.#syncing ??= this.#syncUntilTrue(occasion).finally(() => {
      this.#syncing = undefined;
    });
    return this.#syncing;
  }

  async #syncUntilTrue(occasion: Occasion): Promise<void> {
    do {
      this.#isStale = false;
      const sync = this.#isSynced ? this.#work.handleReconnect : this.#work.handleFirstConnect;
      const error = await sync(this.#serverUrl, occasion).catch((reason) => reason ?? new Error('sync failed'));
      this.#isSynced = true;
      if (error) {
        this.#failedSyncs += 1;
        return this.client.restart(Math.min(RETRY_DELAY * this.#failedSyncs, MAX_RETRY_DELAY));
      }
      this.#failedSyncs = 0;
    } while (this.#isStale);
  }

  #startPoll(withOwnStatus = false): void {
    clearInterval(this.#poll);
    this.#poll = setInterval(() => void this.#fetchStatuses(), General.STATUS_INTERVAL);
    void this.#fetchStatuses(withOwnStatus);
  }

  /** Of everybody who is stored. */
  async #fetchStatuses(withOwnStatus = false): Promise<void> {
    const database = DatabaseManagerSingleton.serverDatabases[this.#serverUrl]?.database;
    if (!database) return;
    try {
      const users = queryAllUsers(database);
      const others = withOwnStatus ? users : users.extend(where('id', notEq(await getCurrentUserId(database))));
      await this.#work.fetchStatusByIds(this.#serverUrl, await others.fetchIds());
    } catch (error) {
      logError('error on fetching statuses', error);
    }
  }
}
