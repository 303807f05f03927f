import { Navigation, navigationView } from '@platform/navigation/navigation';
import { fillsWindow } from '@platform/navigation/screen_options';
import { useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { observeIsInCall } from '@/calls/calls';
import { Screens } from '@/constants';
import { useBannerPlace, useCallsAtBannerPlace } from '@/hooks/banner_place';
import { useObserved } from '@/hooks/use_observed';
import { isTablet } from '@/utils/device';
import { IncomingCalls } from './CallBars';
import { CurrentCallBar } from './CurrentCallBar';
import { useLackOfCallPlace } from './call_places';

/** Shows the bars of calls over screens that have no place for them, but not over a lock. */
export function CallsOverAll() {
  const isHeld = useSyncExternalStore(navigationView.watch, Navigation.isHeld);
  return useLackOfCallPlace() && !isHeld && <Bars />;
}

function Bars() {
  const place = useBannerPlace();
  const [height, setHeight] = useState(0);
  useCallsAtBannerPlace(height);
  const isInCall = useObserved(observeIsInCall, [], { fallback: false });
  const isHidden = useSyncExternalStore(navigationView.watch, isOwnCallHidden);
  return (
    <View onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)} style={[styles.bars, place]}>
      {isInCall && isHidden && <CurrentCallBar />}
      <IncomingCalls />
    </View>
  );
}

/** A sheet leaves the own call's bar in view, unless it covers that of the home screen, which stands at the bottom. */
function isOwnCallHidden() {
  const screens = navigationView.display().screens.filter(({ phase }) => phase === 'entering' || phase === 'open');
  const seen = screens.findLast(fillsWindow);
  return seen === screens.at(-1) || (seen?.name === Screens.HOME && !isTablet());
}

const styles = StyleSheet.create({
  bars: {
    alignSelf: 'center',
    gap: 8,
    left: 0,
    marginHorizontal: 'auto',
    paddingVertical: 8,
    position: 'absolute',
    right: 0,
    top: 0,
  },
});
