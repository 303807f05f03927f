import { type ReactNode, useEffect } from 'react';
import { useColorScheme } from 'react-native';
import { distinctUntilChanged } from 'rxjs';
import type { Theme } from '@/constants/preferences';
import { queryThemePreferences } from '@/database/queries/preference';
import { observeCurrentTeamId } from '@/database/queries/system';
import { updateThemeIfNeeded } from '@/navigation/navigator_styles';
import { getTeamTheme, type ThemePreference } from '@/theme/team_theme';
import { ThemeContext } from '@/theme/theme_context';
import { withObservables } from './with_observables';

interface Props {
  teamId: string;
  preferences: readonly ThemePreference[];
  children: ReactNode;
}

function TeamThemeProvider({ teamId, preferences, children }: Props) {
  useColorScheme(); // redraws when the device turns light or dark, on which the default theme depends
  const theme = getTeamTheme(teamId, preferences);
  useEffect(() => updateThemeIfNeeded(theme), [theme]);
  return <ThemeContext value={theme}>{children}</ThemeContext>;
}

/** Provides the theme that the user has chosen for the current team. */
export const ThemeProvider = withObservables([], ({ database }) => ({
  teamId: observeCurrentTeamId(database).pipe(distinctUntilChanged()),
  preferences: queryThemePreferences(database).observeWithColumns(['value']),
}))(TeamThemeProvider);

/** Provides a given theme to screens that open without a server's database, such as those for signing in. */
export function CustomThemeProvider({ theme, children }: { theme: Theme; children: ReactNode }) {
  return <ThemeContext value={theme}>{children}</ThemeContext>;
}
