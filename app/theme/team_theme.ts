import type { Theme } from '@/constants/preferences';
import { getDefaultThemeByAppearance, readTheme } from '@/utils/theme/theme';

/** Its name is a team's id, its value the theme as JSON. */
export interface ThemePreference {
  name: string;
  value: string;
}

/** One object for each stored text, so that style sheets are made once. */
const themes = new Map<string, Theme | undefined>();

/** Teams without a theme of their own take the first there is. */
export function getTeamTheme(teamId: string, preferences: readonly ThemePreference[]): Theme {
  const preference = teamId ? (preferences.find(({ name }) => name === teamId) ?? preferences[0]) : undefined;
  return (preference?.value && read(preference.value)) || getDefaultThemeByAppearance();
}

function read(stored: string) {
  if (!themes.has(stored)) themes.set(stored, readTheme(stored));
  return themes.get(stored);
}
