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

/** How a badge counts: what it subscribes to on each server, and what it takes from that. */
interface Counting<State> {
  subscribe(serverUrl: string, hear: (serverUrl: string, state: State) => void): Subscription | undefined;
  summarize(state: State, serverUrl: string): UnreadSummary;
}

export const NOTHING_UNREAD: UnreadSummary = { mentions: 0, isUnread: false };

/** Returns what is unread on a server. Muted channels are ignored. An unsent message counts as something unread. */
export function summarize(state: ServerUnreadAndMentions): UnreadSummary {
  const audible = state.myChannels.filter(({ id }) => state.settings[id]?.mark_unread !== General.MENTION);
  return {
    mentions: audible.reduce((sum, { mentionsCount }) => sum + mentionsCount, state.threadMentionCount),
    isUnread: state.hasUnsent || state.threadUnreads || audible.some(({ isUnread }) => isUnread),
  };
}

/** Counts everything that isn't muted. */
export const AUDIBLE: Counting<ServerUnreadAndMentions> = { subscribe: subscribeUnreadAndMentionsByServer, summarize };

/** Adds up what is unread on all signed-in servers, or on all but one. Runs until `end` is called. */
export function watchServers<State>(
  onChange: (total: UnreadSummary) => void,
  { subscribe, summarize }: Counting<State>,
  { except }: { except?: string } = {},
) {
  const watched = new Map<string, WatchedServer>();
  const tell = () => onChange(getTotalMentionsAndUnread([...watched.values()]));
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
      const others = servers.filter(({ url, lastActiveAt }) => lastActiveAt > 0 && url !== except);
      const wanted = new Set(others.map(({ url }) => url));
      for (const url of watched.keys()) if (!wanted.has(url)) drop(url);
      // Also tries again if a server's database wasn't open yet.
      for (const url of wanted) if (!watched.get(url)?.subscription) watch(url);
      tell();
    },
    end() {
      for (const url of watched.keys()) drop(url);
    },
  };
}

export const getTotalMentionsAndUnread = (servers: readonly Pick<WatchedServer, 'summary'>[]): UnreadSummary => ({
  mentions: servers.reduce((sum, { summary }) => sum + summary.mentions, 0),
  isUnread: servers.some(({ summary }) => summary.isUnread),
});
