import { isRecent } from '@platform/device/clock';
import { BehaviorSubject, combineLatest, distinctUntilChanged, map, type Observable, of } from 'rxjs';
import { attempt } from '@/actions/attempt';
import type { GroupLabel } from '@/client/rest/metrics';
import { toMilliseconds } from '@/constants/duration';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getChannelById } from '@/database/queries/channel';
import { getConfigValue, observeConfigBooleanValue } from '@/database/queries/config';
import { getCurrentChannelId, getCurrentTeamId, getCurrentUserId } from '@/database/queries/system';
import type { AppBinding, AppForm } from '@/types/app';
import { readBindings } from '@/utils/integration/app_guards';
import { validateBindings } from '@/utils/integration/apps';
import { logDebug } from '@/utils/log';
import { isErrorWithStatusCode } from '@/utils/server/client_error';

const FEATURE_FLAG = 'FeatureFlagAppsEnabled';
/** The status codes by which a server says that it has no apps plugin. */
const NO_PLUGIN = [404, 501];
/** How many milliseconds pass until an opened channel asks a server without the plugin for its apps again. */
const NO_PLUGIN_MS = toMilliseconds({ minutes: 1 });
/** Every empty list must be this one, since observers compare lists by identity. */
const NONE: readonly AppBinding[] = [];

/** What the apps offer in the channel on screen, or in the thread on screen. */
class Offer {
  /** The top-level bindings from `validateBindings`. Don't validate them again: that makes their locations longer. */
  readonly bindings = new BehaviorSubject(NONE);
  readonly commandForms = new Map<string, AppForm>();
  /** The channel whose bindings were asked for last. Until they arrive, `bindings` are those of another channel. */
  channelId = '';
  #turn = 0;

  /** Call this before a request. The returned function then says whether no other request has begun since. */
  want(channelId: string) {
    this.channelId = channelId;
    const turn = ++this.#turn;
    return () => turn === this.#turn;
  }

  replace(bindings: readonly AppBinding[]) {
    this.commandForms.clear();
    this.bindings.next(bindings.length ? bindings : NONE);
  }

  clear() {
    this.want('');
    this.replace(NONE);
  }
}

class ServerApps {
  /** False while the server has no apps plugin, as far as is known. */
  readonly enabled = new BehaviorSubject(true);
  missingSince = 0;
  readonly main = new Offer();
  readonly thread = new Offer();
}

/** Keeps in memory what the apps of each server add to its channels. */
class AppsManager {
  readonly #servers = new Map<string, ServerApps>();

  async isAppsEnabled(serverUrl: string): Promise<boolean> {
    return this.#of(serverUrl).enabled.value && (await isFeatureOn(serverUrl).catch(() => false));
  }

  /**
   * Fetches the bindings of a channel that was opened. After `NO_PLUGIN_MS` it also asks a server without an apps
   * plugin again: the plugin may only have been missing during an update.
   */
  async fetchBindingsOnVisit(serverUrl: string, channelId: string, groupLabel?: GroupLabel): Promise<void> {
    const { enabled, missingSince } = this.#of(serverUrl);
    if (!enabled.value && isRecent(missingSince, NO_PLUGIN_MS)) return;
    if (await isFeatureOn(serverUrl).catch(() => false)) await this.fetchBindings(serverUrl, channelId, { groupLabel });
  }

  observeIsAppsEnabled(serverUrl: string): Observable<boolean> {
    const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
    if (!database) return of(false);
    return combineLatest([this.#of(serverUrl).enabled, observeConfigBooleanValue(database, FEATURE_FLAG)]).pipe(
      map(([isEnabled, isOn]) => isEnabled && isOn),
      distinctUntilChanged(),
    );
  }

  /** False while the server has no apps plugin, as far as is known. */
  getEnabledSubject = (serverUrl: string) => this.#of(serverUrl).enabled;

  /** The top-level bindings of the channel on screen. */
  getBindingsSubject = (serverUrl: string) => this.#of(serverUrl).main.bindings;

  /** The top-level bindings of the thread on screen. */
  getThreadsBindingsSubject = (serverUrl: string) => this.#of(serverUrl).thread.bindings;

  /** The entries at a top-level location, such as the menu of a post. Without `location`, those at all of them. */
  observeBindings(
    serverUrl: string,
    location?: string,
    { forThread = false }: { forThread?: boolean } = {},
  ): Observable<readonly AppBinding[]> {
    return combineLatest([this.#offer(serverUrl, { forThread }).bindings, this.observeIsAppsEnabled(serverUrl)]).pipe(
      map(([bindings, isEnabled]) => (isEnabled ? entriesAt(bindings, location) : NONE)),
      distinctUntilChanged(),
    );
  }

  /** Like `observeBindings`, but only the present entries, and these also while apps are disabled. */
  getBindings(
    serverUrl: string,
    { location, forThread = false }: { location?: string; forThread?: boolean } = {},
  ): readonly AppBinding[] {
    return entriesAt(this.#offer(serverUrl, { forThread }).bindings.value, location);
  }

  getCommandForm(
    serverUrl: string,
    key: string,
    { forThread = false }: { forThread?: boolean } = {},
  ): AppForm | undefined {
    return this.#offer(serverUrl, { forThread }).commandForms.get(key);
  }

  /** Keeps a form until the next bindings arrive. */
  setCommandForm(
    serverUrl: string,
    key: string,
    { form, forThread = false }: { form: AppForm; forThread?: boolean },
  ): void {
    this.#offer(serverUrl, { forThread }).commandForms.set(key, form);
  }

  /** Fetches the bindings for a channel or a thread in it. Never fails: an outdated or lost answer changes nothing. */
  async fetchBindings(
    serverUrl: string,
    channelId: string,
    { forThread = false, groupLabel }: { forThread?: boolean; groupLabel?: GroupLabel } = {},
  ): Promise<void> {
    const { enabled, main, thread } = this.#of(serverUrl);
    const offer = forThread ? thread : main;
    const isNewest = offer.want(channelId);
    const { answer, error } = await requestBindings(serverUrl, channelId, groupLabel);
    if (!isNewest() || (error && !saysNoPlugin(error))) return;
    if (error) return this.handleError(serverUrl);

    // If a thread was opened during this request, `copyMainBindingsToThread` has given it the old bindings.
    const hasThreadCopied =
      !forThread && thread.channelId === channelId && thread.bindings.value === main.bindings.value;
    const bindings = validateBindings(readBindings(answer));
    if (!enabled.value) enabled.next(true);
    offer.replace(bindings);
    if (hasThreadCopied) thread.replace(bindings);
  }

  /** Fetches again the bindings for the channel and the thread on screen. Never fails. */
  async refreshAppBindings(serverUrl: string, groupLabel?: GroupLabel): Promise<void> {
    try {
      const { enabled, thread } = this.#of(serverUrl);
      if (!(await isFeatureOn(serverUrl))) return this.clearServer(serverUrl);
      await this.fetchBindings(serverUrl, await getCurrentChannelId(databaseOf(serverUrl)), { groupLabel });
      if (enabled.value && thread.channelId)
        await this.fetchBindings(serverUrl, thread.channelId, { forThread: true, groupLabel });
    } catch (error) {
      logDebug('Error refreshing apps', error);
    }
  }

  /** For a thread in the channel on screen: it has the same bindings as the channel, so the server needn't be asked. */
  copyMainBindingsToThread(serverUrl: string, channelId: string): void {
    const { main, thread } = this.#of(serverUrl);
    thread.want(channelId);
    thread.bindings.next(main.bindings.value);
  }

  clearBindings(serverUrl: string, { forThread = false }: { forThread?: boolean } = {}): void {
    this.#offer(serverUrl, { forThread }).clear();
  }

  clearServer(serverUrl: string): void {
    this.clearBindings(serverUrl);
    this.clearBindings(serverUrl, { forThread: true });
  }

  /** Notes that the server has no apps plugin, until a reconnection, a visit to a channel or a command finds it again. */
  handleError(serverUrl: string): void {
    const apps = this.#of(serverUrl);
    const { enabled, main, thread } = apps;
    apps.missingSince = Date.now();
    if (enabled.value) enabled.next(false);
    main.replace(NONE);
    thread.replace(NONE);
  }

  /** Forgets the server. Answers that it still sends are ignored. */
  removeServer(serverUrl: string): void {
    this.clearServer(serverUrl);
    this.#servers.delete(serverUrl);
  }

  reset(): void {
    for (const serverUrl of this.#servers.keys()) this.removeServer(serverUrl);
  }

  #of(serverUrl: string) {
    const apps = this.#servers.get(serverUrl) ?? new ServerApps();
    this.#servers.set(serverUrl, apps);
    return apps;
  }

  #offer(serverUrl: string, { forThread }: { forThread: boolean }) {
    return this.#of(serverUrl)[forThread ? 'thread' : 'main'];
  }
}

export const AppsManagerSingleton = new AppsManager();

const requestBindings = (serverUrl: string, channelId: string, groupLabel?: GroupLabel) =>
  attempt('error on fetchBindings', serverUrl, async ({ client, database }) => {
    const teamId = (await getChannelById(database, channelId))?.teamId || (await getCurrentTeamId(database));
    return {
      answer: await client.getAppsBindings({ userId: await getCurrentUserId(database), channelId, teamId, groupLabel }),
    };
  });

const saysNoPlugin = (error: Error) => isErrorWithStatusCode(error) && NO_PLUGIN.includes(error.status_code);

const databaseOf = (serverUrl: string) => DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl).database;

const isFeatureOn = async (serverUrl: string) => (await getConfigValue(databaseOf(serverUrl), FEATURE_FLAG)) === 'true';

function entriesAt(topLevel: readonly AppBinding[], location?: string) {
  const entries = topLevel.filter((top) => !location || top.location === location).flatMap((top) => top.bindings ?? []);
  return entries.length ? entries : NONE;
}
