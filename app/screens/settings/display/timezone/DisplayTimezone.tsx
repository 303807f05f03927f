/*
 * Lets the user follow the device's time zone or choose a fixed one. The view is drawn from the
 * stored setting alone, and each change writes all three of its fields in one save. Turning the
 * switch off reveals a row that opens the list of zones, and the list reports its result through a
 * callback passed along with the navigation.
 */
import { useIntl } from 'react-intl';
import { map } from 'rxjs';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { SettingOption } from '@/components/setting/SettingOption';
import { Screens } from '@/constants';
import { observeCurrentUser } from '@/database/queries/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { goToScreen } from '@/navigation/navigation';
import { SettingSwitch } from '@/screens/settings/SettingSwitch';
import { saveUserSettings } from '@/screens/settings/save_user_settings';
import { TITLES } from '@/screens/settings/titles';
import type { ApiUser } from '@/types/user';
import { getDeviceTimezone } from '@/utils/time/time_zone';
import { getTimezoneRegion, getUserTimezoneProps } from '@/utils/user/user';
import { ensureString } from '@/utils/values';

interface Props {
  stored: ReturnType<typeof getUserTimezoneProps>;
}

const AUTOMATIC = { id: t('settings_display.timezone.automatically'), defaultMessage: 'Set automatically' };
const OFF = { id: t('settings_display.timezone.off'), defaultMessage: 'Off' };
const CHANGE = { id: t('settings_display.timezone.manual'), defaultMessage: 'Change timezone' };

function DisplayTimezoneView({ stored }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // A boolean here, while the saved form is text; hence the `String(isOn)` and 'false' in the
  // saves below.
  const isAutomatic = stored.useAutomaticTimezone;
  const automaticTimezone = ensureString(stored.automaticTimezone);
  const manualTimezone = ensureString(stored.manualTimezone);

  const save = (timezone: ApiUser['timezone']) => saveUserSettings(serverUrl, TITLES.timezone, { timezone });
  // Records the device's zone whether the switch goes on or off and carries the manual one over,
  // so that turning the switch on and off again does not lose it.
  const updateAutomaticTimezone = (isOn: boolean) =>
    save({ useAutomaticTimezone: String(isOn), automaticTimezone: getDeviceTimezone(), manualTimezone });
  // A chosen zone ends the automatic mode and clears the automatic zone. The list also calls this
  // when it is left by the hardware back button, with the zone it was opened with.
  const updateManualTimezone = (name: string) =>
    save({ useAutomaticTimezone: 'false', automaticTimezone: '', manualTimezone: name });
  // Guards against a second copy of the list. Without a manual zone the list opens at the
  // automatic one, which is the device's if the switch has just been turned off.
  const openList = usePreventDoubleTap(() =>
    goToScreen(Screens.SETTINGS_DISPLAY_TIMEZONE_SELECT, intl.formatMessage(TITLES.selectTimezone), {
      passProps: {
        currentTimezone: manualTimezone || automaticTimezone,
        onBack: updateManualTimezone,
      },
    }),
  );
  return (
    <SettingContainer testID="timezone_display_settings">
      <SettingSwitch
        description={isAutomatic ? getTimezoneRegion(automaticTimezone) : intl.formatMessage(OFF)}
        isOn={isAutomatic}
        label={intl.formatMessage(AUTOMATIC)}
        onChange={updateAutomaticTimezone}
      />
      {!isAutomatic && (
        <SettingOption
          action={openList}
          info={getTimezoneRegion(manualTimezone)}
          label={intl.formatMessage(CHANGE)}
          type="arrow"
        />
      )}
    </SettingContainer>
  );
}

/**
 * Observed, so the switch and the region follow the user's record once a save has changed it.
 */
export const DisplayTimezone = withObservables([], ({ database }) => ({
  stored: observeCurrentUser(database).pipe(map(getUserTimezoneProps)),
}))(DisplayTimezoneView);
