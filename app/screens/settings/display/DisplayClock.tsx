/*
 * Offers the 12-hour and the 24-hour clock and saves a choice as soon as it is made. The screen
 * holds no state of its own: the selected row comes from the stored preference, so it moves when
 * that preference changes.
 */
import { savePreference } from '@/actions/remote/preference';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { Preferences } from '@/constants';
import { observeDisplayPreference } from '@/database/queries/preference';
import { observeCurrentUserId } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { type Choice, SettingChoices } from '@/screens/settings/SettingChoices';

interface Props {
  currentUserId: string;
  hasMilitaryTimeFormat: boolean;
}

/**
 * The values are names within this screen and are not what gets stored. They must match the
 * strings used for `selected` and in `choose`.
 */
const CLOCKS: Choice[] = [
  {
    value: 'NORMAL',
    label: { id: t('settings_display.clock.standard'), defaultMessage: '12-hour clock' },
    description: { id: t('settings_display.clock.normal.desc'), defaultMessage: 'Example: 4:00 PM' },
  },
  {
    value: 'MILITARY',
    label: { id: t('settings_display.clock.mz'), defaultMessage: '24-hour clock' },
    description: { id: t('settings_display.clock.mz.desc'), defaultMessage: 'Example: 16:00' },
  },
];

function DisplayClockView({ currentUserId, hasMilitaryTimeFormat }: Props) {
  const serverUrl = useServerUrl();
  const choose = (clock: string) => {
    // Stored as the text 'true' or 'false': 'MILITARY' gives 'true', and 'NORMAL' gives 'false'.
    const preference = {
      user_id: currentUserId,
      category: Preferences.CATEGORIES.DISPLAY_SETTINGS,
      name: Preferences.USE_MILITARY_TIME,
      value: String(clock === 'MILITARY'),
    };
    // Not awaited, since the view has nothing to do afterwards; the observed preference updates
    // the selection.
    void savePreference(serverUrl, [preference]);
  };
  return (
    <SettingContainer testID="clock_display_settings">
      <SettingChoices choices={CLOCKS} selected={hasMilitaryTimeFormat ? 'MILITARY' : 'NORMAL'} onSelect={choose} />
    </SettingContainer>
  );
}

export const DisplayClock = withObservables([], ({ database }) => ({
  currentUserId: observeCurrentUserId(database),
  hasMilitaryTimeFormat: observeDisplayPreference(database, Preferences.USE_MILITARY_TIME, { defaultValue: false }),
}))(DisplayClockView);
