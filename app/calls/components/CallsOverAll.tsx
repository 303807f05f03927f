import { Navigation, navigationView } from '@platform/navigation/navigation';
import { useEffect, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { map, timer } from 'rxjs';
import { observeIsInCall } from '@/calls/calls';
import { Screens } from '@/constants';
import { callsHeight, useBannerPlace } from '@/hooks/banner_place';
import { useObserved } from '@/hooks/use_observed';
import { IncomingCalls } from './CallBars';
import { CurrentCallBar } from './CurrentCallBar';
import { useLackOfCallPlace } from './call_places';

/** Milliseconds after which most menus are closed again. */
const MENU_MS = 3000;

/** Shows the bars of calls over screens that have no place for them, but not over a lock. */
export function CallsOverAll() {
  const isHeld = useSyncExternalStore(navigationView.watch, Navigation.isHeld);
  return useLackOfCallPlace() && !isHeld && <Bars />;
}

function Bars() {
  const place = useBannerPlace();
  useEffect(() => callsHeight.reset, []);
  const isInCall = useObserved(observeIsInCall, [], { fallback: false });
  const isLate = useObserved(() => timer(MENU_MS).pipe(map(() => true)), [], { fallback: false });
  const isOnCallScreen = useSyncExternalStore(navigationView.watch, hasCallScreen);
  return (
    <View onLayout={({ nativeEvent }) => callsHeight.set(nativeEvent.layout.height)} style={[styles.bars, place]}>
      {isInCall && isLate && !isOnCallScreen && <CurrentCallBar />}
      <IncomingCalls />
    </View>
  );
}

const hasCallScreen = () => navigationView.display().screens.some(({ name }) => name === Screens.CALL);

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
