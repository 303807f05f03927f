import { attemptLocally, type PrepareOptions } from '@/actions/attempt';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import type { SystemModel } from '@/database/models/system';
import type { UserModel } from '@/database/models/user';
import { getRecentCustomStatuses } from '@/database/queries/system';
import { getCurrentUser, getUserById } from '@/database/queries/user';
import type { ApiCustomStatus, ApiUser } from '@/types/user';
import { addRecentReaction } from './reaction';

export const setCurrentUserStatus = (serverUrl: string, status: string) =>
  attemptLocally('Failed setCurrentUserStatus', serverUrl, async ({ database, operator }) => {
    const user = await getCurrentUser(database);
    if (!user) throw new Error(`No current user for ${serverUrl}`);
    if (user.status !== status) {
      user.prepareStatus(status);
      await operator.batchRecords([user], 'setCurrentUserStatus');
    }
    return {};
  });

/** Stores the user's custom status, or removes it when `customStatus` is missing. */
export const updateLocalCustomStatus = (serverUrl: string, user: UserModel, customStatus?: ApiCustomStatus) =>
  attemptLocally('Failed updateLocalCustomStatus', serverUrl, async ({ operator }) => {
    const recent = customStatus
      ? await updateRecentCustomStatuses(serverUrl, customStatus, { prepareRecordsOnly: true })
      : [];
    const reactions = customStatus?.emoji
      ? await addRecentReaction(serverUrl, [customStatus.emoji], { prepareRecordsOnly: true })
      : [];
    user.prepareUpdate((row) => {
      row.props = { ...row.props, customStatus: customStatus ?? {} };
    });
    const models = [user, ...(Array.isArray(recent) ? recent : []), ...(Array.isArray(reactions) ? reactions : [])];
    await operator.batchRecords(models, 'updateLocalCustomStatus');
    return {};
  });

/**
 * Adds a status to the top of the recent ones, or removes it. Two statuses count as the same even if their `expires_at`
 * differs.
 */
export async function updateRecentCustomStatuses(
  serverUrl: string,
  customStatus: ApiCustomStatus,
  { prepareRecordsOnly = false, remove = false }: PrepareOptions & { remove?: boolean } = {},
): Promise<SystemModel[] | { error: Error }> {
  const { error, models } = await attemptLocally(
    'Failed updateRecentCustomStatuses',
    serverUrl,
    async ({ database, operator }) => {
      const recent = await getRecentCustomStatuses(database);
      const known = recent.findIndex((status) => isSameStatus(status, customStatus));
      const others = recent.filter((_, i) => i !== known);
      const value = JSON.stringify(remove ? others : [customStatus, ...others]);
      const systems = [{ id: SYSTEM_IDENTIFIERS.RECENT_CUSTOM_STATUS, value }];
      return { models: await operator.handleSystem({ systems, prepareRecordsOnly }) };
    },
  );
  return error ? { error } : models;
}

const isSameStatus = (one: ApiCustomStatus, other: ApiCustomStatus) =>
  one.emoji === other.emoji && one.text === other.text && one.duration === other.duration;

/** Stores some fields of a user, by default of the current one. */
export const updateLocalUser = (serverUrl: string, changes: Partial<ApiUser>, userId?: string) =>
  attemptLocally('Failed updateLocalUser', serverUrl, async ({ database }) => {
    const user = await (userId ? getUserById(database, userId) : getCurrentUser(database));
    if (!user) return { user };
    await database.write(
      () =>
        user.update((row) => {
          row.authService = changes.auth_service ?? row.authService;
          row.email = changes.email ?? row.email;
          row.firstName = changes.first_name ?? row.firstName;
          row.lastName = changes.last_name ?? row.lastName;
          row.lastPictureUpdate = changes.last_picture_update ?? row.lastPictureUpdate;
          row.locale = changes.locale ?? row.locale;
          row.nickname = changes.nickname ?? row.nickname;
          row.notifyProps = changes.notify_props ?? row.notifyProps;
          row.position = changes.position ?? row.position;
          row.props = changes.props ?? row.props;
          row.roles = changes.roles ?? row.roles;
          row.status = changes.status ?? row.status;
          row.timezone = changes.timezone ?? row.timezone;
          row.username = changes.username ?? row.username;
        }),
      'updateLocalUser',
    );
    return { user };
  });

/** Stores a user who isn't stored yet. Doesn't change one who is. */
export const storeProfile = (serverUrl: string, profile: ApiUser) =>
  attemptLocally('Failed storeProfile', serverUrl, async ({ database, operator }) => {
    const stored = await getUserById(database, profile.id);
    if (stored) return { user: stored };
    const [user] = await operator.handleUsers({ users: [profile], prepareRecordsOnly: false });
    return { user };
  });
