import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SecurityManagerSingleton } from '@/managers/security_manager';

/** Shows whatever it's given above the screens, with all of the window to place itself in. */
export function GenericOverlay({ componentId, children }: { componentId: string; children: ReactNode }) {
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1 } });
