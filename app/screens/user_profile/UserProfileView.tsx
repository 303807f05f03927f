import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { fetchTeamAndChannelMembership } from '@/actions/remote/profile';
import { fetchUsersByIds } from '@/actions/remote/user';
import { Loading } from '@/components/Loading';
import { UserProfileTitle } from '@/components/user/UserProfileTitle';
import { Screens } from '@/constants';
import { useSafeAreaInsets } from '@/hooks/device';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { isSystemAdmin } from '@/utils/user/user';
import { ManageUserOptions } from './ManageUserOptions';
import { type ProfileFacts, partsOfProfile, restingHeight } from './profile_parts';
import { UserInfo } from './UserInfo';
import { UserProfileOptions } from './UserProfileOptions';

interface Props extends ProfileFacts {
  userId: string;
  channelId?: string;
  closeButtonId?: string;
  currentUserId: string;
  teamId: string;
  teammateDisplayName: string;
  isChannelAdmin: boolean;
  isTeamAdmin: boolean;
  isMilitaryTime: boolean;
  enablePostIconOverride: boolean;
  enablePostUsernameOverride: boolean;
  hideGuestTags: boolean;
  enableCustomAttributes: boolean;
}

/** Shows a user and ways to write to them or, with `manageMode`, ways to change their channel membership. */
export function UserProfileView(props: Props) {
  const { user, channelId, location, manageMode, isChannelAdmin, rights, isMilitaryTime } = props;
  const { formatMessage } = useIntl();
  const { bottom } = useSafeAreaInsets();
  const parts = partsOfProfile(props);
  useMissingUser(props);
  useFreshMemberships(props);

  const heading = formatMessage({ id: t('mobile.manage_members.manage_member'), defaultMessage: 'Manage member' });
  const renderContent = () =>
    user ? (
      <>
        <UserProfileTitle
          {...props}
          {...(manageMode && { headerText: heading, imageSize: 72 })}
          user={user}
          isSystemAdmin={isSystemAdmin(user.roles)}
        />
        {parts.options && (
          <UserProfileOptions location={location} type={parts.options} userId={user.id} username={user.username} />
        )}
        {!manageMode && (
          <UserInfo
            {...parts}
            isMilitaryTime={isMilitaryTime}
            userId={user.id}
            hasAttributes={props.enableCustomAttributes}
          />
        )}
        {manageMode && channelId && rights.canManageAndRemoveMembers && (
          <ManageUserOptions {...rights} channelId={channelId} isChannelAdmin={isChannelAdmin} userId={user.id} />
        )}
      </>
    ) : (
      <Loading containerStyle={{ height: 120 }} />
    );

  return (
    <BottomSheet
      componentId={Screens.USER_PROFILE}
      closeButtonId={props.closeButtonId}
      renderContent={renderContent}
      snapPoints={[1, restingHeight(parts, props, bottom), '90%']}
      testID="user_profile"
    />
  );
}

/** Fetches a user who isn't stored. Closes the sheet if the server doesn't know them either. */
function useMissingUser({ user, userId }: Props) {
  const serverUrl = useServerUrl();
  const isMissing = !user;
  useEffect(() => {
    if (!isMissing) return;
    let isOpen = true;
    void fetchUsersByIds(serverUrl, [userId]).then(({ users, existingUsers }) => {
      if (isOpen && !users?.length && !existingUsers?.length) void dismissBottomSheet(Screens.USER_PROFILE);
    });
    return () => {
      isOpen = false;
    };
  }, [isMissing, serverUrl, userId]);
}

/** Fetches memberships, which tell who is an administrator. The current user's own are always up to date. */
function useFreshMemberships({ userId, currentUserId, teamId, channelId }: Props) {
  const serverUrl = useServerUrl();
  useEffect(() => {
    if (userId !== currentUserId) void fetchTeamAndChannelMembership(serverUrl, userId, { teamId, channelId });
  }, [serverUrl, userId, currentUserId, teamId, channelId]);
}
