import type { ComponentProps } from 'react';
import { combineLatest, distinctUntilChanged, map, of, switchMap } from 'rxjs';
import { General, Permissions, Preferences } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeDisplayPreference } from '@/database/queries/preference';
import { observeCanManageChannelMembers, observePermissionForChannel } from '@/database/queries/role';
import { observeCurrentTeamId, observeCurrentUserId } from '@/database/queries/system';
import {
  observeCurrentUser,
  observeTeammateNameDisplay,
  observeUser,
  observeUserIsChannelAdmin,
  observeUserIsTeamAdmin,
} from '@/database/queries/user';
import { OnServer } from '@/hooks/OnServer';
import { withObservables } from '@/hooks/with_observables';
import { UserProfileView } from './UserProfileView';

interface Given {
  database: Database;
  userId: string;
  channelId?: string;
}

/** `serverUrl` is needed if the user may belong to another server than the active one. */
export function UserProfile({ serverUrl, ...props }: ComponentProps<typeof Profile> & { serverUrl?: string }) {
  const profile = <Profile {...props} />;
  return serverUrl ? <OnServer serverUrl={serverUrl}>{profile}</OnServer> : profile;
}

const Profile = withObservables(['userId', 'channelId'], ({ database, userId, channelId = '' }: Given) => {
  const channel = observeChannel(database, channelId);
  const teamId = combineLatest([channel, observeCurrentTeamId(database)]).pipe(
    map(([one, currentTeamId]) => one?.teamId || currentTeamId),
    distinctUntilChanged(),
  );
  const isOn = (name: Parameters<typeof observeConfigBooleanValue>[1]) => observeConfigBooleanValue(database, name);
  return {
    user: observeUser(database, userId),
    currentUserId: observeCurrentUserId(database),
    teamId,
    teammateDisplayName: observeTeammateNameDisplay(database),
    isChannelAdmin: observeUserIsChannelAdmin(database, userId, channelId),
    isTeamAdmin: teamId.pipe(switchMap((id) => observeUserIsTeamAdmin(database, userId, id))),
    isDirectMessage: channel.pipe(map((one) => one?.type === General.DM_CHANNEL)),
    rights: observeRights(database, channelId, userId),
    isMilitaryTime: observeDisplayPreference(database, Preferences.USE_MILITARY_TIME, { defaultValue: false }),
    enablePostIconOverride: isOn('EnablePostIconOverride'),
    enablePostUsernameOverride: isOn('EnablePostUsernameOverride'),
    isCustomStatusEnabled: isOn('EnableCustomUserStatuses'),
    hideGuestTags: isOn('HideGuestTags'),
    enableCustomAttributes: isOn('FeatureFlagCustomProfileAttributes'),
  };
})(UserProfileView);

/**
 * What the current user may do with this member. Without the right to manage members, roles can't be changed either. A
 * guest can't become an administrator.
 */
const observeRights = (database: Database, channelId: string, memberId: string) =>
  combineLatest([observeChannel(database, channelId), observeCurrentUser(database)]).pipe(
    switchMap(([channel, user]) =>
      combineLatest([
        channel && user ? observeCanManageChannelMembers(database, channelId, user) : of(false),
        observePermissionForChannel(database, channel, {
          user,
          permission: Permissions.MANAGE_CHANNEL_ROLES,
          defaultValue: true,
        }),
        observeUser(database, memberId),
      ]),
    ),
    map(([canManage, canChangeRoles, member]) => ({
      canManageAndRemoveMembers: canManage,
      canChangeMemberRoles: canManage && canChangeRoles && !member?.isGuest,
    })),
  );
