/** Fetches and changes whether users are online, and the current user's custom status. */
import { attempt } from '@/actions/attempt';
import { updateLocalCustomStatus, updateRecentCustomStatuses } from '@/actions/local/user';
import { about, whileListening } from '@/actions/order';
import { wish } from '@/actions/wish/wish';
import { General } from '@/constants';
import { getCurrentUser, queryUsersById } from '@/database/queries/user';
import type { ApiUserStatus, UserCustomStatus } from '@/types/user';
import { gather } from '@/utils/async/gather';
import { askInSlices } from '@/utils/async/slices';

/** How many statuses one request asks for. */
const MOST_AT_ONCE = 1000;

/** Sets the current user's status. */
export const setStatus = (serverUrl: string, { status }: Pick<ApiUserStatus, 'status'>) =>
  wish(serverUrl, { kind: 'status', value: { status } });

/** Fetches statuses. Only updates stored users, and only those whose status has changed. `fetchOnly` updates none. */
export const fetchStatusByIds = (
  serverUrl: string,
  userIds: string[],
  { fetchOnly = false }: { fetchOnly?: boolean } = {},
) =>
  attempt('error on fetchStatusByIds', serverUrl, (server) =>
    whileListening(serverUrl, async (hasHeard) => {
      if (!userIds.length) return { statuses: [] };
      const { client, database, operator } = server;
      const statuses = await askInSlices(userIds, MOST_AT_ONCE, (slice) => client.getStatusesByIds(slice));
      if (fetchOnly) return { statuses };

      const statusById = new Map(statuses.map(({ user_id, status }) => [user_id, status]));
      const statusOf = (id: string) => statusById.get(id) || General.OFFLINE;
      // Compares the raw values first, since the app asks for all users every minute and few of them change.
      const stored = await queryUsersById(database, userIds).fetchValues('id', 'status');
      const changedIds = stored
        .map(({ id, status }) => (status === statusOf(String(id)) ? '' : String(id)))
        .filter((id) => id && !hasHeard(about.status(id)));
      const users = changedIds.length ? await queryUsersById(database, changedIds).fetch() : [];
      for (const user of users) user.prepareStatus(statusOf(user.id));
      await operator.batchRecords(users, 'fetchStatusByIds');
      return { statuses };
    }),
  );

const wanted = gather(200, fetchStatusByIds);

/** Asks for the status of a user. Requests of many profile pictures at the same time are sent as one. */
export const fetchStatusInBatch = (serverUrl: string, userId: string) => wanted.add(serverUrl, userId);

/** Sets the current user's custom status. Removes `expires_at` from `customStatus` itself if it has no `duration`. */
export const updateCustomStatus = (serverUrl: string, customStatus: UserCustomStatus) =>
  attempt('error on updateCustomStatus', serverUrl, async ({ client, database }) => {
    if (!customStatus.duration) delete customStatus.expires_at;
    const { updateAt } = (await getCurrentUser(database)) ?? {};
    await client.updateCustomStatus(customStatus);
    await updateLocalCustomStatus(serverUrl, { customStatus, updateAt });
    return {};
  });

export const unsetCustomStatus = (serverUrl: string) =>
  attempt('error on unsetCustomStatus', serverUrl, async ({ client, database }) => {
    const { updateAt } = (await getCurrentUser(database)) ?? {};
    await client.unsetCustomStatus();
    await updateLocalCustomStatus(serverUrl, { updateAt });
    return {};
  });

export const removeRecentCustomStatus = (serverUrl: string, customStatus: UserCustomStatus) =>
  attempt('error on removeRecentCustomStatus', serverUrl, async ({ client }) => {
    await client.removeRecentCustomStatus(customStatus);
    await updateRecentCustomStatuses(serverUrl, customStatus, { remove: true });
    return {};
  });
