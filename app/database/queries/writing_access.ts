/*
 * Merges the channel, the current user, the direct message partner, the permission to post and a
 * server setting into one live answer. Whenever the channel or the user emits, the inner streams
 * are built anew for the new pair and the old ones dropped. An answer equal to the last is not
 * repeated.
 */
import { combineLatest, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { General, Permissions } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { getUserIdFromChannelName, isSystemAdmin } from '@/utils/user/user';
import { observeChannel } from './channel';
import { observeConfigBooleanValue } from './config';
import { observePermissionForChannel } from './role';
import { observeCurrentUser, observeUser } from './user';

/** "deactivated" means a direct message with somebody whose account is deactivated. */
export type WritingAccess = 'open' | 'deactivated' | 'archived' | 'read only';

/**
 * Whether the current user may write in a channel, or the reason why not. A channel that isn't stored counts as
 * archived.
 */
export const observeWritingAccess = (database: Database, channelId: string): Observable<WritingAccess> =>
  combineLatest([observeChannel(database, channelId), observeCurrentUser(database)]).pipe(
    switchMap(([channel, user]) => (channel ? observeAccessTo(database, channel, user) : of('archived' as const))),
    distinctUntilChanged(),
  );

/**
 * combineLatest waits for each of its streams, so a check that doesn't apply has to emit false
 * rather than stay silent.
 */
const observeAccessTo = (database: Database, channel: ChannelModel, user: UserModel | undefined) =>
  combineLatest({
    isDeactivated: observeIsPartnerDeactivated(database, channel, user),
    isReadOnly: observeIsReadOnlyTownSquare(database, channel, user),
    canPost: observePermissionForChannel(database, channel, {
      user,
      permission: Permissions.CREATE_POST,
      defaultValue: true,
    }),
  }).pipe(
    map(({ isDeactivated, isReadOnly, canPost }): WritingAccess => {
      // The order of these tests decides which reason is shown: a deactivated partner comes before
      // an archived channel, and that before "read only".
      if (isDeactivated) return 'deactivated';
      if (channel.deleteAt) return 'archived';
      return canPost && !isReadOnly ? 'open' : 'read only';
    }),
  );

function observeIsPartnerDeactivated(database: Database, channel: ChannelModel, user: UserModel | undefined) {
  if (!user || channel.type !== General.DM_CHANNEL) return of(false);
  // The partner's id comes from the channel's name: for "me" in "me__otto" it is "otto".
  const partnerId = getUserIdFromChannelName(user.id, channel.name);
  // A name that yields no partner counts as deactivated. A partner who has an id but isn't stored
  // doesn't, because the missing deleteAt becomes false.
  return partnerId ? observeUser(database, partnerId).pipe(map((partner) => Boolean(partner?.deleteAt))) : of(true);
}

/**
 * The setting is watched only for the default channel and users who aren't system administrators.
 * A missing user is tested with empty roles.
 */
const observeIsReadOnlyTownSquare = (database: Database, channel: ChannelModel, user: UserModel | undefined) =>
  channel.name === General.DEFAULT_CHANNEL && !isSystemAdmin(user?.roles ?? '')
    ? observeConfigBooleanValue(database, 'ExperimentalTownSquareIsReadOnly')
    : of(false);
