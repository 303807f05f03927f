import { useCallback } from 'react';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { dismissModal } from '@/navigation/navigation';
import { useAndroidHardwareBackHandler, useNavButtonPressed } from './navigation';

interface Modal {
  componentId: string;
  /** Of the cross in its bar. A screen without one is no modal, and closes as any other. */
  closeButtonId?: string;
}

/** For the screens by which a person adds a server: when they close, nothing stays of one that isn't in use. */
export function useModalClosing({ componentId, closeButtonId }: Modal, serverUrl = ''): void {
  const close = useCallback(() => {
    NetworkManagerSingleton.dropUnusedClient(serverUrl);
    void dismissModal({ componentId });
  }, [componentId, serverUrl]);
  useNavButtonPressed(closeButtonId ?? '', componentId, { callback: close, values: [close] });
  useAndroidHardwareBackHandler(closeButtonId ? componentId : undefined, close);
}
