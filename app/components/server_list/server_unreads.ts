import type { Subscription } from 'rxjs';
import { General } from '@/constants';
import type { ServersModel } from '@/database/models/server';
import { type ServerUnreadAndMentions, subscribeUnreadAndMentionsByServer } from '@/database/queries/unread';

export interface UnreadSummary {
  mentions: number;
  isUnread: boolean;
}

interface WatchedServer {
  summary: UnreadSummary;
  subscription?: Subscription;
}

/** What a badge hears of each server, and what it makes of that. */
interface Counting<State> {
  subscribe(serverUrl: string, hear: (serverUrl: string, state: State) => void): Subscription | undefined;
  summarize(state: State, serverUrl: string): UnreadSummary;
}

export const NOTHING_UNREAD: UnreadSummary = { mentions: 0, isUnread: false };

/** Muted channels count for nothing. */
export function summarize(state: ServerUnreadAndMentions): UnreadSummary {
  const audible = state.myChannels.filter(({ id }) => state.settings[id]?.mark_unread !== General.MENTION);
  return {
    mentions: audible.reduce((sum, { mentionsCount }) => sum + mentionsCount, state.threadMentionCount),
    isUnread: state.threadUnreads || audible.some(({ isUnread }) => isUnread),
  };
}

/** What most badges count: all that isn’t muted. */
export const AUDIBLE: Counting<ServerUnreadAndMentions> = { subscribe: subscribeUnreadAndMentionsByServer, summarize };

/**
 * Adds up what is unread on the signed-in servers but one, or on all without a URL. Each is watched in its own
 * database, until `end`.
 */
export function watchOtherServers<State>(
  currentUrl: string,
  onChange: (total: UnreadSummary) => void,
  { subscribe, summarize }: Counting<State>,
) {
  const watched = new Map<string, WatchedServer>();
  const tell = () => onChange(addUp([...watched.values()]));
  const drop = (url: string) => {
    watched.get(url)?.subscription?.unsubscribe();
    watched.delete(url);
  };
  const watch = (url: string) => {
    const server: WatchedServer = { summary: NOTHING_UNREAD };
    watched.set(url, server);
    server.subscription = subscribe(url, (_, state) => {
      server.summary = summarize(state, url);
      if (watched.get(url) === server) tell();
    });
  };
  return {
    update(servers: readonly ServersModel[]) {
      const others = servers.filter(({ url, lastActiveAt }) => lastActiveAt > 0 && url !== currentUrl);
      const wanted = new Set(others.map(({ url }) => url));
      for (const url of watched.keys()) if (!wanted.has(url)) drop(url);
      // One whose database wasn't open yet is tried again.
      for (const url of wanted) if (!watched.get(url)?.subscription) watch(url);
      tell();
    },
    end() {
      for (const url of watched.keys()) drop(url);
    },
  };
}

const addUp = (servers: WatchedServer[]): UnreadSummary => ({
  mentions: servers.reduce((sum, { summary }) => sum + summary.mentions, 0),
  isUnread: servers.some(({ summary }) => summary.isUnread),
});
