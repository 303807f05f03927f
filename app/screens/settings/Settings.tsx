import { Platform } from '@platform/react_native/platform';
import { useLayoutEffect } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { handleGotoLocation } from '@/actions/remote/command';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { Screens } from '@/constants';
import { observeConfigValue } from '@/database/queries/config';
import { useNavButtonPressed } from '@/hooks/navigation';
import { useServerDisplayName, useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { dismissModal, goToScreen, setButtons } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { isValidUrl } from '@/utils/url/url';
import { ReportProblem } from './ReportProblem';
import { SettingItem } from './SettingItem';
import { TITLES } from './titles';

const CLOSE_BUTTON_ID = 'close-settings';

interface Props {
  componentId: string;
  helpLink?: string;
  siteName?: string;
}

function SettingsView({ componentId, helpLink = '', siteName }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const displayName = useServerDisplayName();
  const styles = getStyleSheet(useTheme());
  useCloseButton(componentId);

  const appTitle = siteName || displayName;
  const about = intl.formatMessage(TITLES.about, { appTitle });
  return (
    <SettingContainer testID="settings">
      <SettingItem
        optionName="notification"
        onPress={() => goToScreen(Screens.SETTINGS_NOTIFICATION, intl.formatMessage(TITLES.notifications))}
      />
      <SettingItem
        optionName="display"
        onPress={() => goToScreen(Screens.SETTINGS_DISPLAY, intl.formatMessage(TITLES.display))}
      />
      <SettingItem
        optionName="advanced_settings"
        onPress={() => goToScreen(Screens.SETTINGS_ADVANCED, intl.formatMessage(TITLES.advanced))}
      />
      <SettingItem optionName="about" label={about} onPress={() => goToScreen(Screens.ABOUT, about)} />
      {Platform.OS === 'android' && <View style={styles.line} />}
      {isValidUrl(helpLink) && (
        <SettingItem optionName="help" isLink onPress={() => handleGotoLocation(serverUrl, intl, helpLink)} />
      )}
      <ReportProblem siteName={appTitle} />
    </SettingContainer>
  );
}

function useCloseButton(componentId: string) {
  const { centerChannelColor } = useTheme();
  useLayoutEffect(() => {
    setButtons(componentId, { leftButtons: [closeButton(CLOSE_BUTTON_ID, centerChannelColor)] });
  }, [componentId, centerChannelColor]);
  useNavButtonPressed(CLOSE_BUTTON_ID, componentId, { callback: () => dismissModal({ componentId }), values: [] });
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  line: {
    alignSelf: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    height: 1,
    marginVertical: 8,
    width: '91%',
  },
}));

export const Settings = withObservables([], ({ database }) => ({
  helpLink: observeConfigValue(database, 'HelpLink'),
  siteName: observeConfigValue(database, 'SiteName'),
}))(SettingsView);
