import { attemptLocally } from '@/actions/attempt';
import { notePlace } from '@/actions/local/place';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { fetchMissingPlace } from '@/actions/remote/notification';
import { fetchPostById } from '@/actions/remote/post';
import { fetchAndSwitchToThread } from '@/actions/remote/thread_switch';
import type { Occasion } from '@/client/rest/metrics';
import type { Theme } from '@/constants/preferences';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById } from '@/database/queries/post';
import { queryThemePreferences } from '@/database/queries/preference';
import { getCurrentTeamId } from '@/database/queries/system';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { updateThemeIfNeeded } from '@/navigation/navigator_styles';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { emitNotificationError } from '@/utils/notification';
import { getDefaultThemeByAppearance, readTheme } from '@/utils/theme/theme';

/** Where the message of a notification is. */
interface NotificationTarget {
  channel_id: string;
  /** The id of the thread's first post; "" for a message outside of threads. */
  root_id?: string;
  /** "" for direct and group messages. */
  team_id?: string;
  /**
   * Whether the notification is about a reply that couldn't be sent. The reply is then a draft, which only shows in its
   * thread, so the thread opens even if threads aren't collapsed.
   */
  isUnsent?: boolean;
}

/**
 * Starts the app from a tapped notification: opens its message first, then connects to the servers. If the message has
 * to be fetched and the user has gone elsewhere by then, doesn't open it.
 */
export const pushNotificationEntry = (serverUrl: string, target: NotificationTarget, occasion: Occasion) =>
  attemptLocally('error on pushNotificationEntry', serverUrl, async ({ database }) => {
    PerformanceMetricsManagerSingleton.startTimeToInteraction();
    const teamId = target.team_id || (await getCurrentTeamId(database));
    if ((await DatabaseManagerSingleton.getActiveServerUrl()) !== serverUrl) {
      await DatabaseManagerSingleton.setActiveServerDatabase(serverUrl);
    }
    if (!EphemeralStoreSingleton.theme) updateThemeIfNeeded(await getTheme(database, teamId), { force: true });
    const isStillThere = await notePlace(database);
    const { missing } = await fetchMissingPlace(serverUrl, teamId, {
      channelId: target.channel_id,
      groupLabel: occasion,
    });
    if (missing) emitNotificationError(missing);
    else if (await isStillThere()) await show(serverUrl, database, { teamId, target, occasion });
    void WebsocketManagerSingleton.openAll(occasion);
    return {};
  });

async function getTheme(database: Database, teamId: string): Promise<Theme> {
  const [preference] = await queryThemePreferences(database, teamId).fetch();
  return readTheme(preference?.value) ?? getDefaultThemeByAppearance();
}

interface ShowOptions {
  teamId: string;
  target: NotificationTarget;
  occasion: Occasion;
}

async function show(
  serverUrl: string,
  database: Database,
  { teamId, target: { channel_id, root_id, isUnsent }, occasion }: ShowOptions,
): Promise<void> {
  if (!root_id || !(isUnsent || (await getIsCRTEnabled(database)))) {
    PerformanceMetricsManagerSingleton.setLoadTarget('CHANNEL');
    await switchToChannelById(serverUrl, channel_id, { teamId, groupLabel: occasion });
    return;
  }
  const isStillThere = await notePlace(database);
  const stored = await getPostById(database, root_id);
  const { post } = stored ? {} : await fetchPostById(serverUrl, root_id, { groupLabel: occasion });
  if (!(await isStillThere())) return;
  if (!stored && !post) {
    emitNotificationError('Post');
    return;
  }
  PerformanceMetricsManagerSingleton.setLoadTarget('THREAD');
  await fetchAndSwitchToThread(serverUrl, stored?.rootId || post?.root_id || root_id, {
    isFromNotification: true,
    groupLabel: occasion,
  });
}
