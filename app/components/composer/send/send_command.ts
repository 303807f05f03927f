import { removeDraftCommand, updateDraftMessage } from '@/actions/local/draft';
import { notePlace } from '@/actions/local/place';
import { executeCommand, handleGotoLocation } from '@/actions/remote/command';
import { setStatus } from '@/actions/remote/status';
import { handleCallsSlashCommand } from '@/calls/calls';
import { updateOpenText } from '@/components/composer/open_text';
import { commandRemover, runCommand } from '@/components/composer/running_commands';
import { noteSavingForm } from '@/database/unsaved_text';
import { alertSlashCommandFailed } from '@/utils/alerts';
import { getStatusFromSlashCommand } from '@/utils/integration/slash_command';
import { getOutcomeMessage } from '@/utils/server/client_error';
import { confirmOutOfOfficeDisabled } from '@/utils/user/user';
import { ensureString } from '@/utils/values';
import type { Sending } from './sending';

/**
 * Runs a command. Once it has succeeded, its text leaves the draft. Files, priority and what was typed meanwhile stay.
 */
export const sendCommand = (sending: Sending): Promise<void> =>
  runCommand(sending, sending.value, () => execute(sending));

async function execute(sending: Sending): Promise<void> {
  const { serverUrl, intl, channelId, rootId, value, context } = sending;
  // Whoever leaves now finds the command there again if it fails.
  void updateDraftMessage({ serverUrl, channelId, rootId }, value);

  if (value.startsWith('/call')) {
    const command = { text: value.trim(), channelId, channelType: context.channelType, rootId };
    const { handled, error } = await handleCallsSlashCommand(serverUrl, intl, command);
    if (handled) return clearCommand(sending);
    if (error) return alertSlashCommandFailed(intl, error);
  }

  const status = context.userIsOutOfOffice && getStatusFromSlashCommand(value);
  if (status) {
    return confirmOutOfOfficeDisabled(intl, status, () => setStatus(serverUrl, { status }));
  }

  const isStillThere = await notePlace(sending.database);
  const forget = noteCommand(sending);
  const { data, error } = await executeCommand(serverUrl, intl, { text: value, channelId, rootId });
  if (error) return alertSlashCommandFailed(intl, getOutcomeMessage(error, intl), forget);
  await clearCommand(sending);
  forget();
  const location = ensureString(data?.goto_location);
  if (!location || value.startsWith('/leave')) return;
  if (await isStillThere()) void handleGotoLocation(serverUrl, intl, location);
}

/** If the app ends before the returned function is called, its next start says that the command may have run. */
function noteCommand({ serverUrl, channelId, rootId, value }: Sending) {
  const name = `command ${channelId} ${rootId}`;
  const [trigger] = value.split(/\s/, 1);
  const screen = { options: { topBar: { title: { text: trigger } } } };
  noteSavingForm(serverUrl, name, { screen });
  return () => noteSavingForm(serverUrl, name);
}

async function clearCommand(sending: Sending) {
  const withoutCommand = commandRemover(sending);
  updateOpenText(sending, withoutCommand);
  await removeDraftCommand(sending, withoutCommand);
}
