import { isRecent } from '@platform/device/clock';
import { BehaviorSubject, debounceTime, distinctUntilChanged, filter, firstValueFrom, race, timer } from 'rxjs';
import type { Occasion } from '@/client/rest/metrics';
import { MAX_RETRY_DELAY, RETRY_DELAY, ServerWebSocket } from '@/client/websocket/server_websocket';
import { General } from '@/constants';
import { toMilliseconds } from '@/constants/duration';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { notEq, where } from '@/database/objects/conditions';
import { getCurrentUserId } from '@/database/queries/system';
import { queryAllUsers } from '@/database/queries/user';
import type { WebsocketEventMessage } from '@/types/websocket';
import { logError } from '@/utils/log';

export type WebsocketConnectionState = 'connected' | 'connecting' | 'not_connected';

/**
 * "cut" lasts only for a moment: the other side has closed the connection, and the server is asked whether the session
 * is over.
 */
export type LinkState = WebsocketConnectionState | 'cut';

/** The actions that a connection calls. They are handed over, since managers can't import actions. */
export interface ConnectionWork {
  handleWebSocketEvent(serverUrl: string, message: WebsocketEventMessage): unknown;
  /** This and `handleReconnect` bring the store up to date. They resolve to an error if they couldn't. */
  handleFirstConnect(serverUrl: string, occasion: Occasion): Promise<unknown>;
  handleReconnect(serverUrl: string, occasion: Occasion): Promise<unknown>;
  fetchStatusByIds(serverUrl: string, userIds: string[]): Promise<{ error?: Error }>;
  removeEndedStatuses(serverUrl: string): Promise<unknown>;
  refreshWebsocketAddress(serverUrl: string): Promise<unknown>;
  /** Asks the server whether it has ended the session. If so, the app logs the user out. */
  isSessionOver(serverUrl: string): Promise<boolean>;
  setCurrentUserStatus(serverUrl: string, status: string): Promise<unknown>;
  /** The server of the call that this device is in. */
  getCallServer(): string | undefined;
}

/**
 * How long the first load waits for the connection, in milliseconds. If the connection comes later, the load runs
 * again, since events in between were missed.
 */
const PATIENCE = 1000;

/** How long `whenCurrent` waits, in milliseconds. Without a connection, the store may stay behind for long. */
const CURRENT_WITHIN = toMilliseconds({ seconds: 30 });
/** So many milliseconds after its first event, a new connection has repeated all events that were missed. */
const REPEATED_AFTER = 500;

/**
 * So many milliseconds after a request has timed out, its screen shows the failure and listens for the line to come
 * back.
 */
const FAILURE_SHOWN_WITHIN = toMilliseconds({ seconds: 1 });
/** For so many milliseconds after a new connection, the browser may still send requests over old ones that are dead. */
const OLD_LINE_WITHIN = toMilliseconds({ seconds: 5 });

/** So many milliseconds after a connection was cut it counts as lost, even if the server hasn't answered. */
const LOSS_TOLD_WITHIN = toMilliseconds({ seconds: 1 });

/** The pause before a resync, in milliseconds. It doubles for each one that follows within `RESYNC_CALM`. */
const RESYNC_PAUSE = 1000;
/** After so many milliseconds without a resync, the pause is `RESYNC_PAUSE` again. */
const RESYNC_CALM = toMilliseconds({ minutes: 1 });

/** The websocket of one server, and the loads that keep the stored data up to date. */
export class ServerLink {
  readonly client: ServerWebSocket;
  readonly #state: BehaviorSubject<LinkState>;
  readonly #serverUrl: string;
  readonly #work: ConnectionWork;
  #isSynced = false;
  /** Whether events may have been missed since the last sync began. */
  #isStale = false;
  /** Whether the store is up to date: no event was missed, or a load has made up for it. */
  readonly #isCurrent = new BehaviorSubject(false);
  #firstSync?: Promise<void>;
  #syncing?: Promise<void>;
  #failedSyncs = 0;
  #resyncTimer?: ReturnType<typeof setTimeout>;
  #resyncPause = 0;
  #resyncedAt = 0;
  #doubtTimer?: ReturnType<typeof setTimeout>;
  /** When the earliest of the requests began that have timed out and that `#doubtTimer` still has to deal with. */
  #doubtedSince = Number.POSITIVE_INFINITY;
  #poll?: ReturnType<typeof setInterval>;
  /** Whether a connection is open whose first event will tell if the server could resume it. */
  #isResuming = false;
  #endPatience = () => {};
  #hasEnded = false;

  constructor(
    serverUrl: string,
    token: string,
    { state, work }: { state: BehaviorSubject<LinkState>; work: ConnectionWork },
  ) {
    this.#serverUrl = serverUrl;
    this.#state = state;
    this.#work = work;
    if (state.value === 'cut') state.next('not_connected'); // left by the session before this one
    this.client = new ServerWebSocket(serverUrl, token, {
      event: (message) => {
        this.#isResuming = false;
        // The first event of a connection tells whether any were missed. If so, a load is running by now.
        if (!this.#syncing) this.#isCurrent.next(this.#isSynced && !this.#isStale);
        return work.handleWebSocketEvent(serverUrl, message);
      },
      firstConnect: () => this.#onFirstConnect(),
      reconnect: () => this.#onReconnect(),
      reliableReconnect: () => this.#onReliableReconnect(),
      close: (count, options) => this.#onClose(count, options),
    });
  }

  /** Connects. A call that comes before the end of the first load waits for that load, whether it succeeds or fails. */
  async open(occasion: Occasion): Promise<void> {
    if (this.client.isConnected()) return;
    void this.client.initialize(!this.#isSynced);
    if (this.#isSynced) return;
    this.#firstSync ??= this.#syncFirst(occasion);
    await this.#firstSync;
  }

  /** Resolves when the store is up to date, or after `CURRENT_WITHIN`. */
  async whenCurrent(): Promise<void> {
    if (this.#isCurrent.value) return;
    const becomesCurrent = this.#isCurrent.pipe(distinctUntilChanged(), debounceTime(REPEATED_AFTER), filter(Boolean));
    await firstValueFrom(race(becomesCurrent, timer(CURRENT_WITHIN)));
  }

  /**
   * Call it when a request that began at `since` has got no answer. Checks whether the connection is dead. If the
   * websocket has connected again since the request began, emits "connected" once more after a moment: the screen of
   * the failed request began to listen only after that connection. Requests that time out together cause this only
   * once.
   */
  doubt(since: number): void {
    this.client.probe();
    this.#doubtedSince = Math.min(this.#doubtedSince, since);
    clearTimeout(this.#doubtTimer);
    this.#doubtTimer = setTimeout(() => {
      if (this.client.hasOpenedSince(this.#doubtedSince - OLD_LINE_WITHIN)) this.#state.next('connected');
      this.#doubtedSince = Number.POSITIVE_INFINITY;
    }, FAILURE_SHOWN_WITHIN);
  }

  /** Loads everything anew after a pause. Without a connection it does so once there is one. */
  resync(): void {
    if (this.#resyncTimer) return;
    const isCalm = !isRecent(this.#resyncedAt, RESYNC_CALM);
    this.#resyncPause = isCalm ? RESYNC_PAUSE : Math.min(this.#resyncPause * 2, MAX_RETRY_DELAY);
    this.#resyncAfter(this.#resyncPause);
  }

  #resyncAfter(pause: number): void {
    this.#cancelResync();
    this.#resyncTimer = setTimeout(() => {
      this.#resyncTimer = undefined;
      this.#resyncedAt = Date.now();
      this.#isStale = true;
      if (this.client.isConnected()) void this.#sync('WebSocket Reconnect');
    }, pause);
  }

  close(): void {
    this.#isCurrent.next(false);
    this.client.close();
    // Otherwise the bar about a lost connection would show until the screens of the ended session have gone.
    const isSessionCut = this.#hasEnded && this.#state.value === 'cut';
    if (!isSessionCut) this.#state.next('not_connected');
  }

  /** Closes the connection for good, because the session has ended. */
  end(): void {
    this.#hasEnded = true;
    this.#cancelResync();
    this.close();
  }

  #cancelResync(): void {
    clearTimeout(this.#resyncTimer);
    this.#resyncTimer = undefined;
  }

  async #syncFirst(occasion: Occasion): Promise<void> {
    await new Promise<void>((resolve) => {
      this.#endPatience = resolve;
      setTimeout(resolve, PATIENCE);
    });
    await this.#sync(occasion);
  }

  #onFirstConnect(): void {
    this.startPeriodicStatusUpdates();
    this.#state.next('connected');
    this.#endPatience();
    if (!this.#isSynced && !this.#syncing) return;
    this.#isStale = true;
    void this.#sync('WebSocket Reconnect');
  }

  #onReconnect(): void {
    if (!this.#isResuming) this.startPeriodicStatusUpdates(); // else `#onReliableReconnect` has just done it
    if (this.#state.value !== 'connected') this.#state.next('connected'); // `#onReliableReconnect` may have told it
    this.#endPatience();
    this.#isStale = true;
    void this.#sync('WebSocket Reconnect');
  }

  /** No event was missed. The user's own status is fetched too, since `#onClose` has set it to offline. */
  #onReliableReconnect(): void {
    this.#isResuming = true;
    this.startPeriodicStatusUpdates(true);
    this.#state.next('connected');
    // If the server can't resume the connection after all, it says so during this pause, and the load of `#onReconnect`
    // is enough.
    if (this.#isStale) this.#resyncAfter(RESYNC_PAUSE);
  }

  #onClose(count: number, { isCut } = { isCut: false }): void {
    this.#isCurrent.next(false);
    if (isCut && this.#state.value === 'connected') void this.#findReason();
    else this.#state.next('not_connected');
    this.#endPatience();
    if (count > 1) {
      void this.#work.refreshWebsocketAddress(this.#serverUrl);
      return;
    }
    this.stopPeriodicStatusUpdates();
    if (!this.#hasEnded) void this.#work.setCurrentUserStatus(this.#serverUrl, General.OFFLINE);
  }

  /** A server also cuts the connection when it ends the session. Nobody is told of a lost line then. */
  async #findReason(): Promise<void> {
    this.#state.next('cut');
    const tooLate = new Promise<false>((resolve) => setTimeout(() => resolve(false), LOSS_TOLD_WITHIN));
    const isOver = await Promise.race([this.#work.isSessionOver(this.#serverUrl), tooLate]);
    if (!isOver && this.#state.value === 'cut') this.#state.next('not_connected');
  }

  /** Only one sync runs at a time: a call meanwhile waits for that one. */
  #sync(occasion: Occasion): Promise<void> {
    this.#isCurrent.next(false);
    this.#syncing ??= this.#syncUntilTrue(occasion).finally(() => {
      this.#syncing = undefined;
      this.#isCurrent.next(!this.#failedSyncs);
    });
    return this.#syncing;
  }

  async #syncUntilTrue(occasion: Occasion): Promise<void> {
    do {
      this.#isStale = false;
      this.#cancelResync(); // this load brings all that it would have brought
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

  /** Fetches the statuses at once, and again each minute. */
  startPeriodicStatusUpdates(withOwnStatus = false): void {
    this.stopPeriodicStatusUpdates();
    this.#poll = setInterval(() => void this.#fetchStatuses(), General.STATUS_INTERVAL);
    void this.#fetchFirstStatuses(withOwnStatus);
  }

  stopPeriodicStatusUpdates(): void {
    clearInterval(this.#poll);
  }

  /** Tries once more after a pause if the server fails, as it may while many come back: the next poll is far off. */
  async #fetchFirstStatuses(withOwnStatus: boolean): Promise<void> {
    if (!(await this.#fetchStatuses(withOwnStatus))) return;
    await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY * (1 + Math.random())));
    if (this.client.isConnected()) await this.#fetchStatuses(withOwnStatus);
  }

  /**
   * Fetches the statuses of all stored users. The user's own is left out unless `withOwnStatus` is set. Resolves to an
   * error if the server gave none.
   */
  async #fetchStatuses(withOwnStatus = false): Promise<unknown> {
    const database = DatabaseManagerSingleton.serverDatabases[this.#serverUrl]?.database;
    if (!database) return undefined;
    try {
      const users = queryAllUsers(database);
      const others = withOwnStatus ? users : users.extend(where('id', notEq(await getCurrentUserId(database))));
      const { error } = await this.#work.fetchStatusByIds(this.#serverUrl, await others.fetchIds());
      await this.#work.removeEndedStatuses(this.#serverUrl);
      return error;
    } catch (error) {
      logError('error on fetching statuses', error);
      return undefined;
    }
  }
}
