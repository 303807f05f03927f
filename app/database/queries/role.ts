/** What the user may do, so that screens can leave out what the server would refuse. */
import { combineLatest, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { General, Permissions } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { PostModel } from '@/database/models/post';
import type { TeamModel } from '@/database/models/team';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { isDMorGM } from '@/utils/channel/channel';
import { hasPermission } from '@/utils/user/role';
import { observeChannel, observeMyChannelRoles } from './channel';
import { queryRolesByNames } from './role_rows';
import { observeMyTeamRoles } from './team';

type Missing = null | undefined;
type IsGranted = (permission: string) => boolean;

/** Emits the default value while there is no channel or user. */
export function observePermissionForChannel(
  database: Database,
  channel: ChannelModel | Missing,
  { user, permission, defaultValue }: { user: UserModel | Missing; permission: string; defaultValue: boolean },
): Observable<boolean> {
  return observeGrantsInChannel(database, channel, user).pipe(
    map((isGranted) => isGranted?.(permission) ?? defaultValue),
    distinctUntilChanged(),
  );
}

/**
 * Tells what the user may do in a channel, with one stream for all permissions. Emits undefined without a channel or a
 * user.
 */
export function observeGrantsInChannel(
  database: Database,
  channel: ChannelModel | Missing,
  user: UserModel | Missing,
): Observable<IsGranted | undefined> {
  if (!channel || !user) return of(undefined);
  const teamRoles = channel.teamId ? observeMyTeamRoles(database, channel.teamId) : of(undefined);
  return combineLatest([observeMyChannelRoles(database, channel.id), teamRoles]).pipe(
    switchMap((roles) => observeGrants(database, [user.roles, ...roles])),
  );
}

/**
 * Tells what the user may do in the post's channel. Emits the default value while that isn't stored.
 * @public
 */
export const observePermissionForPost = (
  database: Database,
  post: PostModel,
  options: { user: UserModel | Missing; permission: string; defaultValue: boolean },
): Observable<boolean> =>
  observeChannel(database, post.channelId).pipe(
    switchMap((channel) => observePermissionForChannel(database, channel, options)),
    distinctUntilChanged(),
  );

/** Emits the default value while there is no team or user. */
export function observePermissionForTeam(
  database: Database,
  team: TeamModel | Missing,
  { user, permission, defaultValue }: { user: UserModel | Missing; permission: string; defaultValue: boolean },
): Observable<boolean> {
  if (!team || !user) return of(defaultValue);
  return observeMyTeamRoles(database, team.id).pipe(
    switchMap((roles) => observeGrants(database, [user.roles, roles])),
    map((isGranted) => isGranted(permission)),
    distinctUntilChanged(),
  );
}

/** Emits false for the default channel, which everyone in the team belongs to. */
export const observeCanManageChannelMembers = (database: Database, channelId: string, user: UserModel | Missing) =>
  observeCanManage(database, channelId, {
    user,
    neededFor: (channel) => {
      if (channel.name === General.DEFAULT_CHANNEL) return undefined;
      return channel.type === General.OPEN_CHANNEL
        ? Permissions.MANAGE_PUBLIC_CHANNEL_MEMBERS
        : Permissions.MANAGE_PRIVATE_CHANNEL_MEMBERS;
    },
  });

export const observeCanManageChannelSettings = (database: Database, channelId: string, user: UserModel | Missing) =>
  observeCanManage(database, channelId, {
    user,
    neededFor: ({ type }) =>
      type === General.OPEN_CHANNEL
        ? Permissions.MANAGE_PUBLIC_CHANNEL_PROPERTIES
        : Permissions.MANAGE_PRIVATE_CHANNEL_PROPERTIES,
  });

function observeCanManage(
  database: Database,
  channelId: string,
  { user, neededFor }: { user: UserModel | Missing; neededFor: (channel: ChannelModel) => string | undefined },
): Observable<boolean> {
  return observeChannel(database, channelId).pipe(
    switchMap((channel) => {
      const permission = channel && !channel.deleteAt && !isDMorGM(channel) ? neededFor(channel) : undefined;
      return permission
        ? observePermissionForChannel(database, channel, { user, permission, defaultValue: true })
        : of(false);
    }),
    distinctUntilChanged(),
  );
}

/** Tells whether one of the roles grants a permission. Each text in `lists` holds role names, separated by blanks. */
function observeGrants(database: Database, lists: (string | undefined)[]): Observable<IsGranted> {
  const names = lists.flatMap((list) => list?.split(' ') ?? []);
  return queryRolesByNames(database, names)
    .observeWithColumns(['permissions'])
    .pipe(map((roles) => (permission) => hasPermission(roles, permission)));
}
