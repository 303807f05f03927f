import { useRef } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, View } from 'react-native';
import { FloatingTextInput, type FloatingTextInputHandle } from '@/components/form/FloatingTextInput';
import { FormattedText } from '@/components/formatted/FormattedText';
import { SubmitButton } from '@/components/sign_in/SubmitButton';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  url: string;
  urlError?: string;
  onUrlChange: (url: string) => void;
  isUrlLocked: boolean;
  name: string;
  nameError?: string;
  onNameChange: (name: string) => void;
  autoFocus: boolean;
  disabled: boolean;
  isConnecting: boolean;
  onConnect: () => void;
}

export function ServerForm({ url, urlError, name, nameError, isConnecting, onConnect, ...props }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const intl = useIntl();
  const nameField = useRef<FloatingTextInputHandle>(null);
  const connect = () => {
    if (Keyboard.isVisible()) Keyboard.dismiss();
    onConnect();
  };
  return (
    <View>
      <FloatingTextInput
        autoCapitalize="none"
        autoCorrect={false}
        autoFocus={props.autoFocus}
        containerStyle={styles.url}
        editable={!props.isUrlLocked}
        error={urlError}
        keyboardType="url"
        label={intl.formatMessage({
          id: t('mobile.components.select_server_view.enterServerUrl'),
          defaultMessage: 'Enter Server URL',
        })}
        onChangeText={props.onUrlChange}
        onSubmitEditing={() => nameField.current?.focus()}
        returnKeyType="next"
        spellCheck={false}
        submitBehavior="submit"
        testID="server_form.server_url.input"
        theme={theme}
        value={url}
      />
      <FloatingTextInput
        ref={nameField}
        autoCapitalize="none"
        autoCorrect={false}
        error={nameError}
        label={intl.formatMessage({
          id: t('mobile.components.select_server_view.displayName'),
          defaultMessage: 'Display Name',
        })}
        onChangeText={props.onNameChange}
        onSubmitEditing={connect}
        returnKeyType="done"
        spellCheck={false}
        testID="server_form.server_display_name.input"
        theme={theme}
        value={name}
      />
      {!nameError && (
        <FormattedText
          id={t('mobile.components.select_server_view.displayHelp')}
          defaultMessage="Choose a display name for your server"
          style={styles.help}
        />
      )}
      <SubmitButton
        disabled={props.disabled}
        isBusy={isConnecting}
        onPress={connect}
        style={styles.button}
        testID="server_form.connect.button"
        text={intl.formatMessage(isConnecting ? CONNECTING : CONNECT)}
      />
    </View>
  );
}

const CONNECT = { id: t('mobile.components.select_server_view.connect'), defaultMessage: 'Connect' };
const CONNECTING = { id: t('mobile.components.select_server_view.connecting'), defaultMessage: 'Connecting' };

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  url: { marginBottom: 24 },
  help: { ...typography('Body', 75), color: changeOpacity(centerChannelColor, 0.64), marginTop: 8 },
  button: { marginTop: 32 },
}));
