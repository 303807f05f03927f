/*
 * Lists the display settings, each with its present value, and opens the screen of the one that is
 * pressed. The values come from the database as observables, so a row follows a change made on its
 * own screen or elsewhere. Nothing is saved here. The rows for the theme and for collapsed threads
 * appear only where the user has such a choice; those for the clock and the time zone are
 * permanent.
 */
import { useIntl } from 'react-intl';
import { combineLatest, map } from 'rxjs';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { Preferences, Screens } from '@/constants';
import { observeAllowedThemesKeys, observeConfigBooleanValue } from '@/database/queries/config';
import { observeCRTUserPreferenceDisplay, observeIsCRTEnabled } from '@/database/queries/crt';
import { observeDisplayPreference } from '@/database/queries/preference';
import { observeCurrentUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { goToScreen } from '@/navigation/navigation';
import { SettingItem } from '@/screens/settings/SettingItem';
import { TITLES } from '@/screens/settings/titles';
import { useTheme } from '@/theme/theme_context';
import { CUSTOM_THEME, getThemeType } from '@/utils/theme/theme';
import { getUserTimezoneProps } from '@/utils/user/user';

interface Props {
  hasMilitaryTimeFormat: boolean;
  /**
   * The value that the row shows. Whether the row exists at all depends on the next field.
   */
  isCRTEnabled: boolean;
  isCRTSwitchEnabled: boolean;
  isThemeSwitchingEnabled: boolean;
  isTimezoneAutomatic: boolean;
}

const MILITARY = { id: t('display_settings.clock.military'), defaultMessage: '24-hour' };
const STANDARD = { id: t('display_settings.clock.standard'), defaultMessage: '12-hour' };
const AUTOMATIC = { id: t('display_settings.tz.auto'), defaultMessage: 'Auto' };
const MANUAL = { id: t('display_settings.tz.manual'), defaultMessage: 'Manual' };
const ON = { id: t('display_settings.crt.on'), defaultMessage: 'On' };
const OFF = { id: t('display_settings.crt.off'), defaultMessage: 'Off' };

function DisplayView(props: Props) {
  const { formatMessage } = useIntl();
  // The type doubles as the display name of a built-in theme and is shown untranslated. Only the
  // custom type is replaced by a translated title.
  const themeType = getThemeType(useTheme());
  return (
    <SettingContainer testID="display_settings">
      {props.isThemeSwitchingEnabled && (
        <SettingItem
          optionName="theme"
          info={themeType === CUSTOM_THEME ? formatMessage(TITLES.customTheme) : themeType}
          onPress={() => goToScreen(Screens.SETTINGS_DISPLAY_THEME, formatMessage(TITLES.theme))}
        />
      )}
      <SettingItem
        optionName="clock"
        info={formatMessage(props.hasMilitaryTimeFormat ? MILITARY : STANDARD)}
        onPress={() => goToScreen(Screens.SETTINGS_DISPLAY_CLOCK, formatMessage(TITLES.clock))}
      />
      <SettingItem
        optionName="timezone"
        info={formatMessage(props.isTimezoneAutomatic ? AUTOMATIC : MANUAL)}
        onPress={() => goToScreen(Screens.SETTINGS_DISPLAY_TIMEZONE, formatMessage(TITLES.timezone))}
      />
      {props.isCRTSwitchEnabled && (
        <SettingItem
          optionName="crt"
          info={formatMessage(props.isCRTEnabled ? ON : OFF)}
          onPress={() => goToScreen(Screens.SETTINGS_DISPLAY_CRT, formatMessage(TITLES.crt))}
        />
      )}
    </SettingContainer>
  );
}

/**
 * The theme row needs both the configuration flag and at least two allowed themes: with a single
 * key there would be nothing to choose. `combineLatest` emits once both sources have a value and
 * again when either changes. Without a stored clock preference the default of false applies, and
 * the row says 12-hour.
 */
export const Display = withObservables([], ({ database }) => ({
  hasMilitaryTimeFormat: observeDisplayPreference(database, Preferences.USE_MILITARY_TIME, { defaultValue: false }),
  isCRTEnabled: observeIsCRTEnabled(database),
  isCRTSwitchEnabled: observeCRTUserPreferenceDisplay(database),
  isThemeSwitchingEnabled: combineLatest([
    observeConfigBooleanValue(database, 'EnableThemeSelection'),
    observeAllowedThemesKeys(database),
  ]).pipe(map(([isEnabled, keys]) => isEnabled && keys.length > 1)),
  isTimezoneAutomatic: observeCurrentUser(database).pipe(
    map((user) => getUserTimezoneProps(user).useAutomaticTimezone),
  ),
}))(DisplayView);
