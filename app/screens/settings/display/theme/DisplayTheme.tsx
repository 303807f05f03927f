import { useEffect, useState } from 'react';
import { savePreference } from '@/actions/remote/preference';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { Preferences } from '@/constants';
import type { Theme, ThemeKey } from '@/constants/preferences';
import { observeAllowedThemesKeys } from '@/database/queries/config';
import { observeCurrentTeamId, observeCurrentUserId } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { popTopScreen } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { CUSTOM_THEME, getThemeType } from '@/utils/theme/theme';
import { CustomTheme } from './CustomTheme';
import { ThemeTiles } from './ThemeTiles';

interface Props {
  allowedThemeKeys: readonly ThemeKey[];
  componentId: string;
  currentTeamId: string;
  currentUserId: string;
}

/** Saves a theme for the current team as soon as it is picked, and closes when the app has that theme. */
function DisplayThemeView({ allowedThemeKeys, componentId, currentTeamId, currentUserId }: Props) {
  const serverUrl = useServerUrl();
  const theme = useTheme();
  const [initialTheme] = useState(theme);
  const [pickedType, setPickedType] = useState<string>();
  const type = getThemeType(theme);
  useEffect(() => {
    if (pickedType === type) void popTopScreen(componentId);
  }, [componentId, pickedType, type]);

  function pick(picked: Theme) {
    setPickedType(getThemeType(picked));
    // After an earlier pick, the old theme must be saved again, since that pick may still take effect.
    if (!pickedType && getThemeType(picked) === type) return;
    const value = JSON.stringify(picked);
    void savePreference(serverUrl, [
      { user_id: currentUserId, category: Preferences.CATEGORIES.THEME, name: currentTeamId, value },
    ]);
  }
  return (
    <SettingContainer testID="theme_display_settings">
      <ThemeTiles allowedThemeKeys={allowedThemeKeys} onThemeChange={pick} selectedTheme={type} />
      {getThemeType(initialTheme) === CUSTOM_THEME && (
        <CustomTheme selected={type === CUSTOM_THEME} onPress={() => pick(initialTheme)} />
      )}
    </SettingContainer>
  );
}

export const DisplayTheme = withObservables([], ({ database }) => ({
  allowedThemeKeys: observeAllowedThemesKeys(database),
  currentTeamId: observeCurrentTeamId(database),
  currentUserId: observeCurrentUserId(database),
}))(DisplayThemeView);
