import { attemptLocally } from '@/actions/attempt';
import { updateDmGmDisplayName } from '@/actions/local/channel';
import { storeConfig } from '@/actions/remote/system';
import { getActiveServerUrl } from '@/database/queries/app/servers';
import { getConfigValue } from '@/database/queries/config';
import { IntegrationsManagerSingleton } from '@/managers/integrations_manager';
import type { ApiDialogRequest } from '@/types/integration';
import type { WebSocketMessage } from '@/types/websocket';
import { isRecordOf, safeParseJSON } from '@/utils/values';

/** An administrator has changed the configuration. */
export async function handleConfigChangedEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const { config } = data;
  if (!isRecordOf(config, isText)) return;
  await attemptLocally('Failed handleConfigChangedEvent', serverUrl, async ({ database }) => {
    const lockBefore = await getConfigValue(database, 'LockTeammateNameDisplay');
    await storeConfig(serverUrl, config);
    const { LockTeammateNameDisplay: lock } = config;
    if (lock && lock !== lockBefore) void updateDmGmDisplayName(serverUrl);
    return {};
  });
}

/** An integration answers what the user did, perhaps before the request is over that did it. */
export async function handleOpenDialogEvent(serverUrl: string, { data }: WebSocketMessage): Promise<void> {
  const request = safeParseJSON(data.dialog);
  if (!isDialogRequest(request) || (await getActiveServerUrl()) !== serverUrl) return;
  IntegrationsManagerSingleton.getManager(serverUrl).setDialog(request);
}

const isText = (value: unknown): value is string => typeof value === 'string';

const isDialogRequest = (value: unknown): value is ApiDialogRequest =>
  typeof value === 'object' && value !== null && 'trigger_id' in value && 'dialog' in value;
