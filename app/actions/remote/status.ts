/** Fetches and changes whether users are online, and the current user's custom status. */
import { attempt } from '@/actions/attempt';
import { updateRecentCustomStatuses } from '@/actions/local/user';
import { wish } from '@/actions/wish/wish';
import { General } from '@/constants';
import { queryUsersById } from '@/database/queries/user';
import type { ApiCustomStatus, ApiUserStatus } from '@/types/user';
import { gather } from '@/utils/async/gather';
import { askInSlices } from '@/utils/async/slices';

/** How many statuses one request asks for. */
const MOST_AT_ONCE = 1000;

/** Sets the current user's status. */
export const setStatus = (serverUrl: string, { status }: Pick<ApiUserStatus, 'status'>) =>
  wish(serverUrl, { kind: 'status', value: { status } });

/** Fetches statuses. Only updates stored users, and only those whose status has changed. */
export const fetchStatusByIds = (serverUrl: string, userIds: string[]) =>
  attempt('error on fetchStatusByIds', serverUrl, async (server) => {
    if (!userIds.length) return { statuses: [] };
    const { client, database, operator } = server;
    const statuses = await askInSlices(userIds, MOST_AT_ONCE, (slice) => client.getStatusesByIds(slice));

    const statusById = new Map(statuses.map(({ user_id, status }) => [user_id, status]));
    const statusOf = (id: string) => statusById.get(id) || General.OFFLINE;
    // Compares the raw values first, since the app asks for all users every minute and few of them change.
    const stored = await queryUsersById(database, userIds).fetchValues('id', 'status');
    const changedIds = stored
      .map(({ id, status }) => (status === statusOf(String(id)) ? '' : String(id)))
      .filter(Boolean);
    const users = changedIds.length ? await queryUsersById(database, changedIds).fetch() : [];
    for (const user of users) user.prepareStatus(statusOf(user.id));
    await operator.batchRecords(users, 'fetchStatusByIds');
    return { statuses };
  });

const wanted = gather(200, fetchStatusByIds);

/** Asks for the status of a user. Requests of many profile pictures at the same time are sent as one. */
export const fetchStatusInBatch = (serverUrl: string, userId: string) => wanted.add(serverUrl, userId);

/** Saves the current user's custom status. Removes `expires_at` from `customStatus` itself if it has no `duration`. */
export const updateCustomStatus = (serverUrl: string, customStatus: ApiCustomStatus) =>
  attempt('error on updateCustomStatus', serverUrl, async ({ client }) => {
    if (!customStatus.duration) delete customStatus.expires_at;
    await client.updateCustomStatus(customStatus);
    return {};
  });

export const unsetCustomStatus = (serverUrl: string) =>
  attempt('error on unsetCustomStatus', serverUrl, async ({ client }) => {
    await client.unsetCustomStatus();
    return {};
  });

export const removeRecentCustomStatus = (serverUrl: string, customStatus: ApiCustomStatus) =>
  attempt('error on removeRecentCustomStatus', serverUrl, async ({ client }) => {
    await client.removeRecentCustomStatus(customStatus);
    await updateRecentCustomStatuses(serverUrl, customStatus, { remove: true });
    return {};
  });
