import type { Glyph } from '@platform/navigation/screen_options';
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { focusFrontScreen } from '@platform/navigation/use_returning_focus';
import { useCallback, useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, View } from 'react-native';
import { distinctUntilChanged, map, switchMap } from 'rxjs';
import { joinChannel } from '@/actions/remote/channel_membership';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { Loading } from '@/components/Loading';
import { SearchBar } from '@/components/search/SearchBar';
import { Permissions, Screens } from '@/constants';
import { columnMargin } from '@/constants/view';
import { queryAllMyChannel } from '@/database/queries/channel';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { queryRolesByNames } from '@/database/queries/role_rows';
import { observeCurrentTeamId } from '@/database/queries/system';
import { observeCurrentUserRoles } from '@/database/queries/user';
import { useTopBarAction } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { buildNavigationButton, dismissModal, goToScreen, setButtons } from '@/navigation/navigation';
import { getKeyboardAppearanceFromTheme, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiChannel } from '@/types/channel';
import { alertNotJoined } from '@/utils/alerts';
import { changeOpacity } from '@/utils/theme/color';
import { hasPermission } from '@/utils/user/role';
import { membershipsToIdSet } from '@/utils/values';
import { ChannelDropdown } from './ChannelDropdown';
import { ChannelList } from './ChannelList';
import { useBrowsing } from './use_browsing';

const CLOSE = 'close-browse-channels';
const CREATE = 'create-pub-channel';

interface Props {
  componentId: string;
  /** The cross that closes the screen, in the colour of the top bar's text. */
  closeButton?: Glyph;
  currentTeamId: string;
  /** Ids of the channels that the user is in. */
  joined: ReadonlySet<string>;
  canCreateChannels: boolean;
  canShowArchivedChannels: boolean;
  sharedChannelsEnabled: boolean;
}

function BrowseChannelsView({ componentId, currentTeamId, joined, ...props }: Props) {
  const { canShowArchivedChannels, sharedChannelsEnabled } = props;
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const close = useCallback(() => {
    Keyboard.dismiss();
    return dismissModal({ componentId });
  }, [componentId]);
  const { isJoining, join } = useJoining(currentTeamId, close);
  useTopBar({ ...props, componentId, isJoining, close });
  const { kind, setKind, search, term, ...list } = useBrowsing(currentTeamId, joined);

  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      <View inert={isJoining} style={styles.screen}>
        <SearchBar
          autoCapitalize="none"
          containerStyle={styles.searchBar}
          keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
          onChangeText={search}
          onSubmitEditing={() => search(term)}
          placeholderTextColor={changeOpacity(theme.centerChannelColor, 0.5)}
          testID="browse_channels.search_bar"
          value={term}
        />
        {(canShowArchivedChannels || sharedChannelsEnabled) && (
          <ChannelDropdown
            canShowArchivedChannels={canShowArchivedChannels}
            onPress={setKind}
            sharedChannelsEnabled={sharedChannelsEnabled}
            typeOfChannels={kind}
          />
        )}
        <ChannelList {...list} key={kind} onSelectChannel={join} term={term} />
      </View>
      {isJoining && <Loading containerStyle={styles.joining} size="large" themeColor="buttonBg" />}
    </View>
  );
}

/** Joins a channel, closes this screen and opens the channel. */
function useJoining(teamId: string, close: () => Promise<void>) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  const [isJoining, setJoining] = useState(false);
  const join = async (channel: ApiChannel) => {
    setJoining(true);
    const { error } = await joinChannel(serverUrl, teamId, { channelId: channel.id, channelName: '' });
    if (error) alertNotJoined(intl, error, channel.display_name);
    if (error || !isInFront()) return setJoining(false);
    void switchToChannelById(serverUrl, channel.id, { teamId });
    await close();
    focusFrontScreen();
  };
  return { isJoining, join };
}

interface TopBar extends Pick<Props, 'componentId' | 'closeButton' | 'canCreateChannels'> {
  isJoining: boolean;
  close: () => Promise<void>;
}

function useTopBar({ componentId, closeButton, canCreateChannels, isJoining, close }: TopBar) {
  const { formatMessage } = useIntl();
  const closeLabel = formatMessage({ id: t('channel_info.close'), defaultMessage: 'Close' });
  useEffect(() => {
    setButtons(componentId, {
      leftButtons: [
        buildNavigationButton(CLOSE, 'close.browse_channels.button', { icon: closeButton, text: closeLabel }),
      ],
    });
  }, [componentId, closeButton, closeLabel]);

  const openCreation = () => {
    const title = formatMessage({ id: t('mobile.create_channel.title'), defaultMessage: 'New channel' });
    void goToScreen(Screens.CREATE_OR_EDIT_CHANNEL, title);
  };
  useTopBarAction(componentId, {
    id: CREATE,
    testID: 'browse_channels.create.button',
    text: formatMessage({ id: t('mobile.create_channel'), defaultMessage: 'Create' }),
    onPress: openCreation,
    enabled: !isJoining,
    isShown: canCreateChannels,
  });
  useModalClosing({ componentId, closeButtonId: CLOSE }, close);
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  screen: { flex: 1 },
  searchBar: { marginHorizontal: columnMargin(12), marginTop: 12 },
  joining: {
    alignItems: 'center',
    backgroundColor: centerChannelBg,
    bottom: 0,
    justifyContent: 'center',
    left: 0,
    position: 'absolute',
    right: 0,
    top: 0,
  },
}));

/** The channels of the current team that the user may join. */
export const BrowseChannels = withObservables([], ({ database }) => ({
  canCreateChannels: observeCurrentUserRoles(database).pipe(
    switchMap((roles = '') => queryRolesByNames(database, roles.split(' ')).observeWithColumns(['permissions'])),
    map((roles) => hasPermission(roles, Permissions.CREATE_PUBLIC_CHANNEL)),
    distinctUntilChanged(),
  ),
  canShowArchivedChannels: observeConfigBooleanValue(database, 'ExperimentalViewArchivedChannels'),
  currentTeamId: observeCurrentTeamId(database).pipe(distinctUntilChanged()),
  joined: queryAllMyChannel(database).observe().pipe(map(membershipsToIdSet)),
  sharedChannelsEnabled: observeConfigBooleanValue(database, 'ExperimentalSharedChannels'),
}))(BrowseChannelsView);
