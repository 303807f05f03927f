/** Opens threads. */

import { Alert } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { notePlace } from '@/actions/local/place';
import { markThreadAsViewed, switchToThread } from '@/actions/local/thread';
import { isForbiddenOrNotFound, isNotFound } from '@/actions/lost_answer';
import type { GroupLabel } from '@/client/rest/metrics';
import type { Database } from '@/database/objects/database';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById } from '@/database/queries/post';
import { getCurrentChannelId } from '@/database/queries/system';
import { getThreadById } from '@/database/queries/thread';
import { getCurrentUser } from '@/database/queries/user';
import { getIntlShape } from '@/i18n/messages';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { threadKey, threadsBehind } from '@/state/fetching_thread';
import { NOT_VIEWABLE } from '@/utils/post/not_viewable';
import { getErrorMessage } from '@/utils/server/client_error';
import { fetchPostThread } from './post';

interface SwitchToThreadOptions {
  isFromNotification?: boolean;
  /** The app opens the thread by itself, and not at the user's wish: if that fails, the user isn't told. */
  isQuiet?: boolean;
  groupLabel?: GroupLabel;
}

/**
 * Opens a thread. If its first post isn't stored, fetches the thread first, and then opens it only if the user hasn't
 * gone elsewhere meanwhile.
 */
export const fetchAndSwitchToThread = (
  serverUrl: string,
  rootId: string,
  { isFromNotification = false, isQuiet = false, groupLabel }: SwitchToThreadOptions = {},
) =>
  attemptLocally('error on fetchAndSwitchToThread', serverUrl, async ({ database }) => {
    const wasBehind = threadsBehind.get(threadKey(serverUrl, rootId)); // before the fetch changes that
    const fetched = fetchPostThread(serverUrl, rootId, { groupLabel });
    const [isStillThere, root] = await Promise.all([notePlace(database), getPostById(database, rootId)]);
    if (!root) {
      const { error } = await fetched;
      if (!(await isStillThere())) return {};
      if (!(await getPostById(database, rootId))) {
        if (!isQuiet) await alertNoThread(database, error);
        return {};
      }
    } else if (!isQuiet && !root.deleteAt) {
      // The device may not know yet that the post was deleted. The thread then closes soon after it has opened.
      void fetched.then(async ({ error }) => {
        if (!isNotFound(error)) return;
        const isHere = EphemeralStoreSingleton.getCurrentThreadId() === rootId || (await isStillThere());
        if (isHere) await alertNoThread(database, error);
      });
    }
    const thread = (await getIsCRTEnabled(database)) ? await getThreadById(database, rootId) : undefined;
    // If the last look came after the new replies and yet showed none of them, the line above them stays. If they
    // have come since, they still count as unread.
    const wasInVain = thread && (wasBehind || thread.unreadReplies > 0) && thread.lastViewedAt > thread.lastReplyAt;
    if (thread?.isFollowing && !wasInVain) void markThreadAsViewed(serverUrl, rootId);
    await switchToThread(serverUrl, rootId, { isFromNotification });
    await showApps(serverUrl, database, { rootId, groupLabel });
    return {};
  });

export async function alertNoThread(database: Database, error?: unknown) {
  const intl = getIntlShape((await getCurrentUser(database))?.locale);
  const isHidden = !error || isForbiddenOrNotFound(error);
  if (isHidden) Alert.alert(intl.formatMessage(NOT_VIEWABLE.title), intl.formatMessage(NOT_VIEWABLE.text));
  else Alert.alert('', getErrorMessage(error, intl));
}

async function showApps(
  serverUrl: string,
  database: Database,
  { rootId, groupLabel }: { rootId: string; groupLabel?: GroupLabel },
) {
  const isEnabled = await AppsManagerSingleton.isAppsEnabled(serverUrl);
  const channelId = isEnabled && (await getPostById(database, rootId))?.channelId;
  if (!channelId) return;
  if (channelId === (await getCurrentChannelId(database))) {
    AppsManagerSingleton.copyMainBindingsToThread(serverUrl, channelId);
  } else {
    void AppsManagerSingleton.fetchBindings(serverUrl, channelId, { forThread: true, groupLabel });
  }
}
