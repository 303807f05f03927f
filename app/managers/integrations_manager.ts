import { Screens } from '@/constants';
import { showModalOfServer } from '@/navigation/navigation';
import type { ApiCommand, ApiDialogRequest } from '@/types/integration';
import { readCommands } from '@/utils/integration/slash_command';
import { logDebug } from '@/utils/log';
import { getFullErrorMessage } from '@/utils/server/client_error';
import { ensureString } from '@/utils/values';
import { NetworkManagerSingleton } from './network_manager';

const COMMANDS_KEPT_MS = 60_000;

/**
 * Keeps each team's commands, and shows the dialogs of integrations. A dialog shows once the answer to the person's
 * action has named its trigger id, whichever of the two arrives first.
 */
class ServerIntegrationsManager {
  triggerId = '';
  storedDialog?: ApiDialogRequest;
  readonly #commandsByTeam = new Map<string, { commands: ApiCommand[]; fetchedAt: number }>();

  constructor(readonly serverUrl: string) {}

  /** Asks the server once a minute at most. A failure gives an empty list, and the next call asks again. */
  async fetchCommands(teamId: string): Promise<ApiCommand[]> {
    const kept = this.#commandsByTeam.get(teamId);
    if (kept && Date.now() < kept.fetchedAt + COMMANDS_KEPT_MS) return kept.commands;
    try {
      const commands = readCommands(await NetworkManagerSingleton.getClient(this.serverUrl).getCommandsList(teamId));
      this.#commandsByTeam.set(teamId, { commands, fetchedAt: Date.now() });
      return commands;
    } catch (error) {
      logDebug('error on fetchCommands', getFullErrorMessage(error));
      return [];
    }
  }

  /** Sets the trigger id from the answer to the person's last action. */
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
    if (!config) return;
    const title = ensureString(config.dialog.title);
    void showModalOfServer(this.serverUrl, Screens.INTERACTIVE_DIALOG, { title, passProps: { config } });
  }

  #showExpectedDialog(): void {
    if (this.storedDialog?.trigger_id === this.triggerId) this.showDialog();
  }
}

class IntegrationsManager {
  serverManagers: Record<string, ServerIntegrationsManager> = {};

  getManager(serverUrl: string): ServerIntegrationsManager {
    this.serverManagers[serverUrl] ??= new ServerIntegrationsManager(serverUrl);
    return this.serverManagers[serverUrl];
  }

  reset(): void {
    this.serverManagers = {};
  }
}

export const IntegrationsManagerSingleton = new IntegrationsManager();
