import { Config, Preferences } from '@/constants';
import type { ApiPreference } from '@/types/preference';
import type { ApiThread } from '@/types/thread';
import { isMinimumServerVersion } from '@/utils/server/version';
import { getDisplayNamePreference } from '@/utils/user/preference';

type Preference = Pick<ApiPreference, 'category' | 'name' | 'value'>;

const { COLLAPSED_REPLY_THREADS, COLLAPSED_REPLY_THREADS_OFF, COLLAPSED_REPLY_THREADS_ON } = Preferences;

export const processIsCRTAllowed = (collapsedThreads?: string) =>
  Boolean(collapsedThreads) && collapsedThreads !== Config.DISABLED;

/** Whether threads are on for this user. The last three arguments are values from the server's configuration. */
export function processIsCRTEnabled(
  preferences: readonly Preference[],
  config: { CollapsedThreads?: string; FeatureFlagCollapsedThreads?: string; Version?: string },
) {
  const collapsedThreads = config.CollapsedThreads;
  const isSupported =
    isMinimumServerVersion(config.Version, 7, 6) || config.FeatureFlagCollapsedThreads === Config.TRUE;
  if (!isSupported || collapsedThreads === Config.DISABLED) return false;
  const usual = collapsedThreads === Config.DEFAULT_ON ? COLLAPSED_REPLY_THREADS_ON : COLLAPSED_REPLY_THREADS_OFF;
  const chosen = getDisplayNamePreference(preferences, COLLAPSED_REPLY_THREADS, usual);
  return chosen === COLLAPSED_REPLY_THREADS_ON || collapsedThreads === Config.ALWAYS_ON;
}

/** The thread with the earliest and the one with the latest reply. The list must not be empty. */
export const getThreadsListEdges = (threads: readonly ApiThread[]) => ({
  earliestThread: threads.reduce((edge, thread) => (lastActivity(thread) < lastActivity(edge) ? thread : edge)),
  latestThread: threads.reduce((edge, thread) => (lastActivity(thread) >= lastActivity(edge) ? thread : edge)),
});

/** When the thread's last reply was written or, without replies, its first post. */
export const lastActivity = ({ last_reply_at, post }: ApiThread) => last_reply_at || post?.create_at || 0;
