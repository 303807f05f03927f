import { attemptLocally } from '@/actions/attempt';
import { ChangedRows } from '@/actions/changed_rows';
import { updateDmGmDisplayName } from '@/actions/local/channel';
import { type HasHeard, whileListening } from '@/actions/order';
import { dataRetentionCleanup } from '@/actions/remote/data_retention';
import { setTeamLoading } from '@/actions/remote/load_channels';
import { syncThreadsOfNewChannel } from '@/actions/remote/load_threads';
import { openAllUnreadChannels } from '@/actions/remote/preference';
import { whenRefreshed } from '@/actions/remote/refresh_channel';
import { settleUnsent } from '@/actions/remote/send_post';
import { autoUpdateTimezone } from '@/actions/remote/user';
import { keepWishes, sendWishes } from '@/actions/wish/wish';
import { isSupportedServerCalls, loadConfigAndCalls } from '@/calls/calls';
import type { Occasion } from '@/client/rest/metrics';
import { toMilliseconds } from '@/constants/duration';
import type { Database } from '@/database/objects/database';
import { setLastFullSync } from '@/database/operator/system_values';
import { queryAllMyChannelsForTeam } from '@/database/queries/channel';
import { getCurrentChannelId, getCurrentTeamId, getLastFullSync, getLastUserSync } from '@/database/queries/system';
import { getTeammateNameDisplay, queryAllUsers } from '@/database/queries/user';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { toServerTime } from '@/state/server_clock';
import { inTurn } from '@/utils/async/in_turn';
import { logInfo } from '@/utils/log';
import { handleEntryAfterLoadNavigation } from './after_load_navigation';
import { deferredAppEntryActions } from './deferred';
import { entry } from './entry';
import { splitForFirstScreen } from './entry_models';
import { askAgain, dropOutdatedRecords, removeUnlisted } from './outdated';
import { setExtraSessionProps } from './session_props';
import { fetchPostDataIfNeeded } from './visible_posts';

/** By how much the time of the last sync may be wrong: before the first answer, the device's clock is all there is. */
const CLOCK_DIFFERENCE = toMilliseconds({ days: 1 });

/** Runs the first sync of a connection. Resolves to its error, if any. */
export function handleFirstConnect(serverUrl: string, occasion?: Occasion): Promise<unknown> {
  void setExtraSessionProps(serverUrl, occasion);
  void autoUpdateTimezone(serverUrl, occasion);
  return doReconnect(serverUrl, occasion);
}

/** Runs the sync after a reconnect, which fetches what has changed meanwhile. Resolves to its error, if any. */
export const handleReconnect = (serverUrl: string, occasion: Occasion = 'WebSocket Reconnect'): Promise<unknown> =>
  doReconnect(serverUrl, occasion);

export const doReconnect = (serverUrl: string, occasion?: Occasion) =>
  inTurn('sync', serverUrl, async () => (await sync(serverUrl, occasion)).error);

const sync = (serverUrl: string, occasion?: Occasion) =>
  attemptLocally('error on doReconnect', serverUrl, async ({ database }) => {
    const isNew = !(await getCurrentTeamId(database));
    if (!isNew) await sendWishes(serverUrl);
    const lastFullSync = await getLastFullSync(database);
    const since = Math.max(0, lastFullSync - CLOCK_DIFFERENCE);
    const usersSince = await getUsersSince(database);
    const loaded = await whileListening(serverUrl, (hasHeard) => load(serverUrl, since, { hasHeard, occasion }));
    if (loaded.error) return { error: loaded.error };
    await keepWishes(serverUrl);
    // After a new login, wishes may be left from a session that the server had ended. They had to wait for the load,
    // since a wish about a thread needs a team.
    if (isNew) await sendWishes(serverUrl);
    // The wishes that are sent after the load mark channels and threads as read, and the server then forgets how much
    // was new there. If the user has opened a channel during the load, a refresh that still asks for that comes first.
    const refreshed = whenRefreshed(serverUrl, await getCurrentChannelId(database));
    await Promise.all([
      refreshed.then(() => sendWishes(serverUrl, { afterLoad: true })),
      fetchPostDataIfNeeded(serverUrl, occasion),
    ]);
    NetworkManagerSingleton.getClient(serverUrl).patience.mayWait = true; // no spinner is left
    const { config, user } = loaded;
    if (isSupportedServerCalls(config.Version)) loadConfigAndCalls(serverUrl, user.id, occasion);
    deferredAppEntryActions(serverUrl, usersSince, { loaded, occasion });
    for (const id of since ? loaded.widenedTeamIds : []) void syncThreadsOfNewChannel(serverUrl, id);
    void openAllUnreadChannels(serverUrl);
    void settleUnsent(serverUrl);
    void dataRetentionCleanup(serverUrl);
    void AppsManagerSingleton.refreshAppBindings(serverUrl, occasion);
    return {};
  });

/** From when on changes to stored people are missing; 0 before a first load, which brings all as they are. */
async function getUsersSince(database: Database): Promise<number> {
  const lastUserSync = await getLastUserSync(database);
  if (lastUserSync) return Math.max(1, lastUserSync - CLOCK_DIFFERENCE);
  const hasOthers = (await queryAllUsers(database).fetchCount()) > 1;
  return hasOthers ? 1 : 0;
}

const load = (serverUrl: string, since: number, { hasHeard, occasion }: { hasHeard: HasHeard; occasion?: Occasion }) =>
  attemptLocally('error on loading a server', serverUrl, async ({ database, operator }) => {
    setTeamLoading(serverUrl, true);
    const changed = new ChangedRows(database);
    try {
      const startedAt = Date.now();
      const [teamId, channelId] = await Promise.all([getCurrentTeamId(database), getCurrentChannelId(database)]);
      const before = { teamId, channelId };
      const hasList = teamId !== '' && (await queryAllMyChannelsForTeam(database, teamId).fetchCount()) > 0;
      // A login shows a spinner until this load has ended. A first one doesn't once `loadFirstTeam` has stored a list.
      const mayWait = hasList && !(occasion === 'Login' && since);
      NetworkManagerSingleton.getClient(serverUrl).patience.startLoad({ mayWait });
      const nameFormat = await getTeammateNameDisplay(database);
      const loaded = await entry(serverUrl, before, { since, groupLabel: occasion });
      if (loaded.error) return loaded;
      await handleEntryAfterLoadNavigation(serverUrl, before, { entry: loaded, changed });

      const loadedAt = Date.now();
      const current = await dropOutdatedRecords(loaded, changed);
      const { models } = current;
      for (const part of since ? [models] : splitForFirstScreen(models, loaded.chData, loaded.initialTeamId)) {
        await operator.batchRecordsInSlices(part, 'doReconnect');
      }
      if (nameFormat !== (await getTeammateNameDisplay(database))) void updateDmGmDisplayName(serverUrl);
      await removeUnlisted(serverUrl, operator, { entry: loaded, changed });
      askAgain(serverUrl, loaded, { current, hasHeard, groupLabel: occasion });
      const loadStart = toServerTime(serverUrl, startedAt);
      await setLastFullSync(operator, loadStart);
      logInfo('WEBSOCKET RECONNECT MODELS BATCHING TOOK', `${Date.now() - loadedAt}ms`);
      return { ...loaded, loadStart };
    } finally {
      changed.stop();
      setTeamLoading(serverUrl, false);
    }
  });
