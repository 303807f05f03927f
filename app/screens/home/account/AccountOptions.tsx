/*
 * Lists the rows of the account tab: presence, custom status, profile, settings and logging out.
 * The first two show the user's data and come from files of their own, while the others only lead
 * somewhere. Each handler made here is wrapped against double taps, since a second press would
 * open the same screen or question twice. Where a screen appears depends on the row: the profile
 * may open in the pane beside the tab, the settings always go to a modal.
 */
import { Navigation } from '@platform/navigation/navigation';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { logout } from '@/actions/remote/logout';
import { OptionItem } from '@/components/option/OptionItem';
import { Screens } from '@/constants';
import type { UserModel } from '@/database/models/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerDisplayName, useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { showModal } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { alertServerLogout } from '@/utils/server/server';
import { changeOpacity } from '@/utils/theme/color';
import { openBesideAccount } from './AccountTabletView';
import { CustomStatus } from './CustomStatus';
import { UserStatus } from './UserStatus';

interface Props {
  user: UserModel;
  enableCustomUserStatuses: boolean;
}

/**
 * The user is passed on only to the two status rows. Without custom statuses that row is not
 * mounted at all, so it listens for no failures either.
 */
export function AccountOptions({ user, enableCustomUserStatuses }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.panel}>
      <UserStatus currentUser={user} />
      {enableCustomUserStatuses && <CustomStatus currentUser={user} />}
      <View style={styles.divider} />
      <YourProfile />
      <Settings />
      <View style={styles.divider} />
      <LogOut />
    </View>
  );
}

function YourProfile() {
  const { formatMessage } = useIntl();
  // The heading of the opened screen and the label of the row are separate messages, so a
  // translation may word them differently.
  const title = formatMessage({ id: t('mobile.screen.your_profile'), defaultMessage: 'Your Profile' });
  return (
    <OptionItem
      type="default"
      icon="account-outline"
      label={formatMessage({ id: t('account.your_profile'), defaultMessage: 'Your Profile' })}
      action={usePreventDoubleTap(() => openBesideAccount(Screens.EDIT_PROFILE, title))}
      testID="account.your_profile.option"
    />
  );
}

function Settings() {
  const { formatMessage } = useIntl();
  // Handed to the modal as its title; the row has its own message below.
  const title = formatMessage({ id: t('mobile.screen.settings'), defaultMessage: 'Settings' });
  return (
    <OptionItem
      type="default"
      icon="settings-outline"
      label={formatMessage({ id: t('account.settings'), defaultMessage: 'Settings' })}
      action={usePreventDoubleTap(() => showModal(Screens.SETTINGS, title))}
      testID="account.settings.option"
    />
  );
}

function LogOut() {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const serverName = useServerDisplayName();
  // The link is dropped as soon as the row is pressed, before the question is answered. Logging
  // out itself happens only in the callback, once `alertServerLogout` calls it.
  const ask = usePreventDoubleTap(() => {
    Navigation.updateProps(Screens.HOME, { extra: undefined }); // or the next server would follow the same link
    alertServerLogout(serverName, () => void logout(serverUrl, { intl }), intl);
  });
  return (
    <OptionItem
      type="default"
      icon="exit-to-app"
      destructive
      label={intl.formatMessage({ id: t('account.logout'), defaultMessage: 'Log out' })}
      description={intl.formatMessage(
        { id: t('account.logout_from'), defaultMessage: 'Log out of {serverName}' },
        { serverName },
      )}
      action={ask}
      testID="account.logout.option"
    />
  );
}

/**
 * `flexGrow` stretches the panel over the height that the user's picture and names leave free, so
 * no strip of the sidebar's colour shows beneath the last row.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  panel: {
    backgroundColor: centerChannelBg,
    borderTopLeftRadius: 12,
    borderTopRightRadius: 12,
    flexGrow: 1,
    paddingHorizontal: 20,
    paddingVertical: 12,
  },
  divider: { backgroundColor: changeOpacity(centerChannelColor, 0.12), height: 1, marginVertical: 8 },
}));
