/*
 * Lets the user pick people from a list that can be searched, and adds them to a channel in one
 * request to the action. The picks are one map from user ID to user, which the list, the row of
 * selected people and the adding hook share. When adding succeeds, the modal closes and a snack
 * bar tells the number; when it fails, those who weren't added stay picked and the list is loaded
 * anew if others were. Events about people whom somebody else adds take them out of the picks in
 * the meantime.
 */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, View, type ViewInstance } from 'react-native';
import { addMembersToChannel } from '@/actions/remote/channel_membership';
import { fetchProfilesNotInChannel, searchProfiles } from '@/actions/remote/user_list';
import { CLOSE_ADD_MEMBERS, getHeaderOptions } from '@/components/channel/actions/open_channel_screens';
import { FormattedText } from '@/components/formatted/FormattedText';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { SelectedUsers } from '@/components/user_list/SelectedUsers';
import { ServerUserList } from '@/components/user_list/ServerUserList';
import { UserSearchBar } from '@/components/user_list/UserSearchBar';
import { usePickedUsers } from '@/components/user_list/use_picked_users';
import { usernamesFirst } from '@/components/user_list/usernames_first';
import { Events, Tutorial } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import { observeTutorialWatched } from '@/database/queries/app/global';
import { observeChannel } from '@/database/queries/channel';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeTeammateNameDisplay } from '@/database/queries/user';
import { useKeyboardOverlap } from '@/hooks/keyboard';
import { useServerUrl } from '@/hooks/server_context';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal, mergeNavigationOptions } from '@/navigation/navigation';
import { showAddChannelMembersSnackbar } from '@/navigation/snack_bar';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiUser } from '@/types/user';
import { alertErrorWithFallback } from '@/utils/alerts';
import { DeviceEvents } from '@/utils/device_events';
import { withoutKey } from '@/utils/values';

interface Props {
  componentId: string;
  channelId: string;
  /** Whether the screen was pushed inside the modal of the channel's info, instead of opening a modal of its own. */
  inModal?: boolean;
  /**
   * Undefined without a record in the database. The name in the header is then empty, and nobody
   * is offered.
   */
  channel?: ChannelModel;
  currentUserId: string;
  teammateNameDisplay: string;
  tutorialWatched: boolean;
}

function ChannelAddMembersView(props: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const screen = useRef<ViewInstance>(null);
  const [height, setHeight] = useState(0);
  const keyboardOverlap = useKeyboardOverlap(screen, height);
  const [term, setTerm] = useState('');
  // The channel's ID is part of the key, so picks kept for one channel don't turn up in another.
  const selection = usePickedUsers(props.componentId, `new members ${props.channelId}`);
  const { picked, setPicked, unsaved } = selection;
  // The order of these hooks matters: closing needs `discard` from the selection, and adding needs
  // both the selection and `close`.
  const close = useTopBar(props, unsaved.discard);
  const { isAdding, addedCount, add } = useAdding(props.channelId, selection, close);
  const candidates = useCandidates(props.channel);

  const remove = (id: string) => setPicked(withoutKey(picked, id));
  // Each touch on a person also empties the search, so the next name can be typed at once.
  function toggle(user: ApiUser) {
    setTerm('');
    if (picked[user.id]) remove(user.id);
    else setPicked({ ...picked, [user.id]: user });
  }
  // While people are being added, `inert` keeps touches from changing the picks that are under
  // way. The list has `addedCount` as its key: a new number mounts it again, so it fetches from
  // the start and no longer offers those just added. If nobody was added, the number stays and so
  // does the place in the list.
  return (
    <View
      ref={screen}
      nativeID={SecurityManagerSingleton.getShieldScreenId(props.componentId)}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      style={styles.screen}
    >
      <View inert={isAdding} style={styles.screen}>
        <UserSearchBar onChangeText={setTerm} value={term} />
        <ServerUserList
          key={addedCount}
          {...candidates}
          createFilter={usernamesFirst}
          currentUserId={props.currentUserId}
          empty={<FormattedText {...NOBODY_LEFT} style={styles.empty} />}
          handleSelectProfile={toggle}
          renderFailure={(retry) => <ServerLoadError isOnCenterBg onRetry={retry} />}
          selectedIds={picked}
          term={term}
          tutorialWatched={props.tutorialWatched}
        />
        <SelectedUsers
          buttonIcon="account-plus-outline"
          buttonText={formatMessage(ADD)}
          keyboardOverlap={keyboardOverlap}
          onPress={add}
          onRemove={remove}
          selectedIds={picked}
          teammateNameDisplay={props.teammateNameDisplay}
        />
      </View>
      {isAdding && <Loading containerStyle={styles.adding} size="large" themeColor="centerChannelColor" />}
    </View>
  );
}

/** Picks members of the channel's team who aren't in the channel yet, and adds them all at once. */
export const ChannelAddMembers = withObservables(['channelId'], ({ database, channelId }) => ({
  channel: observeChannel(database, channelId),
  currentUserId: observeCurrentUserId(database),
  teammateNameDisplay: observeTeammateNameDisplay(database),
  tutorialWatched: observeTutorialWatched(Tutorial.PROFILE_LONG_PRESS),
}))(ChannelAddMembersView);

/** Sets the title and the close button. Returns a function that closes the whole modal. */
function useTopBar({ componentId, channel, inModal }: Props, discard: () => void) {
  const theme = useTheme();
  const displayName = channel?.displayName ?? '';
  // The effect depends on the name, not on the channel's record, so other changes to the channel
  // leave the header alone.
  useEffect(() => {
    mergeNavigationOptions(componentId, getHeaderOptions(theme, displayName, { inModal }));
  }, [componentId, theme, displayName, inModal]);

  // Closing on purpose gives up the picks, while a dismissal that doesn't pass through here leaves
  // them for the next opening. The promise lets `add` wait until the modal is gone.
  const close = () => {
    Keyboard.dismiss();
    discard();
    return dismissModal({ componentId });
  };
  useModalClosing({ componentId, closeButtonId: CLOSE_ADD_MEMBERS }, close);
  return close;
}

function useCandidates(channel?: ChannelModel) {
  const serverUrl = useServerUrl();
  return {
    async fetchFunction(page: number) {
      if (!channel) return [];
      const { teamId, id, isGroupConstrained } = channel;
      return (
        await fetchProfilesNotInChannel(serverUrl, teamId, {
          channelId: id,
          groupConstrained: isGroupConstrained,
          page,
        })
      ).users;
    },
    // The server leaves out deactivated people in a search; in the pages of the full list
    // `isListed` does it.
    async searchFunction(term: string) {
      if (!channel) return [];
      const options = { team_id: channel.teamId, not_in_channel_id: channel.id, allow_inactive: false };
      return (await searchProfiles(serverUrl, term.toLowerCase(), { ...options })).data;
    },
    // This is a separate test because dropping people in `fetchFunction` could turn a page of
    // deactivated users into an empty one, and the list would end there although more pages
    // follow.
    isListed: (user: ApiUser) => !user.delete_at,
  };
}

/**
 * Those who couldn't be added stay picked, but not those whom somebody else adds meanwhile. `addedCount` tells how many of
 * the others have left the list.
 */
function useAdding(
  channelId: string,
  { picked, setPicked, unsaved }: ReturnType<typeof usePickedUsers>,
  close: () => Promise<void>,
) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  const [isAdding, setAdding] = useState(false);
  const [addedCount, setAddedCount] = useState(0);
  // Works on the latest map, not on the one from the last rendering. If bea and cleo are added
  // elsewhere at the same moment, ann, bea and cleo shrink to ann and cleo, then to ann. Somebody
  // who isn't picked gives back the same map.
  const drop = (id: string) => setPicked((latest) => (latest[id] ? withoutKey(latest, id) : latest));
  // During the request events are ignored, since they may tell of this very addition; its answer
  // then decides who stays picked.
  useNewMembers(channelId, (id) => !isAdding && drop(id)); // several may come before the next rendering
  async function add() {
    // The picks are fixed here for the whole run: the request, the count and the remaining picks
    // all refer to this list.
    const users = Object.entries(picked);
    if (isAdding || !users.length) return;
    setAdding(true);
    // `left` has the same form as `picked`: those of the list whose IDs the answer names as not
    // added.
    const { error, left } = await unsaved.save(async () => {
      const answer = await addMembersToChannel(serverUrl, channelId, { userIds: users.map(([id]) => id) });
      return { error: answer.error, left: Object.fromEntries(users.filter(([id]) => answer.notAdded.includes(id))) };
    });
    // With ann and bea picked and ann refused, `left` holds ann and the count grows by 2 - 1 = 1.
    // If both are refused, it grows by 0 and the list isn't mounted again.
    if (error) {
      setAdding(false);
      setPicked(left);
      setAddedCount(addedCount + users.length - Object.keys(left).length);
      // The request can outlast the screen, and an alert about it would then come up over
      // something else.
      if (unsaved.isOpen()) alertErrorWithFallback(intl, error, { title: ADD, fallback: NOT_ADDED });
      return;
    }
    // A screen that is no longer in front isn't closed from here. Otherwise the snack bar waits
    // until the modal has gone.
    if (isInFront()) await close();
    await showAddChannelMembersSnackbar(users.length);
  }
  return { isAdding, addedCount, add };
}

/** Calls `onAdded` for each person whom anybody adds to the channel. */
function useNewMembers(channelId: string, onAdded: (userId: string) => void) {
  const serverUrl = useServerUrl();
  // Calls the newest `onAdded`, which knows the current `isAdding`, without subscribing again at
  // each rendering.
  const tell = useEffectEvent(onAdded);
  useEffect(() => {
    const subscription = DeviceEvents.addListener(Events.CHANNEL_MEMBER_CHANGED, ({ userId, isMember, ...changed }) => {
      // The event also reports people who leave, as well as other channels and servers, and all of
      // these are passed over.
      if (isMember && changed.serverUrl === serverUrl && changed.channelId === channelId) tell(userId);
    });
    return () => subscription.remove();
  }, [serverUrl, channelId]);
}

/**
 * Serves as the label of the button and as the title of the alert.
 */
const ADD = { id: t('channel_add_members.add_members.button'), defaultMessage: 'Add Members' };
const NOBODY_LEFT = {
  id: t('channel_add_members.nobody_left'),
  defaultMessage: 'Everyone is already a member.',
};
const NOT_ADDED = {
  id: t('mobile.channel_add_members.error'),
  defaultMessage: 'There has been an error and we could not add those users to the channel.',
};

/**
 * `adding` is opaque and covers the whole screen, so the list can be loaded anew behind it unseen.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
  empty: { ...typography('Body', 200), color: centerChannelColor, margin: 32, textAlign: 'center' },
  adding: { backgroundColor: centerChannelBg, inset: 0, justifyContent: 'center', position: 'absolute' },
}));
