import { BackgroundTimer } from '@platform/device/background_timer';
import { addNetworkListener, getNetworkState, type NetworkState } from '@platform/device/network_state';
import { AppState, type AppStateStatus } from 'react-native';
import { BehaviorSubject, distinctUntilChanged, map, type Observable } from 'rxjs';
import type { Occasion } from '@/client/rest/metrics';
import type { ServerWebSocket } from '@/client/websocket/server_websocket';
import { toMilliseconds } from '@/constants/duration';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { isMainActivity } from '@/utils/device';
import { logError } from '@/utils/log';
import type { ServerCredentials } from './server_credentials';
import { type ConnectionWork, type LinkState, ServerLink, type WebsocketConnectionState } from './server_link';

/** How long the app stays connected in the background. */
const BACKGROUND_PATIENCE = toMilliseconds({ seconds: 15 });
/** The pause between connecting to the servers that aren't on screen, so that they don't all load at once. */
const STAGGER = toMilliseconds({ seconds: 5 });

interface Surroundings {
  network: NetworkState;
  inForeground: boolean;
}

/** Keeps a websocket to every server that the person is signed in to, while the app is in front and has a network. */
class WebsocketManager {
  #work?: ConnectionWork;
  #links = new Map<string, ServerLink>();
  #states = new Map<string, BehaviorSubject<LinkState>>();
  #staggered = new Map<string, ReturnType<typeof setTimeout>>();
  #surroundings: Surroundings = { network: { reachable: false, type: 'none' }, inForeground: true };
  #backgroundTimer?: number;
  #subscriptions: { remove(): void }[] = [];

  /** Must be called before everything else: until then nothing connects. */
  setUp(work: ConnectionWork): void {
    this.#work = work;
  }

  /** Prepares a client for each server, without connecting. */
  async init(credentials: ServerCredentials[]): Promise<void> {
    if (!this.#work) throw new Error('The websocket manager has not been set up');
    this.#surroundings = { network: getNetworkState(), inForeground: isForeground(AppState.currentState) };
    for (const { serverUrl, token } of credentials) {
      if (DatabaseManagerSingleton.serverDatabases[serverUrl]) this.createClient(serverUrl, token);
      else logError('WebsocketManager init error', `${serverUrl} database not found`);
    }
    for (const subscription of this.#subscriptions) subscription.remove();
    this.#subscriptions = [
      AppState.addEventListener('change', (state) => this.#onAppStateChange(state)),
      addNetworkListener((network) => this.#onChange({ ...this.#surroundings, network })),
    ];
  }

  /** Prepares the server's client, which replaces an earlier one. */
  createClient(serverUrl: string, token: string): void {
    this.invalidateClient(serverUrl);
    if (!this.#work) return;
    this.#links.set(
      serverUrl,
      new ServerLink(serverUrl, token, { state: this.getConnectedSubject(serverUrl), work: this.#work }),
    );
  }

  getClient = (serverUrl: string): ServerWebSocket | undefined => this.#links.get(serverUrl)?.client;

  /** Closes the server's connection for good, because its session has ended. */
  invalidateClient(serverUrl: string): void {
    this.#cancelTimer(serverUrl);
    this.#links.get(serverUrl)?.end();
    this.#links.delete(serverUrl);
  }

  /** Connects unless connected. The first connection since the start loads what has changed; `occasion` says why. */
  async initializeClient(serverUrl: string, occasion: Occasion = 'WebSocket Reconnect'): Promise<void> {
    this.#cancelTimer(serverUrl);
    await this.#links.get(serverUrl)?.open(occasion);
  }

  /** Connects to the server on screen at once, and to the others one after the other. */
  async openAll(occasion: Occasion): Promise<void> {
    let waiting = 0;
    for (const [serverUrl, { client }] of [...this.#links]) {
      const isActive = serverUrl === (await DatabaseManagerSingleton.getActiveServerUrl());
      if (client.isConnected()) client.probe();
      else if (isActive) void this.initializeClient(serverUrl, occasion);
      else this.#openLater(serverUrl, occasion, ++waiting * STAGGER);
    }
  }

  /** Call it when stored data is wrong. Loads everything anew after a pause, which grows while this keeps happening. */
  resync(serverUrl: string): void {
    this.#links.get(serverUrl)?.resync();
  }

  /** Call it when a request that began at `since` has got no answer. `useReconnection` then hears if the line is back. */
  doubt(serverUrl: string, since: number): void {
    this.#links.get(serverUrl)?.doubt(since);
  }

  /** Resolves when the server's data on the device is up to date, or after a while without that. */
  whenCurrent = async (serverUrl: string): Promise<void> => this.#links.get(serverUrl)?.whenCurrent();

  closeAll(): void {
    for (const link of this.#links.values()) link.close();
  }

  isConnected = (serverUrl: string): boolean | undefined => this.getClient(serverUrl)?.isConnected();

  /** The state that people are shown. A connection that was cut still counts as connected until the reason is known. */
  observeWebsocketState = (serverUrl: string): Observable<WebsocketConnectionState> =>
    this.getConnectedSubject(serverUrl).pipe(
      map((state) => (state === 'cut' ? 'connected' : state)),
      distinctUntilChanged(),
    );

  /** The state of the connection. `ServerLink.doubt` says when "connected" is emitted twice. */
  getConnectedSubject(serverUrl: string): BehaviorSubject<LinkState> {
    const subject = this.#states.get(serverUrl) ?? new BehaviorSubject<LinkState>('not_connected');
    this.#states.set(serverUrl, subject);
    return subject;
  }

  cancelConnectTimers(): void {
    for (const serverUrl of [...this.#staggered.keys()]) this.#cancelTimer(serverUrl);
  }

  reset(): void {
    for (const serverUrl of [...this.#links.keys()]) this.invalidateClient(serverUrl);
    for (const subscription of this.#subscriptions) subscription.remove();
    this.#subscriptions = [];
    this.#stopBackgroundTimer();
    this.#states.clear();
    this.#work = undefined;
  }

  #openLater(serverUrl: string, occasion: Occasion, delay: number): void {
    this.#cancelTimer(serverUrl);
    this.getConnectedSubject(serverUrl).next('connecting');
    this.#staggered.set(
      serverUrl,
      setTimeout(() => void this.initializeClient(serverUrl, occasion), delay),
    );
  }

  #cancelTimer(serverUrl: string): void {
    clearTimeout(this.#staggered.get(serverUrl));
    this.#staggered.delete(serverUrl);
  }

  /** Ignores the states of the page for shared content. */
  #onAppStateChange(state: AppStateStatus): void {
    if (isMainActivity()) this.#onChange({ ...this.#surroundings, inForeground: isForeground(state) });
  }

  #onChange(next: Surroundings): void {
    const before = this.#surroundings;
    const isSameNetwork =
      next.network.reachable === before.network.reachable && next.network.type === before.network.type;
    if (isSameNetwork && next.inForeground === before.inForeground) return;
    this.#surroundings = next;
    this.cancelConnectTimers();

    const { reachable, type } = next.network;
    const hasMoved = reachable && before.network.type !== 'none' && type !== before.network.type;
    if (!reachable || hasMoved) this.closeAll();
    if (!reachable) return;
    if (next.inForeground) {
      this.#stopBackgroundTimer();
      void this.openAll('WebSocket Reconnect');
    } else {
      const callServer = this.#work?.getCallServer();
      if (callServer) void this.initializeClient(callServer);
      if (before.inForeground) this.#closeInBackground();
    }
  }

  /**
   * Closes the connections after some time. The connection to the current call's server stays open until the call has
   * ended, since the host of the call mutes people and ends the call through it.
   */
  #closeInBackground(): void {
    this.#backgroundTimer ??= BackgroundTimer.start(() => {
      this.#backgroundTimer = undefined;
      const callServer = this.#work?.getCallServer();
      for (const [serverUrl, link] of this.#links) if (serverUrl !== callServer) link.close();
      if (callServer) this.#closeInBackground();
    }, BACKGROUND_PATIENCE);
  }

  #stopBackgroundTimer(): void {
    if (this.#backgroundTimer !== undefined) BackgroundTimer.stop(this.#backgroundTimer);
    this.#backgroundTimer = undefined;
  }
}

/** A window beside another one counts as in the foreground: it can be seen, though it has no focus. */
const isForeground = (state: typeof AppState.currentState) => state !== 'background';

export const WebsocketManagerSingleton = new WebsocketManager();
