/*
 * Adds up mentions over all servers and shows the sum as a small badge. The subscription to the
 * server list feeds a watcher, which subscribes to each server's mentions, has them summarized
 * here and reports the total to the state.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { MentionsBadge } from '@/components/MentionsBadge';
import { watchServers } from '@/components/server_list/server_unreads';
import { Screens } from '@/constants';
import { subscribeAllServers } from '@/database/queries/app/server_lists';
import { type ServerMentions, subscribeMentionsByServer } from '@/database/queries/unread';
import { useServerUrl } from '@/hooks/server_context';

/** Counts the mentions everywhere but in the channel on screen. `channelId` may also be the name of a screen. */
export function OtherMentionsBadge({ channelId }: { channelId: string }) {
  const ownUrl = useServerUrl();
  const [count, setCount] = useState(0);

  useEffect(() => {
    // With channels of 2 and 3 mentions, the second of them on screen, and 1 mention in threads, a
    // server counts 2 + 1 = 3. Thread mentions are left out only for the current server, and only
    // while its threads screen is open.
    const summarize = ({ myChannels, threadMentionCount }: ServerMentions, url: string) => {
      const inThreads = url === ownUrl && channelId === Screens.GLOBAL_THREADS ? 0 : threadMentionCount;
      const others = myChannels.filter(({ id }) => id !== channelId);
      return { mentions: others.reduce((sum, { mentionsCount }) => sum + mentionsCount, inThreads), isUnread: false };
    };
    // Both the current server and the channel are part of `summarize`, so a change of either ends
    // this watcher and starts another. The old count stays visible until the new one arrives.
    const all = watchServers(({ mentions }) => setCount(mentions), {
      subscribe: subscribeMentionsByServer,
      summarize,
    });
    const subscription = subscribeAllServers(all.update);
    // The server list stops first, so it can't hand another update to a watcher that has ended.
    return () => {
      subscription?.unsubscribe();
      all.end();
    };
  }, [ownUrl, channelId]);

  return (
    <View style={styles.place}>
      <MentionsBadge type="Small" value={count} visible={count > 0} borderColor="transparent" style={styles.badge} />
    </View>
  );
}

const styles = StyleSheet.create({
  place: { justifyContent: 'center', marginRight: 8, minWidth: 24 },
  badge: { left: 2, position: 'relative', top: 0 },
});
