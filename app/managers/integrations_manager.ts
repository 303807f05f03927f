import { Screens } from '@/constants';
import { showModal } from '@/navigation/navigation';
import type { ApiDialogRequest } from '@/types/integration';

/** Shows the dialogs that integrations open. A dialog and the answer that names it may come in either order. */
class ServerIntegrationsManager {
  triggerId = '';
  storedDialog?: ApiDialogRequest;

  /** Names what the person did last. */
  setTriggerId(triggerId: string): void {
    this.triggerId = triggerId;
    this.#showExpectedDialog();
  }

  setDialog(dialog: ApiDialogRequest): void {
    this.storedDialog = dialog;
    this.#showExpectedDialog();
  }

  showDialog(): void {
    const config = this.storedDialog;
    if (config) void showModal(Screens.INTERACTIVE_DIALOG, config.dialog.title, { config });
  }

  #showExpectedDialog(): void {
    if (this.storedDialog?.trigger_id === this.triggerId) this.showDialog();
  }
}

class IntegrationsManager {
  serverManagers: Record<string, ServerIntegrationsManager> = {};

  getManager(serverUrl: string): ServerIntegrationsManager {
    this.serverManagers[serverUrl] ??= new ServerIntegrationsManager();
    return this.serverManagers[serverUrl];
  }

  reset(): void {
    this.serverManagers = {};
  }
}

export const IntegrationsManagerSingleton = new IntegrationsManager();
