/*
 * Lets the user switch automatic replies on or off and write their text, and saves both on leaving
 * instead of with each press. The fields show the stored values with `entered` laid over them, and
 * `entered` may start with values that were left behind earlier. Each press or key goes through
 * `enter`, which also fixes the baseline in `saved` the first time. On leaving, `save` compares
 * the form with that baseline, sends what differs, and then has the user's status fetched.
 */
import { useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet } from 'react-native';
import { fetchStatusInBatch } from '@/actions/remote/status';
import { FloatingTextInput } from '@/components/form/FloatingTextInput';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { observeCurrentUserId } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { useSaveOnLeaving } from '@/screens/settings/leaving';
import { SettingSwitch } from '@/screens/settings/SettingSwitch';
import { saveUserSettings } from '@/screens/settings/save_user_settings';
import { TITLES } from '@/screens/settings/titles';
import { getKeyboardAppearanceFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { UserNotifyProps } from '@/types/user';
import { readTexts } from '@/utils/values';
import { observeIsAutoResponding, observeNotifyProps } from './notify_state';

const FORM = 'automatic reply';

interface Props {
  componentId: string;
  currentUserId: string;
  isAutoResponding: boolean;
  notifyProps: UserNotifyProps;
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

function NotificationAutoResponderView(props: Props) {
  const { componentId, currentUserId, isAutoResponding, notifyProps } = props;
  const intl = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();
  // The switch comes from the observed state and is made a text, since the notify props hold
  // 'true' and 'false' as texts. An empty or absent message falls back to the translated default,
  // so the field starts with a usable reply.
  const stored = {
    auto_responder_active: String(isAutoResponding),
    auto_responder_message: notifyProps.auto_responder_message || intl.formatMessage(DEFAULT_MESSAGE),
  };
  // What was stored when the person began to enter something, and then what was last saved.
  const saved = useRef(stored);
  // Until something is entered, the form follows what another device sets.
  const [entered, setEntered] = useState(readTexts(useValuesLeftBehind(FORM)));
  // While `entered` is undefined, the spread adds nothing and the stored values show. Afterwards
  // it covers both keys.
  const edited = { ...stored, ...entered };
  const { auto_responder_active: active, auto_responder_message: message } = edited;
  const isEdited = active !== stored.auto_responder_active || message !== stored.auto_responder_message;
  const unsaved = useUnsavedForm(componentId, FORM, isEdited ? edited : undefined);

  // The baseline is taken at the first change and not when the screen opens, because the store may
  // have changed in between. `entered` receives the whole form and not just the change, so from
  // here on changes in the store no longer show.
  function enter(changes: Partial<typeof stored>) {
    if (!entered) saved.current = stored;
    setEntered({ ...edited, ...changes });
  }
  // A call doesn't mean that there is something to send: a switch that was turned on and off again
  // gives a new `entered`, but equals the baseline and returns early.
  async function save() {
    const isSwitched = active !== saved.current.auto_responder_active;
    if (!isSwitched && message === saved.current.auto_responder_message) return;
    // Another device may have pressed the switch meanwhile.
    const changes = isSwitched ? edited : { auto_responder_message: message };
    // Set before the await, so that leaving again while the request runs compares with what is
    // already being sent.
    saved.current = edited;
    await unsaved.save(() => saveUserSettings(serverUrl, TITLES.autoResponder, { notify_props: changes }));
    fetchStatusInBatch(serverUrl, currentUserId); // the server changes it with this setting
  }
  // `stored` is undefined because `entered` is too until something is entered. Looking at the
  // screen therefore never reaches `save`, while values left behind from earlier do on leaving.
  useSaveOnLeaving(entered, { stored: undefined, save });
  return (
    <SettingContainer testID="auto_responder_notification_settings">
      <SettingBlock footerText={FOOTER}>
        <SettingSwitch
          label={intl.formatMessage(ENABLE)}
          isOn={active === 'true'}
          onChange={(isOn) => enter({ auto_responder_active: String(isOn) })}
        />
        {active === 'true' && (
          <FloatingTextInput
            autoCapitalize="none"
            autoCorrect={false}
            containerStyle={styles.message}
            keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
            label={intl.formatMessage(MESSAGE)}
            multiline
            multilineInputHeight={154}
            onChangeText={(text) => enter({ auto_responder_message: text })}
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
