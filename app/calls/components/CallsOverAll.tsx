import { Navigation, navigationView } from '@platform/navigation/navigation';
import { useEffect, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { callsHeight, useBannerPlace } from '@/hooks/banner_place';
import { IncomingCalls } from './CallBars';
import { useLackOfCallPlace } from './call_places';

/** Shows the incoming calls over screens that have no place for them, but not over a lock. */
export function CallsOverAll() {
  const isHeld = useSyncExternalStore(navigationView.watch, Navigation.isHeld);
  return useLackOfCallPlace() && !isHeld && <Bars />;
}

function Bars() {
  const place = useBannerPlace();
  useEffect(() => callsHeight.reset, []);
  return (
    <View onLayout={({ nativeEvent }) => callsHeight.set(nativeEvent.layout.height)} style={[styles.bars, place]}>
      <IncomingCalls />
    </View>
  );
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
