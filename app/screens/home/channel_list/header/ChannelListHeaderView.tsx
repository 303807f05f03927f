/*
 * Draws the top of the channel list in one of two forms. With a team name it shows the team, the
 * server, the push warning, the loading ring and the plus button. Without one it shows the
 * server's name and a button to log out. The rights for the plus menu pass through untouched,
 * while the server's name and address come from context.
 */
import type { ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { logout } from '@/actions/remote/logout';
import { dimsOnPress } from '@/components/press_feedback';
import { HOME_PADDING } from '@/constants/view';
import { useServerDisplayName, useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { alertServerLogout } from '@/utils/server/server';
import { changeOpacity } from '@/utils/theme/color';
import { LoadingUnreads } from './LoadingUnreads';
import { PlusButton } from './PlusButton';
import type { PlusMenuProps } from './PlusMenu';
import { PushWarning } from './PushWarning';

/**
 * The three rights of the plus menu come in through `PlusMenuProps` and are handed on to
 * `PlusButton`.
 */
interface Props extends PlusMenuProps {
  /** The name of the current team. If it is empty, the header offers to log out instead. */
  displayName: string;
  pushProxyStatus: string;
  /** Whether to leave room for the button that opens the server list. */
  iconPad?: boolean;
  /**
   * If it is left out, the team name is plain text and not a button.
   */
  onHeaderPress?: () => void;
}

export function ChannelListHeaderView({ displayName, pushProxyStatus, iconPad = false, ...props }: Props) {
  const styles = getStyleSheet(useTheme());
  const serverName = useServerDisplayName();
  // The hooks above must stay ahead of this return, since React needs the same hooks in the same
  // order when a team appears or goes away.
  if (!displayName) {
    return (
      <View style={[styles.header, styles.withoutTeam, iconPad && styles.besideIcon]}>
        <Text numberOfLines={1} style={styles.onlyServer}>
          {serverName}
        </Text>
        <LogoutButton />
      </View>
    );
  }
  // Taking `onHeaderPress` out leaves just the three rights to spread into `PlusButton`.
  const { onHeaderPress, ...rights } = props;
  return (
    <View style={[styles.header, iconPad && styles.besideIcon]}>
      <View style={styles.names}>
        <TeamName onPress={onHeaderPress}>
          <Text role="heading" numberOfLines={2} style={styles.team} testID="channel_list_header.team_display_name">
            {displayName}
          </Text>
        </TeamName>
        <View style={styles.serverLine}>
          <Text numberOfLines={1} style={styles.server} testID="channel_list_header.server_display_name">
            {serverName}
          </Text>
          <PushWarning status={pushProxyStatus} />
          <LoadingUnreads />
        </View>
      </View>
      <PlusButton {...rights} />
    </View>
  );
}

/**
 * The wrapper is left out when there is nothing to press, so that assistive technology isn't told
 * of a button that does nothing.
 */
const TeamName = ({ onPress, children }: { onPress?: () => void; children: ReactNode }) =>
  onPress ? (
    <Pressable role="button" onPress={onPress} style={dimsOnPress()}>
      {children}
    </Pressable>
  ) : (
    children
  );

function LogoutButton() {
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  const serverName = useServerDisplayName();
  const serverUrl = useServerUrl();
  // A press asks first. Logging out is passed along as a callback, bound to the server whose
  // context this button stands in.
  const ask = () => alertServerLogout(serverName, () => void logout(serverUrl, { intl }), intl);
  return (
    <Pressable role="button" onPress={ask} style={dimsOnPress(styles.logout)} testID="channel_list_header.logout">
      <Text style={styles.logoutText}>
        {intl.formatMessage({ id: t('account.logout'), defaultMessage: 'Log out' })}
      </Text>
    </Pressable>
  );
}

/**
 * `marginLeft: 0` has to follow `HOME_PADDING` to override a margin from there, and `besideIcon`
 * comes later in the style array, so its 50 wins over the 0. The transition makes the header slide
 * between the two. The team's font size is 28px at a root size of 16px (1.75 * 16), and at 24px it
 * stops at 40px instead of reaching 42px. The server's name may shrink, which leaves room for the
 * warning and the ring beside it.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarHeaderTextColor, sidebarText }) => ({
  header: {
    ...HOME_PADDING,
    flexDirection: 'row',
    justifyContent: 'space-between',
    marginLeft: 0,
    transitionDuration: '350ms',
    transitionProperty: 'margin-left',
  },
  besideIcon: { marginLeft: 50 },

  names: { width: '85%' },
  // Grows with the chosen text size while a word fits a tablet's list.
  team: { ...typography('Heading', 700), color: sidebarHeaderTextColor, fontSize: 'min(1.75rem, 40px)' },
  serverLine: { alignItems: 'center', flexDirection: 'row' },
  server: { ...typography('Heading', 50), color: changeOpacity(sidebarText, 0.64), flexShrink: 1 },

  withoutTeam: { alignItems: 'center', height: 40 },
  onlyServer: { ...typography('Body', 100, 'SemiBold'), color: sidebarText, flex: 1 },
  logout: { justifyContent: 'center', minHeight: 40, paddingLeft: 12 },
  logoutText: { ...typography('Body', 100, 'SemiBold'), color: changeOpacity(sidebarText, 0.72) },
}));
