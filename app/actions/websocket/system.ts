/*
 * Takes in two messages that a server sends on its own account: a changed configuration and a
 * dialog to open. Each is checked for its shape first and dropped whole if it doesn't fit. A
 * configuration is stored for whichever server sent it, and names, security settings and collapsed
 * threads then follow if they are affected. A dialog is only passed on if it comes from the server
 * that the user has open.
 */
import { attemptLocally } from '@/actions/attempt';
import { updateDmGmDisplayName } from '@/actions/local/channel';
import { storeConfig } from '@/actions/local/system';
import { handleCRTToggled } from '@/actions/remote/crt';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getTeammateNameDisplay } from '@/database/queries/user';
import { IntegrationsManagerSingleton } from '@/managers/integrations_manager';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { getServerCredentials } from '@/managers/server_credentials';
import type { InteractiveDialogConfig } from '@/types/integration';
import type { WebsocketEventMessage } from '@/types/websocket';
import { isRecord, isRecordOf, safeParseJSON } from '@/utils/values';

/** Stores the server's new configuration. */
export async function handleConfigChangedEvent(serverUrl: string, { data }: WebsocketEventMessage): Promise<void> {
  const { config } = data;
  // A single value that isn't text rejects the whole configuration, and the stored one stays.
  if (!isRecordOf(config, isText)) return;
  await attemptLocally('Failed handleConfigChangedEvent', serverUrl, async ({ database }) => {
    // The format is read before and after storing, since the configuration is only one of the
    // things it may depend on. Comparing the results avoids renaming all direct channels when the
    // format stays the same.
    const nameFormat = await getTeammateNameDisplay(database);
    const { isSwitched } = await storeConfig(serverUrl, config);
    // Without credentials for this server, the security manager isn't told.
    if (await getServerCredentials(serverUrl)) SecurityManagerSingleton.updateServer(serverUrl, config);
    if (nameFormat !== (await getTeammateNameDisplay(database))) void updateDmGmDisplayName(serverUrl);
    if (isSwitched) void handleCRTToggled(serverUrl);
    return {};
  });
}

/**
 * An integration opens a dialog in reply to the user. The event may arrive before the answer to the request that caused
 * it.
 */
export async function handleOpenDialogEvent(serverUrl: string, { data }: WebsocketEventMessage): Promise<void> {
  const request = safeParseJSON(data.dialog);
  // The cheap check of the shape comes first, so the active server is looked up only for a
  // readable request.
  if (!isDialogRequest(request) || (await DatabaseManagerSingleton.getActiveServerUrl()) !== serverUrl) return;
  IntegrationsManagerSingleton.getManager(serverUrl).setDialog(request);
}

const isText = (value: unknown): value is string => typeof value === 'string';

/**
 * The contents of `dialog` aren't checked here, only that it is a record.
 */
const isDialogRequest = (value: unknown): value is InteractiveDialogConfig =>
  isRecord(value) && isText(value.trigger_id) && isRecord(value.dialog);
