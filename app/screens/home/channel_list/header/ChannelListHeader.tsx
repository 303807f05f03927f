/*
 * Turns what the database holds about the current team, user, roles and server settings into the
 * properties of `ChannelListHeaderView`. Each property is an observable, so the header follows a
 * change of team or role without being asked. Permissions are looked up anew when the team or user
 * changes, and are then combined into the three rights that decide the rows of the plus menu.
 */
import { combineLatest, distinctUntilChanged, map, type Observable, switchMap } from 'rxjs';
import { Permissions } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observePermissionForTeam } from '@/database/queries/role';
import { observePushVerificationStatus } from '@/database/queries/system';
import { observeCurrentTeam } from '@/database/queries/team';
import { observeCurrentUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { ChannelListHeaderView } from './ChannelListHeaderView';

/** The name of the current team, and the menu of what the user can do there. */
export const ChannelListHeader = withObservables([], ({ database }) => {
  // `permissionsIn` is a constant defined further down, so this callback must not run before the
  // module has finished loading.
  const mayDo = permissionsIn(database);
  return {
    canCreateChannels: either(
      mayDo(Permissions.CREATE_PUBLIC_CHANNEL, { defaultValue: true }),
      mayDo(Permissions.CREATE_PRIVATE_CHANNEL, { defaultValue: false }),
    ),
    canInvitePeople: both(
      observeConfigBooleanValue(database, 'EnableOpenServer'),
      mayDo(Permissions.ADD_USER_TO_TEAM, { defaultValue: false }),
    ),
    canJoinChannels: mayDo(Permissions.JOIN_PUBLIC_CHANNELS, { defaultValue: true }),
    displayName: observeCurrentTeam(database).pipe(
      map((team) => team?.displayName ?? ''),
      distinctUntilChanged(),
    ),
    pushProxyStatus: observePushVerificationStatus(database),
  };
})(ChannelListHeaderView);

/** Whether the current user has a permission in the current team; `defaultValue` while there is no user or team. */
const permissionsIn =
  (database: Database) =>
  (permission: string, { defaultValue }: { defaultValue: boolean }) =>
    combineLatest([observeCurrentTeam(database), observeCurrentUser(database)]).pipe(
      switchMap(([team, user]) => observePermissionForTeam(database, team, { user, permission, defaultValue })),
      distinctUntilChanged(),
    );

/**
 * `combineLatest` gives nothing until each source has given a value. For creating channels one
 * permission is enough: public false and private true gives true.
 */
const either = (...values: Observable<boolean>[]) => combineLatest(values).pipe(map((all) => all.some(Boolean)));

/**
 * One false value is enough for false: a user who may add people still can't invite them while
 * `EnableOpenServer` is off.
 */
const both = (...values: Observable<boolean>[]) => combineLatest(values).pipe(map((all) => all.every(Boolean)));
