/*
 * Stacks the join banner, the current call's bar and the incoming calls in one column, either
 * floating over a channel's posts or in a padded strip. The column measures itself on layout, and
 * that height goes two ways: to the banner-place hook and, in a channel, to the shared
 * `heightsOverPosts` store under the channel's ID.
 */
import { useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { callKey, isAt } from '@/calls/utils/records';
import { useCallsAtBannerPlace, useFreeTopBar } from '@/hooks/banner_place';
import { useServerUrl } from '@/hooks/server_context';
import { useTheme } from '@/theme/theme_context';
import { CallNotification } from './CallNotification';
import { CurrentCallBar } from './CurrentCallBar';
import { useIsPlaceInFront, useLackOfCallPlace } from './call_places';
import { JoinCallBanner } from './JoinCallBanner';
import { useIncomingCalls } from './use_call_stores';
import { heightsOverPosts } from './use_calls';

export interface CallBarsProps {
  /** Undefined outside of channels, where the bars have a strip of their own. */
  channelId?: string;
  showJoinCallBanner: boolean;
  isInACall: boolean;
  showIncomingCalls: boolean;
}

export function CallBars({ channelId, showJoinCallBanner, isInACall, showIncomingCalls }: CallBarsProps) {
  const serverUrl = useServerUrl();
  const { sidebarBg } = useTheme();
  const isCovered = useLackOfCallPlace(); // by a sheet, over which `CallsOverAll` shows who calls
  const [height, setHeight] = useState(0);
  const isInFront = useIsPlaceInFront();
  const isBelowTopBar = useFreeTopBar() > 0;
  // Reports 0 unless the place is in front and the free top bar has some height, so that a column
  // elsewhere claims no room although its last measured height stays in state.
  useCallsAtBannerPlace(isInFront && isBelowTopBar ? height : 0);
  function noteHeight({ nativeEvent: { layout } }: LayoutChangeEvent) {
    // Over posts the column starts GAP below the top, so a height of 48 counts as 56, while an
    // empty column stays at 0 with no gap added. The strip's padding is already in its measured
    // height.
    const taken = layout.height && layout.height + (channelId ? GAP : 0);
    setHeight(taken);
    // Copies the record, so that the entries of other channels are kept.
    if (channelId) heightsOverPosts.set({ ...heightsOverPosts.get(), [channelId]: taken });
  }
  return (
    <View
      onLayout={noteHeight}
      style={[styles.bars, channelId ? styles.overPosts : [styles.strip, { backgroundColor: sidebarBg }]]}
    >
      {showJoinCallBanner && channelId && <JoinCallBanner channelId={channelId} serverUrl={serverUrl} />}
      {isInACall && <CurrentCallBar />}
      {showIncomingCalls && !isCovered && <IncomingCalls channelId={channelId} />}
    </View>
  );
}

/** Leaves out the call of the channel on screen, which has `JoinCallBanner` instead. */
export function IncomingCalls({ channelId = '' }: { channelId?: string }) {
  const serverUrl = useServerUrl();
  // The key joins server and call ID because the list mixes calls from several servers.
  return useIncomingCalls()
    .incomingCalls.filter((call) => !isAt(call, { serverUrl, channelId }))
    .map((call) => <CallNotification key={callKey(call.serverUrl, call.callID)} incomingCall={call} />);
}

const GAP = 8;

const styles = StyleSheet.create({
  bars: { gap: GAP },
  overPosts: { left: GAP, position: 'absolute', right: GAP, top: GAP },
  strip: { padding: GAP },
});
