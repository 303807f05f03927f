import { useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import { fetchStatusInBatch } from '@/actions/remote/status';
import { FloatingTextInput } from '@/components/form/FloatingTextInput';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { observeCurrentUserId } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { useSaveOnLeaving } from '@/screens/settings/leaving';
import { SettingSwitch } from '@/screens/settings/SettingSwitch';
import { saveUserSettings } from '@/screens/settings/save_user_settings';
import { TITLES } from '@/screens/settings/titles';
import { getKeyboardAppearanceFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiUserNotifyProps } from '@/types/user';
import { observeIsAutoResponding, observeNotifyProps } from './notify_state';

interface Props {
  currentUserId: string;
  isAutoResponding: boolean;
  notifyProps: ApiUserNotifyProps;
}

const ENABLE = { id: t('notification_settings.auto_responder.to.enable'), defaultMessage: 'Enable automatic replies' };
const MESSAGE = { id: t('notification_settings.auto_responder.message'), defaultMessage: 'Message' };
const DEFAULT_MESSAGE = {
  id: t('notification_settings.auto_responder.default_message'),
  defaultMessage: 'Hello, I am out of office and unable to respond to messages.',
};
const FOOTER = {
  id: t('notification_settings.auto_responder.footer.message'),
  defaultMessage:
    'Set a custom message that is automatically sent in response to direct messages, such as an out of office or vacation reply. Enabling this setting changes your status to Out of Office and disables notifications.',
};

function NotificationAutoResponderView({ currentUserId, isAutoResponding, notifyProps }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();
  const [isOn, setOn] = useState(isAutoResponding);
  const [message, setMessage] = useState(notifyProps.auto_responder_message || intl.formatMessage(DEFAULT_MESSAGE));

  useSaveOnLeaving([isOn, message], () => {
    const notify_props = { auto_responder_active: String(isOn), auto_responder_message: message };
    saveUserSettings(serverUrl, TITLES.autoResponder, { notify_props });
    fetchStatusInBatch(serverUrl, currentUserId); // the server changes it with this setting
  });
  return (
    <SettingContainer testID="auto_responder_notification_settings">
      <SettingBlock footerText={FOOTER}>
        <SettingSwitch label={intl.formatMessage(ENABLE)} isOn={isOn} onChange={setOn} />
        {isOn && (
          <FloatingTextInput
            autoCapitalize="none"
            autoCorrect={false}
            containerStyle={styles.message}
            keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
            label={intl.formatMessage(MESSAGE)}
            multiline
            multilineInputHeight={154}
            onChangeText={setMessage}
            placeholder={intl.formatMessage(MESSAGE)}
            theme={theme}
            value={message}
          />
        )}
      </SettingBlock>
    </SettingContainer>
  );
}

const styles = StyleSheet.create({ message: { marginHorizontal: 20, marginTop: 20 } });

export const NotificationAutoResponder = withObservables([], ({ database }) => ({
  currentUserId: observeCurrentUserId(database),
  isAutoResponding: observeIsAutoResponding(database),
  notifyProps: observeNotifyProps(database),
}))(NotificationAutoResponderView);
