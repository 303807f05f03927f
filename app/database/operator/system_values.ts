/** Writes what the app keeps about a server for itself. */

import { SYSTEM_IDENTIFIERS as KEYS } from '@/constants/database';
import type { SystemModel } from '@/database/models/system';
import { type CommonSystemValues, getLastFullSync } from '@/database/queries/system';
import { logError } from '@/utils/log';
import type { ServerDataOperator } from './server_operator';

type Stored = Partial<CommonSystemValues> & { error?: unknown };

/** Prepares the given values. An empty text is stored too; undefined keeps the stored value. */
export async function prepareCommonSystemValues(
  operator: ServerDataOperator,
  values?: Partial<CommonSystemValues>,
): Promise<SystemModel[]> {
  if (!values) return [];
  const systems = [
    { id: KEYS.LAST_UNREAD_CHANNEL_ID, value: values.lastUnreadChannelId },
    { id: KEYS.CURRENT_USER_ID, value: values.currentUserId },
    { id: KEYS.CURRENT_TEAM_ID, value: values.currentTeamId },
    { id: KEYS.CURRENT_CHANNEL_ID, value: values.currentChannelId },
  ].filter(({ value }) => value !== undefined && value !== null);
  return systems.length ? operator.handleSystem({ systems, prepareRecordsOnly: true }) : [];
}

export const setCurrentUserId = (operator: ServerDataOperator, currentUserId: string) =>
  storeCommonValues(operator, { currentUserId }, 'setCurrentUserId');

export async function setCurrentTeamId(operator: ServerDataOperator, currentTeamId: string) {
  const result = await storeCommonValues(operator, { currentTeamId }, 'setCurrentTeamId');
  if (result.error) logError('error on setCurrentTeamId', result.error);
  return result;
}

export const setCurrentChannelId = (operator: ServerDataOperator, currentChannelId: string) =>
  storeCommonValues(operator, { currentChannelId }, 'setCurrentChannelId');

export const setCurrentTeamAndChannelId = (
  operator: ServerDataOperator,
  currentTeamId: string,
  currentChannelId: string,
) => storeCommonValues(operator, { currentTeamId, currentChannelId }, 'setCurrentTeamAndChannelId');

/** Resolves to the stored values, or to `{ error }`. */
async function storeCommonValues(
  operator: ServerDataOperator,
  values: Partial<CommonSystemValues>,
  label: string,
): Promise<Stored> {
  try {
    await operator.batchRecords(await prepareCommonSystemValues(operator, values), label);
    return values;
  } catch (error) {
    return { error };
  }
}

export const setLeavingChannelId = (operator: ServerDataOperator, id: string) =>
  operator.handleSystem({ systems: [{ id: KEYS.LEAVING_CHANNEL_ID, value: id }], prepareRecordsOnly: false });

export const setLastFullSync = (operator: ServerDataOperator, time: number) =>
  operator.handleSystem({ systems: [{ id: KEYS.WEBSOCKET, value: time }], prepareRecordsOnly: false });

export const setLastUserSync = (operator: ServerDataOperator, time: number) =>
  operator.handleSystem({ systems: [{ id: KEYS.LAST_USER_SYNC, value: time }], prepareRecordsOnly: false });

/** Prepares the reset of the time of the last full sync, after which the next sync loads everything. */
export async function resetLastFullSync(operator: ServerDataOperator): Promise<SystemModel[]> {
  if (!(await getLastFullSync(operator.database))) return [];
  return operator.handleSystem({ systems: [{ id: KEYS.WEBSOCKET, value: 0 }], prepareRecordsOnly: true });
}
