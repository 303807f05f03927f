import type { ReactNode } from 'react';
import { View } from 'react-native';
import { SecurityManagerSingleton } from '@/managers/security_manager';

/** Shows whatever it's given above the screens. */
export function GenericOverlay({ componentId, children }: { componentId: string; children: ReactNode }) {
  return <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}>{children}</View>;
}
