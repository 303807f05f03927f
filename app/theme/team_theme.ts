import type { Theme } from '@/constants/preferences';
import { getDefaultThemeByAppearance, readTheme } from '@/utils/theme/theme';

/** A stored theme: `name` is the team's id, `value` the theme as JSON. */
export interface ThemePreference {
  name: string;
  value: string;
}

/** The themes by their JSON. The same JSON always gives the same object, so that its style sheets are created once. */
const themes = new Map<string, Theme | undefined>();

/** Returns the team's theme. A team without one gets the first theme of the list. */
export function getTeamTheme(teamId: string, preferences: readonly ThemePreference[]): Theme {
  const preference = teamId ? (preferences.find(({ name }) => name === teamId) ?? preferences[0]) : undefined;
  return (preference?.value && read(preference.value)) || getDefaultThemeByAppearance();
}

function read(stored: string) {
  if (!themes.has(stored)) themes.set(stored, readTheme(stored));
  return themes.get(stored);
}
