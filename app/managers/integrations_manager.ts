import { isRecent } from '@platform/device/clock';
import { Screens } from '@/constants';
import { showModalOfServer } from '@/navigation/navigation';
import type { ApiCommand, ApiDialogPlace, InteractiveDialogConfig } from '@/types/integration';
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
export class ServerIntegrationsManager {
  #trigger?: { id: string; place: ApiDialogPlace };
  #dialog?: InteractiveDialogConfig;
  readonly #commandsByTeam = new Map<string, { commands: ApiCommand[]; fetchedAt: number }>();

  constructor(readonly serverUrl: string) {}

  /** Asks the server once a minute at most. A failure gives an empty list, and the next call asks again. */
  async fetchCommands(teamId: string): Promise<ApiCommand[]> {
    const kept = this.#commandsByTeam.get(teamId);
    if (kept && isRecent(kept.fetchedAt, COMMANDS_KEPT_MS)) return kept.commands;
    try {
      const commands = readCommands(await NetworkManagerSingleton.getClient(this.serverUrl).getCommandsList(teamId));
      this.#commandsByTeam.set(teamId, { commands, fetchedAt: Date.now() });
      return commands;
    } catch (error) {
      logDebug('error on fetchCommands', getFullErrorMessage(error));
      return [];
    }
  }

  /** Takes the trigger id from the answer to the person's last action, and the place to which that action belongs. */
  setTriggerId(id: string, place: ApiDialogPlace): void {
    this.#trigger = { id, place };
    this.#showExpectedDialog();
  }

  setDialog(dialog: InteractiveDialogConfig): void {
    this.#dialog = dialog;
    this.#showExpectedDialog();
  }

  #showExpectedDialog(): void {
    const config = this.#dialog;
    if (!config || config.trigger_id !== this.#trigger?.id) return;
    const title = ensureString(config.dialog.title);
    const { place } = this.#trigger;
    void showModalOfServer(this.serverUrl, Screens.INTERACTIVE_DIALOG, { title, passProps: { config, place } });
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
