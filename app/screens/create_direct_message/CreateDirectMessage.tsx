import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, View, type ViewInstance } from 'react-native';
import { map } from 'rxjs';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { SelectedUsers } from '@/components/user_list/SelectedUsers';
import { ServerUserList } from '@/components/user_list/ServerUserList';
import { UserSearchBar } from '@/components/user_list/UserSearchBar';
import { General, Tutorial } from '@/constants';
import { observeTutorialWatched } from '@/database/queries/app/global';
import { observeConfigValue } from '@/database/queries/config';
import { observeCurrentTeamId, observeCurrentUserId } from '@/database/queries/system';
import { observeTeammateNameDisplay } from '@/database/queries/user';
import { useKeyboardOverlap } from '@/hooks/keyboard';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal, setButtons } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { useConversation } from './use_conversation';
import { useSelection } from './use_selection';
import { useUserSources } from './use_user_sources';

const CLOSE = 'close-dms';
const { MAX_USERS_IN_GM, RESTRICT_DIRECT_MESSAGE_ANY } = General;

interface Props {
  componentId: string;
  currentUserId: string;
  currentTeamId: string;
  teammateNameDisplay: string;
  tutorialWatched: boolean;
  /** Whether users may only write to members of the current team. */
  restrictDirectMessage: boolean;
}

function CreateDirectMessageView({ componentId, currentUserId, teammateNameDisplay, ...props }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const screen = useRef<ViewInstance>(null);
  const [height, setHeight] = useState(0);
  const keyboardOverlap = useKeyboardOverlap(screen, height);
  const [term, setTerm] = useState('');
  const teamId = props.restrictDirectMessage ? props.currentTeamId : '';
  const { selection, toggle, remove, showToast, setShowToast, discard } = useSelection(
    componentId,
    `direct message ${teamId}`,
  );
  const close = useClosing(componentId, discard);
  const { isStarting, start } = useConversation(teammateNameDisplay, { discard, close });
  const sources = useUserSources({ teamId, omittedId: Object.keys(selection).length ? currentUserId : '' });

  return (
    <View
      ref={screen}
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      style={styles.screen}
    >
      <View inert={isStarting} style={styles.screen}>
        <UserSearchBar onChangeText={setTerm} testID="create_direct_message.search_bar" value={term} />
        <ServerUserList
          {...sources}
          currentUserId={currentUserId}
          handleSelectProfile={(user) => {
            if (user.id === currentUserId) return start([user]);
            setTerm('');
            toggle(user);
          }}
          maxSelected={MAX_USERS_IN_GM}
          renderFailure={(retry) => <ServerLoadError isOnCenterBg onRetry={retry} />}
          selectedIds={selection}
          term={term}
          testID="create_direct_message.user_list"
          tutorialWatched={props.tutorialWatched}
        />
        <SelectedUsers
          buttonIcon="forum-outline"
          buttonText={formatMessage(START)}
          keyboardOverlap={keyboardOverlap}
          maxUsers={MAX_USERS_IN_GM}
          onPress={() => start(Object.values(selection))}
          onRemove={remove}
          selectedIds={selection}
          setShowToast={setShowToast}
          showToast={showToast}
          teammateNameDisplay={teammateNameDisplay}
          testID="create_direct_message"
          toastIcon="check"
          toastMessage={formatMessage(LIMIT_REACHED, { maxCount: MAX_USERS_IN_GM })}
        />
      </View>
      {isStarting && <Loading containerStyle={styles.starting} size="large" themeColor="centerChannelColor" />}
    </View>
  );
}

function useClosing(componentId: string, discard: () => void) {
  const { sidebarHeaderTextColor } = useTheme();
  const close = () => {
    Keyboard.dismiss();
    discard();
    return dismissModal({ componentId });
  };
  useEffect(() => {
    setButtons(componentId, { leftButtons: [closeButton(CLOSE, sidebarHeaderTextColor)] });
  }, [componentId, sidebarHeaderTextColor]);
  useModalClosing({ componentId, closeButtonId: CLOSE }, close);
  return close;
}

const START = { id: t('mobile.create_direct_message.start'), defaultMessage: 'Start Conversation' };
const LIMIT_REACHED = {
  id: t('mobile.create_direct_message.max_limit_reached'),
  defaultMessage: 'Group messages are limited to {maxCount} members',
};

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  screen: { flex: 1 },
  starting: {
    alignItems: 'center',
    backgroundColor: centerChannelBg,
    bottom: 0,
    left: 0,
    paddingTop: 24,
    position: 'absolute',
    right: 0,
    top: 0,
  },
}));

/** Picks one or more people, and opens the direct or group message with them. */
export const CreateDirectMessage = withObservables([], ({ database }) => ({
  currentTeamId: observeCurrentTeamId(database),
  currentUserId: observeCurrentUserId(database),
  restrictDirectMessage: observeConfigValue(database, 'RestrictDirectMessage').pipe(
    map((value) => value !== RESTRICT_DIRECT_MESSAGE_ANY),
  ),
  teammateNameDisplay: observeTeammateNameDisplay(database),
  tutorialWatched: observeTutorialWatched(Tutorial.PROFILE_LONG_PRESS),
}))(CreateDirectMessageView);
