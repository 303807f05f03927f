import { useCallback } from 'react';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { dismissModal } from '@/navigation/navigation';
import { useAndroidHardwareBackHandler, useNavButtonPressed } from './navigation';

interface Modal {
  componentId: string;
  /** The id of the cross in the modal's top bar. Leave it out for a screen that isn't a modal. */
  closeButtonId?: string;
}

/** Closes a modal in which a person adds a server. If the server at `serverUrl` wasn't added, its client is dropped. */
export function useModalClosing({ componentId, closeButtonId }: Modal, serverUrl = ''): void {
  const close = useCallback(() => {
    NetworkManagerSingleton.dropUnusedClient(serverUrl);
    void dismissModal({ componentId });
  }, [componentId, serverUrl]);
  useNavButtonPressed(closeButtonId ?? '', componentId, { callback: close, values: [close] });
  useAndroidHardwareBackHandler(closeButtonId ? componentId : undefined, close);
}
