/*
 * Shows a small turning ring for as long as the current server's count of channel loads isn't
 * zero. The count lives outside React in a subject for each server address, and `useTeamsLoading`
 * ties it to rendering through `useSyncExternalStore`.
 */
import { useMemo, useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { getLoadingTeamChannelsSubject } from '@/actions/remote/load_channels';
import { useServerUrl } from '@/hooks/server_context';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/** A spinner that shows while channels are being loaded. */
export function LoadingUnreads() {
  const styles = getStyleSheet(useTheme());
  const isLoading = useTeamsLoading(useServerUrl());
  return isLoading && <View style={styles.ring} testID="channel_list.loading" />;
}

export function useTeamsLoading(serverUrl: string): boolean {
  // Both functions must keep their identity between renders, because React subscribes again
  // whenever it gets a new `subscribe`. A new server address replaces the pair, and with it the
  // subject.
  const [subscribe, read] = useMemo(() => {
    const loads = getLoadingTeamChannelsSubject(serverUrl);
    const follow = (redraw: () => void) => {
      const subscription = loads.subscribe(redraw);
      return () => subscription.unsubscribe();
    };
    // The snapshot is a boolean, so a count that goes from 1 to 2 causes no new render; the return
    // to 0 does.
    return [follow, () => loads.value !== 0];
  }, [serverUrl]);
  return useSyncExternalStore(subscribe, read);
}

/**
 * One side of the border has the full colour and the others 16 percent of it, which makes the
 * turning visible. A radius of 7 on a box of 14 gives a circle.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarText }) => ({
  ring: {
    animationDuration: '750ms',
    animationIterationCount: 'infinite',
    animationKeyframes: { to: { transform: 'rotate(360deg)' } },
    animationTimingFunction: 'ease',
    borderColor: changeOpacity(sidebarText, 0.16),
    borderLeftColor: sidebarText,
    borderRadius: 7,
    borderWidth: 2,
    height: 14,
    marginLeft: 4,
    width: 14,
  },
}));
