/*
 * Passes a theme down the tree; without a provider, `useTheme` gives the default computed at load.
 */
import { createContext, use } from 'react';
import type { Theme } from '@/constants/preferences';
import { getDefaultThemeByAppearance } from '@/utils/theme/theme';

export const ThemeContext = createContext<Theme>(getDefaultThemeByAppearance());

export const useTheme = (): Theme => use(ThemeContext);
