import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SecurityManagerSingleton } from '@/managers/security_manager';

/** Shows its children above all screens. They can use the whole window. */
export function GenericOverlay({ componentId, children }: { componentId: string; children: ReactNode }) {
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1 } });
