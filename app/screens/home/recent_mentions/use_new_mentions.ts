import { useTab } from '@platform/navigation/Tabs';
import { useEffect } from 'react';
import { fetchRecentMentions } from '@/actions/remote/search';
import { type ServerMentions, subscribeMentionsByServer } from '@/database/queries/unread';
import { useServerUrl } from '@/hooks/server_context';
import { useReconnection } from '@/hooks/use_reconnection';

/** The mentions that come within this time are fetched together, in milliseconds. */
const GATHERING_MS = 1000;

/** While the tab is open, new mentions join the list. The server is asked, as only it knows which messages those are. */
export function useNewMentions() {
  const serverUrl = useServerUrl();
  const { isFocused } = useTab();
  useReconnection(() => isFocused && fetchNew(serverUrl)); // the line may have dropped before the server was asked
  useEffect(() => {
    if (!isFocused) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let known = Number.POSITIVE_INFINITY;
    const fetchGathered = () => {
      timer = undefined;
      void fetchNew(serverUrl);
    };
    const subscription = subscribeMentionsByServer(serverUrl, (_, state) => {
      const count = countAll(state);
      if (count > known) timer ??= setTimeout(fetchGathered, GATHERING_MS);
      known = count;
    });
    return () => {
      clearTimeout(timer);
      subscription?.unsubscribe();
    };
  }, [isFocused, serverUrl]);
}

const fetchNew = (serverUrl: string) => fetchRecentMentions(serverUrl, 0, { keepsListed: true });

const countAll = ({ myChannels, threadMentionCount }: ServerMentions) =>
  myChannels.reduce((sum, { mentionsCount }) => sum + mentionsCount, threadMentionCount);
