import { removeDraftCommand, updateDraftMessage } from '@/actions/local/draft';
import { notePlace } from '@/actions/local/place';
import { executeCommand, handleGotoLocation } from '@/actions/remote/command';
import { setStatus } from '@/actions/remote/status';
import { handleCallsSlashCommand } from '@/calls/calls';
import { updateOpenText } from '@/components/composer/open_text';
import { alertSlashCommandFailed } from '@/utils/alerts';
import { getStatusFromSlashCommand } from '@/utils/integration/slash_command';
import { getOutcomeMessage } from '@/utils/server/client_error';
import { confirmOutOfOfficeDisabled } from '@/utils/user/user';
import { ensureString } from '@/utils/values';
import type { Sending } from './sending';

/** Runs a command and removes its text from the draft. Files, priority and what was typed meanwhile stay. */
export async function sendCommand(sending: Sending): Promise<void> {
  const { serverUrl, intl, channelId, rootId, value, context } = sending;
  // `removeDraftCommand` later compares the draft with this text.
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
  const { data, error } = await executeCommand(serverUrl, intl, { text: value, channelId, rootId });
  if (error) return alertSlashCommandFailed(intl, getOutcomeMessage(error, intl));
  await clearCommand(sending);
  const location = ensureString(data?.goto_location);
  if (!location || value.startsWith('/leave')) return;
  if (await isStillThere()) void handleGotoLocation(serverUrl, intl, location);
}

async function clearCommand(sending: Sending) {
  const { serverUrl, channelId, rootId, value } = sending;
  updateOpenText(sending, (text) => (text === value ? '' : text));
  await removeDraftCommand({ serverUrl, channelId, rootId }, value);
}
