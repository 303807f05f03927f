import { Freeze } from '@platform/react_native/Freeze';
import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Events } from '@/constants';
import { DeviceEvents } from '@/utils/device_events';

interface Props {
  freeze?: boolean;
  children: ReactNode;
}

/** Stops rendering `children` while a view that fills the window covers them. */
export function FreezeScreen({ freeze = false, children }: Props) {
  const { isCovered, backgroundColor } = useFreeze();
  return (
    <Freeze freeze={freeze || isCovered} placeholder={<FreezePlaceholder backgroundColor={backgroundColor} />}>
      <View style={StyleSheet.absoluteFill}>{children}</View>
    </Freeze>
  );
}

/** Covers the frozen children without moving them. */
export function FreezePlaceholder({ backgroundColor }: { backgroundColor: string }) {
  return <View style={[StyleSheet.absoluteFill, { backgroundColor }]} />;
}

/** Whether a view that fills the window covers the screens below it, and the colour to show in their place. */
export function useFreeze() {
  const [state, setState] = useState({ isCovered: false, backgroundColor: '#000' });
  useEffect(() => {
    const change = (isCovered: boolean, backgroundColor = '#000') => setState({ isCovered, backgroundColor });
    const subscription = DeviceEvents.addListener(Events.FREEZE_SCREEN, change);
    return () => subscription.remove();
  }, []);
  return state;
}
