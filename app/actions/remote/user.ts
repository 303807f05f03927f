/** Fetches the current user, and other users who aren't stored. */
import { attempt, attemptLocally, type FetchOptions } from '@/actions/attempt';
import { updateDmGmDisplayName } from '@/actions/local/channel';
import type { GroupLabel } from '@/client/rest/metrics';
import { General } from '@/constants';
import { notIn, where } from '@/database/objects/conditions';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { setCurrentUserId, setLastUserSync } from '@/database/operator/system_values';
import { prepareUsers } from '@/database/operator/user';
import { getChannelByName, getMembersCountByChannelsId } from '@/database/queries/channel';
import { getCurrentUserId } from '@/database/queries/system';
import { getCurrentUser, queryAllUsers, queryUsersById, queryUsersByUsername } from '@/database/queries/user';
import type { ApiChannel } from '@/types/channel';
import type { ApiUser } from '@/types/user';
import { gather } from '@/utils/async/gather';
import { askInSlices, slicesOf } from '@/utils/async/slices';
import { getDirectChannelName } from '@/utils/channel/channel';
import { logDebug } from '@/utils/log';
import { getDeviceTimezone } from '@/utils/time/time_zone';
import { getUserIdFromChannelName, getUserTimezoneProps } from '@/utils/user/user';
import { ensureString, pluckUnique, recordsIn } from '@/utils/values';
import { fetchRolesIfNeeded } from './role';
import { fetchStatusByIds } from './status';

/** How many users one request asks for. */
const MOST_AT_ONCE = 1000;
/** The same for changes. After a long time all may have changed, and reading more of them at once would block a phone. */
const CHANGES_AT_ONCE = 500;
/** Of how many channels the members are asked for at the same time, with a request for each. */
const CHANNELS_AT_ONCE = 250;

// The current user.

export const fetchMe = (serverUrl: string, { fetchOnly = false, groupLabel }: FetchOptions = {}) =>
  attempt('error on fetchMe', serverUrl, async ({ client, operator }) => {
    const [me, presence] = await Promise.allSettled([client.getMe(groupLabel), client.getStatus('me', groupLabel)]);
    if (me.status === 'rejected') throw me.reason;
    const user: ApiUser = { ...me.value, ...(presence.status === 'fulfilled' && { status: presence.value.status }) };
    if (!fetchOnly) await operator.handleUsers({ users: [user], prepareRecordsOnly: false });
    return { user };
  });

/** Fetches the current user again when the store has lost it. Without `currentUserId`, also stores who that is. */
export async function refetchCurrentUser(serverUrl: string, currentUserId?: string) {
  logDebug('re-fetching self');
  const { user } = await fetchMe(serverUrl);
  if (!user || currentUserId) return;
  logDebug('missing currentUserId');
  await attemptLocally('missing operator', serverUrl, async ({ operator }) => setCurrentUserId(operator, user.id));
}

/** Also renames the conversation with oneself: the event comes too late for that, once the record is stored. */
export const updateMe = (serverUrl: string, patch: Partial<ApiUser>, groupLabel?: GroupLabel) =>
  attempt('error on updateMe', serverUrl, async ({ client, database, operator }) => {
    const data = await client.patchMe(patch, groupLabel);
    await Promise.all([
      operator.handleUsers({ users: [data], prepareRecordsOnly: false }),
      fetchRolesIfNeeded(serverUrl, ensureString(data.roles).split(' ')),
    ]);
    const own = await getChannelByName(database, '', getDirectChannelName(data.id, data.id));
    if (own) await updateDmGmDisplayName(serverUrl, [own.id]);
    return { data };
  });

/** Sends the device's time zone to the server, unless the user has chosen one. */
export const autoUpdateTimezone = (serverUrl: string, groupLabel?: GroupLabel) =>
  attempt('error on autoUpdateTimezone', serverUrl, async ({ client, database }) => {
    const stored = await getCurrentUser(database);
    if (!stored || !isElsewhere(stored)) return {};
    const user = await client.getMe(groupLabel); // another device may have chosen one meanwhile
    if (!isElsewhere(user)) return {};
    const { manualTimezone } = getUserTimezoneProps(user);
    const timezone = { useAutomaticTimezone: 'true', automaticTimezone: getDeviceTimezone(), manualTimezone };
    return updateMe(serverUrl, { timezone }, groupLabel);
  });

function isElsewhere(user: Pick<ApiUser, 'timezone'>): boolean {
  const { useAutomaticTimezone, automaticTimezone } = getUserTimezoneProps(user);
  return useAutomaticTimezone && automaticTimezone !== getDeviceTimezone();
}

// Others, by id or name.

/** Fetches users who aren't stored. `users` are the fetched ones, `existingUsers` those that were stored. */
export const fetchUsersByIds = (
  serverUrl: string,
  userIds: string[],
  { fetchOnly = false, groupLabel }: FetchOptions = {},
) =>
  attempt('error on fetchUsersByIds', serverUrl, async (server) => {
    if (!userIds.length) return { users: [], existingUsers: [] };
    const { client, database, operator } = server;
    if (!(await getCurrentUser(database))) throw new Error('No current user');
    const existingUsers = await queryUsersById(database, userIds).fetch();
    const missing = new Set(userIds);
    for (const { id } of existingUsers) missing.delete(id);
    if (!missing.size) return { users: [], existingUsers };
    const users = await askInSlices([...missing], MOST_AT_ONCE, (slice) =>
      client.getProfilesByIds(slice, { groupLabel }),
    );
    if (!fetchOnly && users.length) await operator.handleUsers({ users, prepareRecordsOnly: false });
    return { users, existingUsers };
  });

export const fetchUsersByUsernames = (
  serverUrl: string,
  usernames: string[],
  { fetchOnly = false }: { fetchOnly?: boolean } = {},
) =>
  attempt('error on fetchUsersByUsernames', serverUrl, async (server) => {
    if (!usernames.length) return { users: [] };
    const { client, database, operator } = server;
    const missing = new Set(usernames);
    for (const { username } of await queryUsersByUsername(database, usernames).fetch()) missing.delete(username);
    if (!missing.size) return { users: [] };
    const users = await client.getProfilesByUsernames([...missing]);
    if (!fetchOnly && users.length) await operator.handleUsers({ users, prepareRecordsOnly: false });
    return { users };
  });

/** Fetches users who aren't stored, and then their statuses, without waiting for these. */
export async function fetchMissingProfilesByIds(serverUrl: string, userIds: string[]) {
  const { users } = await fetchUsersByIds(serverUrl, userIds);
  return withStatuses(serverUrl, users);
}

export async function fetchMissingProfilesByUsernames(serverUrl: string, usernames: string[]) {
  const { users } = await fetchUsersByUsernames(serverUrl, usernames);
  return withStatuses(serverUrl, users);
}

function withStatuses(serverUrl: string, users: ApiUser[] | undefined) {
  const ids = users?.map(({ id }) => id) ?? [];
  void fetchStatusByIds(serverUrl, ids);
  return { users };
}

const wanted = gather(500, fetchUsersByIds);

/** Asks for a user that a list's row needs. Requests of many rows are sent as one. */
export function fetchUserByIdBatched(serverUrl: string, userId: string): void {
  wanted.sendOthers(serverUrl);
  wanted.add(serverUrl, userId);
}

// The members of channels.

interface ChannelProfiles {
  channelId: string;
  users?: ApiUser[];
  error?: unknown;
}

export async function fetchProfilesInChannel(
  serverUrl: string,
  channelId: string,
  {
    excludeUserId,
    fetchOnly = false,
    groupLabel,
    ...options
  }: FetchOptions & { excludeUserId?: string } & Record<string, boolean | number | string | undefined> = {},
): Promise<ChannelProfiles> {
  const { error, users } = await attempt('error on fetchProfilesInChannel', serverUrl, async ({ client, operator }) => {
    const members = await client.getProfilesInChannel(channelId, { ...options, groupLabel });
    const users = members.filter(({ id }) => id !== excludeUserId);
    if (!fetchOnly) await storeMembers(operator, [{ channelId, users }], 'fetchProfilesInChannel');
    return { users };
  });
  return error ? { channelId, error } : { channelId, users };
}

/**
 * Fetches the members of channels. `data` has an entry for each channel, with its `error` if that failed.
 * @public
 */
export const fetchProfilesPerChannels = (
  serverUrl: string,
  channelIds: string[],
  { fetchOnly = false, ...options }: FetchOptions & { excludeUserId?: string } = {},
) =>
  attempt('error on fetchProfilesPerChannels', serverUrl, async ({ operator }) => {
    const fetch = (id: string) => fetchProfilesInChannel(serverUrl, id, { ...options, fetchOnly: true });
    const data: ChannelProfiles[] = [];
    for (const slice of slicesOf(channelIds, CHANNELS_AT_ONCE)) data.push(...(await Promise.all(slice.map(fetch))));
    if (!fetchOnly) await storeMembers(operator, data, 'fetchProfilesPerChannels');
    return { data };
  });

/**
 * Fetches the partners of direct messages, unless they are stored, and stores them as members. The channel's name tells
 * who they are, so that hundreds come with one request.
 */
export const fetchPartners = (
  serverUrl: string,
  channels: readonly Pick<ApiChannel, 'id' | 'name'>[],
  { currentUserId, groupLabel }: { currentUserId: string; groupLabel?: GroupLabel },
) =>
  attempt('error on fetchPartners', serverUrl, async ({ operator }) => {
    const members = channels
      .map(({ id, name }) => ({ channel_id: id, user_id: getUserIdFromChannelName(currentUserId, name) }))
      .filter(({ user_id }) => user_id !== currentUserId);
    const partnerIds = pluckUnique('user_id')(members);
    const { error, users = [], existingUsers = [] } = await fetchUsersByIds(serverUrl, partnerIds, { groupLabel });
    if (error) return { error };
    const known = new Set([...users, ...existingUsers].map(({ id }) => id));
    const channelMemberships = members.filter(({ user_id }) => known.has(user_id));
    if (channelMemberships.length)
      await operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: false });
    return { users };
  });

/** Fetches the members of group messages, unless they are stored. */
export const fetchProfilesInGroupChannels = (
  serverUrl: string,
  channelIds: string[],
  { fetchOnly = false, groupLabel }: FetchOptions = {},
) =>
  attempt('error on fetchProfilesInGroupChannels', serverUrl, async ({ client, database, operator }) => {
    const counts = await getMembersCountByChannelsId(database, channelIds);
    const unknown = channelIds.filter((id) => (counts[id] ?? 0) <= 1);
    const data = await askInSlices(unknown, General.MAX_GROUP_CHANNELS_FOR_PROFILES, async (slice) => {
      const members = await client.getProfilesInGroupChannels(slice, groupLabel);
      return Object.entries(members).map(
        ([channelId, users]): ChannelProfiles => ({ channelId, users: recordsIn(users) }),
      );
    });
    if (!fetchOnly) await storeMembers(operator, data, 'fetchProfilesInGroupChannels');
    return { data };
  });

async function storeMembers(operator: ServerDataOperator, profiles: ChannelProfiles[], label: string) {
  const channelMemberships = profiles.flatMap(({ channelId, users = [] }) =>
    users.map(({ id }) => ({ channel_id: channelId, user_id: id })),
  );
  if (!channelMemberships.length) return;
  const members = profiles.flatMap(({ users = [] }) => users);
  const models = await Promise.all([
    operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: true }),
    prepareUsers(operator, members),
  ]);
  await operator.batchRecords(models.flat(), label);
}

// All stored users.

/**
 * Fetches changes to all stored users since a time (0: there are none), and updates the names of direct and group
 * messages. Only when all of them are stored does it note `loadStart`, from which the next load then asks. Only with
 * `fetchOnly`, which stores nothing, are there `userUpdates`: after a long time they would fill a phone's memory.
 */
export const updateAllUsersSince = (
  serverUrl: string,
  since: number,
  { loadStart, fetchOnly = false, groupLabel }: FetchOptions & { loadStart: number },
) =>
  attempt('error on updateAllUsersSince', serverUrl, async ({ client, database, operator }) => {
    const others = queryAllUsers(database).extend(where('id', notIn([await getCurrentUserId(database)])));
    const userIds = since ? await others.fetchIds() : [];
    const userUpdates: ApiUser[] = [];
    let hasChanges = false;
    for (const slice of slicesOf(userIds, CHANGES_AT_ONCE)) {
      const users = await client.patience.run(() => client.getProfilesByIds(slice, { since, groupLabel }));
      if (fetchOnly) userUpdates.push(...users);
      if (fetchOnly || !users.length) continue;
      await operator.handleUsers({ users, prepareRecordsOnly: false });
      hasChanges = true;
    }
    if (fetchOnly) return { userUpdates };
    if (hasChanges) await updateDmGmDisplayName(serverUrl);
    await setLastUserSync(operator, loadStart);
    return {};
  });

/** Deletes stored users whom the current user can no longer see. This mostly concerns guests. */
export const updateUsersNoLongerVisible = (serverUrl: string) =>
  attempt('error on updateUsersNoLongerVisible', serverUrl, async ({ client, database, operator }) => {
    const known = [...(await client.getKnownUsers()), await getCurrentUserId(database)];
    const hidden = await queryAllUsers(database)
      .extend(where('id', notIn(known)))
      .fetch();
    const models = hidden.map((user) => user.prepareDestroyPermanently());
    await operator.batchRecords(models, 'updateUsersNoLongerVisible');
    return { models };
  });
