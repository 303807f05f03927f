/*
 * Lets the user pick one of the allowed themes or the team's custom one. A pick is saved as a
 * preference of the current team, comes back through the theme context, and closes the screen once
 * the theme in effect has the picked type. Custom colours are put aside before another theme
 * replaces them, so they can still be offered later.
 */
import { useEffect, useState } from 'react';
import { keepCustomTheme } from '@/actions/local/theme';
import { savePreference } from '@/actions/remote/preference';
import { SettingContainer } from '@/components/setting/SettingContainer';
import { Preferences } from '@/constants';
import type { Theme, ThemeKey } from '@/constants/preferences';
import { observeAllowedThemesKeys } from '@/database/queries/config';
import { observeCurrentTeamId, observeCurrentUserId, observeCustomThemes } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { popTopScreen } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { CUSTOM_THEME, getThemeType, readTheme } from '@/utils/theme/theme';
import { CustomTheme } from './CustomTheme';
import { ThemeTiles } from './ThemeTiles';

interface Props {
  allowedThemeKeys: readonly ThemeKey[];
  componentId: string;
  currentTeamId: string;
  currentUserId: string;
  customThemes: Record<string, string>;
}

/** Saves a theme for the current team as soon as it is picked, and closes when the app has that theme. */
function DisplayThemeView({ allowedThemeKeys, componentId, currentTeamId, currentUserId, customThemes }: Props) {
  const serverUrl = useServerUrl();
  const theme = useTheme();
  // Undefined until the first pick. It then equals no type, so a theme that changes elsewhere
  // leaves the screen open.
  const [pickedType, setPickedType] = useState<string>();
  const type = getThemeType(theme);
  // The colours in effect win over the kept copy. If the team has neither, there is no custom
  // tile.
  const customTheme = type === CUSTOM_THEME ? theme : readTheme(customThemes[currentTeamId]);
  useEffect(() => {
    if (pickedType === type) void popTopScreen(componentId);
  }, [componentId, pickedType, type]);

  async function pick(picked: Theme) {
    // Comes before the early return, because picking the theme already in effect closes the screen
    // through the effect above.
    setPickedType(getThemeType(picked));
    // After an earlier pick, the old theme must be saved again, since that pick may still take effect.
    if (!pickedType && getThemeType(picked) === type) return;
    // Must finish before the save, which overwrites the preference that holds these colours.
    if (type === CUSTOM_THEME) await keepCustomTheme(serverUrl, currentTeamId, theme);
    const value = JSON.stringify(picked);
    void savePreference(serverUrl, [
      { user_id: currentUserId, category: Preferences.CATEGORIES.THEME, name: currentTeamId, value },
    ]);
  }
  return (
    <SettingContainer testID="theme_display_settings">
      <ThemeTiles allowedThemeKeys={allowedThemeKeys} onThemeChange={pick} selectedTheme={type} />
      {customTheme && <CustomTheme selected={type === CUSTOM_THEME} onPress={() => pick(customTheme)} />}
    </SettingContainer>
  );
}

export const DisplayTheme = withObservables([], ({ database }) => ({
  allowedThemeKeys: observeAllowedThemesKeys(database),
  currentTeamId: observeCurrentTeamId(database),
  currentUserId: observeCurrentUserId(database),
  customThemes: observeCustomThemes(database),
}))(DisplayThemeView);
