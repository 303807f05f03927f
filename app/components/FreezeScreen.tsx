import { Freeze } from '@platform/react_native/Freeze';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useIsTablet } from '@/hooks/device';
import { useFreeze } from '@/hooks/use_freeze';

interface Props {
  freeze?: boolean;
  children: ReactNode;
}

/** Stops rendering `children` while a view that fills the window covers them. */
export function FreezeScreen({ freeze = false, children }: Props) {
  const isTablet = useIsTablet();
  const { freeze: isCovered, backgroundColor } = useFreeze();
  return (
    <Freeze freeze={freeze || isCovered} placeholder={<FreezePlaceholder backgroundColor={backgroundColor} />}>
      {isTablet ? children : <View style={StyleSheet.absoluteFill}>{children}</View>}
    </Freeze>
  );
}

/** Covers the frozen children without moving them. */
export function FreezePlaceholder({ backgroundColor }: { backgroundColor: string }) {
  return <View style={[StyleSheet.absoluteFill, { backgroundColor }]} />;
}
