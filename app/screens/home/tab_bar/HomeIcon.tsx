/*
 * Draws the home tab's icon and keeps the number on the app's own icon up to date. `useTotal`
 * watches the servers and reduces them to one summary, which feeds both the badge in the tab bar
 * and `useAppIconCount`. The badge is hidden while the home tab is focused, but the watching goes
 * on.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { MentionsBadge } from '@/components/MentionsBadge';
import { AUDIBLE, NOTHING_UNREAD, type UnreadSummary, watchServers } from '@/components/server_list/server_unreads';
import { BOTTOM_TAB_ICON_SIZE } from '@/constants/view';
import { subscribeAllServers } from '@/database/queries/app/server_lists';
import { useAppState } from '@/hooks/device';
import { useDidUpdate } from '@/hooks/use_did_update';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { updateBadge } from './app_icon';

/** The icon of the home tab. While another tab is open, its badge shows what is unread on all servers. */
export function HomeIcon({ label, isFocused, color }: { label?: string; isFocused: boolean; color: string }) {
  const theme = useTheme();
  const { mentions, isUnread } = useTotal();
  useAppIconCount(mentions, { isUnread });
  return (
    <View>
      <GlimmarkIcon name="home-variant-outline" size={BOTTOM_TAB_ICON_SIZE} color={color} accessibilityLabel={label} />
      <MentionsBadge
        type="Small"
        value={mentions || -1}
        visible={!isFocused && (mentions > 0 || isUnread)}
        backgroundColor={theme.buttonBg}
        borderColor={theme.centerChannelBg}
        color={theme.buttonColor}
        style={badgePlace(mentions)}
        testID="tab_bar.home.badge"
      />
    </View>
  );
}

function useTotal(): UnreadSummary {
  const [total, setTotal] = useState(NOTHING_UNREAD);
  useEffect(() => {
    // Returning the old object when both values are equal lets React skip the render, although
    // each summary may be a new object.
    const keep = (next: UnreadSummary) =>
      setTotal((old) => (old.mentions === next.mentions && old.isUnread === next.isUnread ? old : next));
    const all = watchServers(keep, WITHOUT_UNREAD_THREADS);
    const subscription = subscribeAllServers(all.update);
    // Both have to end: the subscription that delivers the list of servers, and the watching of
    // the servers themselves.
    return () => {
      subscription?.unsubscribe();
      all.end();
    };
  }, []);
  return total;
}

/** Unread threads give the icon no badge unless they have mentions. */
const WITHOUT_UNREAD_THREADS: typeof AUDIBLE = {
  ...AUDIBLE,
  // Works on a copy, so the state that the watcher holds keeps its real `threadUnreads`.
  summarize: (state, url) => AUDIBLE.summarize({ ...state, threadUnreads: false }, url),
};

/** Updates the number on the app's icon while the app is in the background. */
function useAppIconCount(mentions: number, { isUnread }: { isUnread: boolean }) {
  const isActive = useAppState() === 'active';
  // `isActive` is a dependency so that leaving the app writes the current count even if it hasn't
  // changed since. A change of `isUnread` alone writes the same number again.
  useDidUpdate(() => {
    if (!isActive) void updateBadge(mentions);
  }, [isActive, mentions, isUnread]);
}

/**
 * Wider numbers need another offset: 9 uses `ones`, 10 and 99 use `tens`, and 100 uses `hundreds`.
 * Zero means unread without mentions, which gets the place of the dot.
 */
function badgePlace(mentions: number) {
  if (mentions > 99) return styles.hundreds;
  if (mentions > 9) return styles.tens;
  return mentions ? styles.ones : styles.dot;
}

const styles = StyleSheet.create({
  dot: { left: 19, top: 4 },
  ones: { left: 12 },
  tens: { left: 13 },
  hundreds: { left: 10 },
});
