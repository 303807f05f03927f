/*
 * Lets the user switch the ringing for calls on or off and pick a ringtone, which is played as a
 * preview. Each press is saved at once, and the selected values come back through the observed
 * notify props. What is being played is kept apart from that in `played`, which drives the preview
 * effect.
 */
import { startRingtone, stopRingtone } from '@platform/calls/ringtone';
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { Calls, Ringtone } from '@/constants/calls';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { type Choice, SettingChoices } from '@/screens/settings/SettingChoices';
import { SettingSwitch } from '@/screens/settings/SettingSwitch';
import { saveUserSettings } from '@/screens/settings/save_user_settings';
import { TITLES } from '@/screens/settings/titles';
import { useTheme } from '@/theme/theme_context';
import type { UserNotifyProps } from '@/types/user';
import { changeOpacity } from '@/utils/theme/color';
import { observeNotifyProps, ringsForCalls } from './notify_state';

interface Props {
  notifyProps: UserNotifyProps;
}

const ENABLE = {
  id: t('notification_settings.calls.enable_sound'),
  defaultMessage: 'Notification sound for incoming calls',
};
const FOOTER = {
  id: t('notification_settings.calls.callsInfo'),
  defaultMessage: 'Note: silent mode must be off to hear the ringtone preview.',
};
const RINGTONES: Choice[] = [
  { value: Ringtone.Dynamic, label: { id: t('notification_settings.calls.dynamic'), defaultMessage: 'Dynamic' } },
  { value: Ringtone.Calm, label: { id: t('notification_settings.calls.calm'), defaultMessage: 'Calm' } },
  { value: Ringtone.Urgent, label: { id: t('notification_settings.calls.urgent'), defaultMessage: 'Urgent' } },
  { value: Ringtone.Cheerful, label: { id: t('notification_settings.calls.cheerful'), defaultMessage: 'Cheerful' } },
];

function NotificationCallView({ notifyProps }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();
  const rings = ringsForCalls(notifyProps);
  // The setting for mobile goes before the general one, and the default comes last. An empty text
  // counts as not set.
  const ringtone =
    notifyProps.calls_mobile_notification_sound || notifyProps.calls_notification_sound || Calls.RINGTONE_DEFAULT;
  // Undefined means silence. It doesn't start with the stored ringtone, so opening the screen
  // plays nothing.
  const [played, setPlayed] = useState<string>();
  usePreview(played);

  const save = (notify_props: UserNotifyProps) => saveUserSettings(serverUrl, TITLES.call, { notify_props });
  // Switching also ends the preview: the choices disappear when ringing is off, but the effect
  // belongs to this view and would play on.
  function switchRinging(isOn: boolean) {
    save({ calls_mobile_sound: String(isOn) });
    setPlayed(undefined);
  }
  // Pressing the ringtone that plays stops it, and a further press starts it again: from
  // undefined, three presses on Urgent give Urgent, undefined, Urgent. The choice is saved each
  // time.
  function select(pressed: string) {
    save({ calls_mobile_notification_sound: pressed });
    setPlayed(pressed === played ? undefined : pressed);
  }
  return (
    <SettingContainer testID="call_notification_settings">
      <SettingSwitch label={intl.formatMessage(ENABLE)} isOn={rings} onChange={switchRinging} />
      {rings && (
        <SettingBlock footerText={FOOTER}>
          <SettingChoices
            choices={RINGTONES}
            icon="volume-high"
            iconColor={changeOpacity(theme.centerChannelColor, 0.56)}
            onSelect={select}
            selected={ringtone}
          />
        </SettingBlock>
      )}
    </SettingContainer>
  );
}

/** Plays the ringtone until it changes or the screen closes. */
function usePreview(ringtone: string | undefined) {
  // React runs the cleanup before the effect for the next ringtone and when the view unmounts, so
  // the old sound is stopped before a new one starts. Without a ringtone there is no cleanup, and
  // stopRingtone isn't called for nothing.
  useEffect(() => {
    if (!ringtone) return;
    startRingtone(`calls_${ringtone.toLowerCase()}`, Calls.RINGTONE_VIBRATE_PATTERN);
    return () => stopRingtone();
  }, [ringtone]);
}

export const NotificationCall = withObservables([], ({ database }) => ({
  notifyProps: observeNotifyProps(database),
}))(NotificationCallView);
