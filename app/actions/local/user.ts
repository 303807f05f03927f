import { attemptLocally } from '@/actions/attempt';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import type { SystemModel } from '@/database/models/system';
import { glob, where } from '@/database/objects/conditions';
import type { Model } from '@/database/objects/model';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getRecentCustomStatuses } from '@/database/queries/system';
import { getCurrentUser, getUserById, queryAllUsers } from '@/database/queries/user';
import type { ApiUser, UserCustomStatus } from '@/types/user';
import { isCustomStatusExpired } from '@/utils/user/user';
import { prepareRecentReactions } from './reaction';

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

/**
 * Stores the current user's custom status, or removes it when `customStatus` is missing. `updateAt` is that of the
 * user's record before the request: if the record has changed since, its status stays, since it is as new or newer. The
 * list of recent statuses is updated in any case.
 */
export const updateLocalCustomStatus = (
  serverUrl: string,
  { customStatus, updateAt }: { customStatus?: UserCustomStatus; updateAt: number | undefined },
) =>
  attemptLocally('Failed updateLocalCustomStatus', serverUrl, async ({ database, operator }) => {
    const models: Model[] = [
      ...(customStatus ? await prepareRecentCustomStatuses(operator, customStatus) : []),
      ...(customStatus?.emoji ? await prepareRecentReactions(operator, [customStatus.emoji]) : []),
    ];
    const user = await getCurrentUser(database);
    if (user && user.updateAt === updateAt) {
      user.prepareUpdate((row) => {
        row.props = { ...row.props, customStatus: customStatus ?? {} };
      });
      models.push(user);
    }
    await operator.batchRecords(models, 'updateLocalCustomStatus');
    return {};
  });

/** Removes custom statuses that have ended: views show what is stored, and no event tells of an end. */
export const removeEndedStatuses = (serverUrl: string) =>
  attemptLocally('Failed removeEndedStatuses', serverUrl, async ({ database, operator }) => {
    const limited = await queryAllUsers(database)
      .extend(where('props', glob('*expires_at*')))
      .fetch();
    const ended = limited.filter(isCustomStatusExpired).map((user) =>
      user.prepareUpdate((row) => {
        row.props = { ...row.props, customStatus: {} };
      }),
    );
    await operator.batchRecords(ended, 'removeEndedStatuses');
    return {};
  });

interface RecentStatusOptions {
  remove?: boolean;
}

/**
 * Adds a status to the top of the recent ones, or removes it. Two statuses count as the same even if their `expires_at`
 * differs.
 */
export const updateRecentCustomStatuses = (
  serverUrl: string,
  customStatus: UserCustomStatus,
  options?: RecentStatusOptions,
) =>
  attemptLocally('Failed updateRecentCustomStatuses', serverUrl, async ({ operator }) => {
    const models = await prepareRecentCustomStatuses(operator, customStatus, options);
    await operator.batchRecords(models, 'updateRecentCustomStatuses');
    return { models };
  });

async function prepareRecentCustomStatuses(
  operator: ServerDataOperator,
  customStatus: UserCustomStatus,
  { remove = false }: RecentStatusOptions = {},
): Promise<SystemModel[]> {
  const recent = await getRecentCustomStatuses(operator.database);
  const known = recent.findIndex((status) => isSameStatus(status, customStatus));
  const others = recent.filter((_, i) => i !== known);
  const value = JSON.stringify(remove ? others : [customStatus, ...others]);
  const systems = [{ id: SYSTEM_IDENTIFIERS.RECENT_CUSTOM_STATUS, value }];
  return operator.handleSystem({ systems, prepareRecordsOnly: true });
}

const isSameStatus = (one: UserCustomStatus, other: UserCustomStatus) =>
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
