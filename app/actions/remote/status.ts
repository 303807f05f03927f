/** Who is there, and what people say about themselves. */
import { attempt } from '@/actions/attempt';
import { updateRecentCustomStatuses } from '@/actions/local/user';
import { wish } from '@/actions/wish/wish';
import { General } from '@/constants';
import { queryUsersById } from '@/database/queries/user';
import type { ApiCustomStatus, ApiUserStatus } from '@/types/user';
import { gather } from '@/utils/async/gather';
import { askInSlices } from '@/utils/async/slices';

/** Statuses asked for in one request. */
const MOST_AT_ONCE = 1000;

/** The current user's. */
export const setStatus = (serverUrl: string, { status }: Pick<ApiUserStatus, 'status'>) =>
  wish(serverUrl, { kind: 'status', value: { status } });

/** Stores the statuses of users who are stored, and only those that have changed. */
export const fetchStatusByIds = (
  serverUrl: string,
  userIds: string[],
  { fetchOnly = false }: { fetchOnly?: boolean } = {},
) =>
  attempt('error on fetchStatusByIds', serverUrl, async (server) => {
    if (!userIds.length) return { statuses: [] };
    const { client, database, operator } = server;
    const statuses = await askInSlices(userIds, MOST_AT_ONCE, (slice) => client.getStatusesByIds(slice));
    if (fetchOnly) return { statuses };

    const statusById = new Map(statuses.map(({ user_id, status }) => [user_id, status]));
    const statusOf = (id: string) => statusById.get(id) || General.OFFLINE;
    // The poll asks for everybody each minute: most rows needn't become records.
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

/** For pictures of people whose status isn't known: many of them ask at the same time. */
export const fetchStatusInBatch = (serverUrl: string, userId: string) => wanted.add(serverUrl, userId);

/** A status that stays loses its end, in the given record too. */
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
