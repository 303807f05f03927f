import { useCallback } from 'react';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { dismissModal } from '@/navigation/navigation';
import { type Modal, useModalClosing } from './use_modal_closing';

/** Closes a modal in which a person adds a server. If the server at `serverUrl` wasn't added, its client is dropped. */
export function useNewServerClosing({ componentId, closeButtonId }: Modal, serverUrl = ''): void {
  const close = useCallback(() => {
    NetworkManagerSingleton.dropUnusedClient(serverUrl);
    void dismissModal({ componentId });
  }, [componentId, serverUrl]);
  useModalClosing({ componentId, closeButtonId }, close);
}
