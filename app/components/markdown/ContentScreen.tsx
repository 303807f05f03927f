import { type ReactNode, useCallback } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from '@/hooks/device';
import { useAndroidHardwareBackHandler } from '@/hooks/navigation';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';

/**
 * The frame of a screen that shows a table, code or formulas in full. It prevents screenshots where they aren't
 * allowed, and keeps clear of the window's sides.
 */
export function ContentScreen({ componentId, children }: { componentId: string; children: ReactNode }) {
  const { left, right } = useSafeAreaInsets();
  useAndroidHardwareBackHandler(
    componentId,
    useCallback(() => popTopScreen(componentId), [componentId]),
  );
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.screen, { paddingLeft: left, paddingRight: right }]}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1 } });
