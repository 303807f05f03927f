/*
 * Shows the button for the server list and keeps its badge current. One subscription to all
 * servers feeds both a sorted list, kept in a ref for the moment of opening, and a watcher that
 * sums up what is unread on the other servers. A press and the handle given to the parent run the
 * same function.
 */
import { type Ref, useCallback, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import type { ServersModel } from '@/database/models/server';
import { subscribeAllServers } from '@/database/queries/app/server_lists';
import { useServerUrl } from '@/hooks/server_context';
import { useTheme } from '@/theme/theme_context';
import { sortServersByDisplayName } from '@/utils/server/server';
import { ServerIcon } from './ServerIcon';
import { AUDIBLE, NOTHING_UNREAD, watchServers } from './server_unreads';

export interface ServersHandle {
  openServers(): void;
}

/** The button in the upper left corner that opens the list of servers. Its badge shows what is unread there. */
export function Servers({ ref }: { ref?: Ref<ServersHandle> }) {
  const theme = useTheme();
  const intl = useIntl();
  const { servers, total } = useServers();

  const openServers = useCallback(async () => {
    // Before the first result arrives the list is empty, and a press does nothing.
    if (!servers.current.length) return;
    // The list's code is loaded on demand, when it is first opened.
    const { openServerList } = await import('./open_server_list');
    openServerList(servers.current, theme, intl);
  }, [servers, theme, intl]);
  useImperativeHandle(ref, () => ({ openServers }), [openServers]);

  return (
    <ServerIcon
      hasUnreads={total.isUnread}
      mentionCount={total.mentions}
      onPress={openServers}
      badgeBackgroundColor={theme.mentionBg}
      badgeBorderColor={theme.sidebarBg}
      badgeColor={theme.mentionColor}
      style={styles.icon}
      testID="channel_list.servers.server_icon"
    />
  );
}

/** Returns all servers sorted by name, and what is unread on those that aren't on screen. */
function useServers() {
  const intl = useIntl();
  const currentUrl = useServerUrl();
  const [total, setTotal] = useState(NOTHING_UNREAD);
  // A ref, because the list is needed just on opening. A changed list therefore causes no render
  // by itself, and `openServers` still reads the latest one.
  const servers = useRef<ServersModel[]>([]);
  useEffect(() => {
    // Must exist before the subscription below, whose callback uses it and might run at once.
    const others = watchServers(setTotal, AUDIBLE, { except: currentUrl });
    const subscription = subscribeAllServers((all) => {
      // Sorts a copy, so `all` keeps its order whatever the sort does to its argument.
      servers.current = sortServersByDisplayName([...all], intl);
      others.update(all);
    });
    // Ends the source first, so that no update reaches a watcher that has ended. This also runs
    // when the server on screen changes, since the new one must then be left out of the total.
    return () => {
      subscription?.unsubscribe();
      others.end();
    };
  }, [currentUrl, intl]);
  return { servers, total };
}

const styles = StyleSheet.create({
  icon: {
    alignItems: 'center',
    height: 40,
    justifyContent: 'center',
    left: 16,
    position: 'absolute',
    top: 10,
    width: 40,
    zIndex: 10,
  },
});
