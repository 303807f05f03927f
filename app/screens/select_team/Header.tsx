import { useRef } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { logout } from '@/actions/remote/logout';
import { dimsOnPress } from '@/components/press_feedback';
import { Servers, type ServersHandle } from '@/components/server_list/Servers';
import { useHasServerList } from '@/components/server_list/use_has_server_list';
import { useServerDisplayName, useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { alertServerLogout } from '@/utils/server/server';
import { changeOpacity } from '@/utils/theme/color';

/** The server's name, and the buttons for changing the server and logging out. */
export function Header() {
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  const serverName = useServerDisplayName();
  const serverUrl = useServerUrl();
  const hasOtherServers = useHasServerList();
  const servers = useRef<ServersHandle>(null);
  const name = (
    <Text numberOfLines={1} style={styles.text} testID="select_team.server_display_name">
      {serverName}
    </Text>
  );
  const askToLogOut = () => alertServerLogout(serverName, () => void logout(serverUrl, { intl }), intl);
  return (
    <View>
      {hasOtherServers && <Servers ref={servers} />}
      <View style={[styles.row, hasOtherServers && styles.besideIcon]}>
        {hasOtherServers ? (
          <Pressable role="button" onPress={() => servers.current?.openServers()} style={dimsOnPress(styles.name)}>
            {name}
          </Pressable>
        ) : (
          <View style={styles.name}>{name}</View>
        )}
        <Pressable role="button" onPress={askToLogOut} style={dimsOnPress(styles.logout)} testID="select_team.logout">
          <Text style={styles.text}>{intl.formatMessage({ id: t('account.logout'), defaultMessage: 'Log out' })}</Text>
        </Pressable>
      </View>
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarText }) => ({
  row: { flexDirection: 'row', height: 40, marginLeft: 24, marginRight: 24, marginTop: 10 },
  besideIcon: { marginLeft: 66 },
  name: { flex: 1, justifyContent: 'center' },
  logout: { justifyContent: 'center', paddingLeft: 12 },
  text: { ...typography('Body', 100, 'SemiBold'), color: changeOpacity(sidebarText, 0.64) },
}));
