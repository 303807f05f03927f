/*
 * Shows the members of one channel in a searchable list, with a mode for managing them.
 * `withObservables` feeds the view from the local database, so it follows changes to the user's
 * rights, the name setting and the channel's team. The view hands these to `useMembers`, which
 * supplies the rows, the search and the loading state, while `useManageMode` keeps the state
 * behind the top bar button. Both meet in `UserList` and in `openMember`, which passes the mode on
 * to the profile.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { map, of, switchMap } from 'rxjs';
import { storeProfile } from '@/actions/local/user';
import { ServerLoadError } from '@/components/ServerLoadError';
import { openUserProfile } from '@/components/user/open_user_profile';
import { UserList } from '@/components/user_list/UserList';
import { UserSearchBar } from '@/components/user_list/UserSearchBar';
import { Screens, Tutorial } from '@/constants';
import { observeTutorialWatched } from '@/database/queries/app/global';
import { observeChannel } from '@/database/queries/channel';
import { observeCanManageChannelMembers } from '@/database/queries/role';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeCurrentUser, observeTeammateNameDisplay } from '@/database/queries/user';
import { useSafeAreaInsets } from '@/hooks/device';
import { useTopBarAction } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { useChannelSubtitle } from '@/hooks/use_channel_subtitle';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiUser } from '@/types/user';
import { useMembers } from './use_members';

const MANAGE_BUTTON = 'manage-button';
/**
 * One shared object, so that the list gets the same reference on each render. Nobody can be
 * selected on this screen.
 */
const NO_SELECTION = {};

/**
 * The caller gives `componentId` and `channelId`. The other props come from the observables at the
 * end of the file.
 */
interface Props {
  componentId: string;
  channelId: string;
  /** "" for a group message. */
  teamId: string;
  currentUserId: string;
  /**
   * False as long as the database has no current user, which hides the button and keeps the manage
   * mode off.
   */
  canManageAndRemoveMembers: boolean;
  teammateDisplayNameSetting: string;
  tutorialWatched: boolean;
}

function ManageChannelMembersView({
  componentId,
  channelId,
  currentUserId,
  canManageAndRemoveMembers,
  ...props
}: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();
  const { bottom, left, right } = useSafeAreaInsets();
  // `search` is taken out because the search bar needs it. The rest describes whichever list is
  // shown, so the list below needn't know whether a search is on.
  const { search, ...members } = useMembers(channelId, props.teamId, props.teammateDisplayNameSetting);
  const manageMode = useManageMode(componentId, { canManage: canManageAndRemoveMembers });
  useChannelSubtitle(componentId, channelId);

  async function openMember(member: ApiUser) {
    // Users can't manage themselves, so in manage mode a press on their own row does nothing.
    // Outside that mode it opens their profile like anybody else's.
    if (manageMode && member.id === currentUserId) return;
    // The member comes from the server's answer, while the profile is opened with just an id.
    // Storing must therefore finish first, and if it yields no user, nothing opens.
    const { user } = await storeProfile(serverUrl, member);
    const context = { channelId, location: Screens.USER_PROFILE, manageMode };
    if (user) await openUserProfile(intl, theme, { ...context, userId: user.id });
  }
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[getStyleSheet(theme).screen, { paddingBottom: bottom, paddingLeft: left, paddingRight: right }]}
    >
      <UserSearchBar onChangeText={search.setText} onSubmitEditing={search.submit} value={search.text} />
      <UserList
        channelMembers={members.memberships}
        currentUserId={currentUserId}
        failure={members.hasFailed ? <ServerLoadError isOnCenterBg onRetry={members.retry} /> : undefined}
        // After an error the footer changes the list's length, which would call `fetchMore` again and again.
        fetchMore={() => members.hasFailed || members.fetchMore()}
        handleSelectProfile={openMember}
        includeUserMargin
        loading={members.isLoading}
        manageMode
        profiles={members.profiles}
        selectedIds={NO_SELECTION}
        showManageMode={manageMode}
        showNoResults={!members.isLoading}
        term={search.term}
        testID="manage_members.user_list"
        tutorialWatched={props.tutorialWatched}
      />
    </View>
  );
}

/** Lists a channel's members and searches them. A press opens a member's profile, where roles can be changed. */
export const ManageChannelMembers = withObservables(['channelId'], ({ database, channelId }) => ({
  teamId: observeChannel(database, channelId).pipe(map((channel) => channel?.teamId ?? '')),
  currentUserId: observeCurrentUserId(database),
  canManageAndRemoveMembers: observeCurrentUser(database).pipe(
    switchMap((user) => (user ? observeCanManageChannelMembers(database, channelId, user) : of(false))),
  ),
  teammateDisplayNameSetting: observeTeammateNameDisplay(database),
  tutorialWatched: observeTutorialWatched(Tutorial.PROFILE_LONG_PRESS),
}))(ManageChannelMembersView);

/** Whether members can be managed, which a button in the top bar switches. It ends when the user loses that right. */
function useManageMode(componentId: string, { canManage }: { canManage: boolean }) {
  const { formatMessage } = useIntl();
  // Holds what the button was last switched to, whether or not the user still has the right to
  // manage.
  const [isOn, setOn] = useState(false);
  useTopBarAction(componentId, {
    id: MANAGE_BUTTON,
    testID: 'manage_members.button',
    text: formatMessage(isOn ? DONE : MANAGE),
    // Works from the latest state, so a handler that was registered during an earlier render still
    // switches correctly.
    onPress: () => setOn((wasOn) => !wasOn),
    isShown: canManage,
  });
  // Combining both on each render ends the mode in the very render in which the right is lost,
  // with no effect needed to reset the state.
  return canManage && isOn;
}

const MANAGE = { id: t('mobile.manage_members.manage'), defaultMessage: 'Manage' };
const DONE = { id: t('mobile.manage_members.done'), defaultMessage: 'Done' };

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
}));
