import { Appearance } from 'react-native';
import { Preferences } from '@/constants';
import type { Theme, ThemeKey } from '@/constants/preferences';
import { readTexts } from '@/utils/values';
import { blendColors, isColor } from './color';

/** A theme as another client may have stored it. `mentionBj` is an old, misspelt name of `mentionBg`. */
type StoredTheme = { [Key in keyof Theme | 'mentionBj']?: string | null };

const { THEMES } = Preferences;

/** The built-in themes by their names on servers. The first three names are former ones. */
export const THEME_TYPE_TO_KEY = new Map<string, ThemeKey>([
  ['Vorlinde', 'denim'],
  ['Organization', 'sapphire'],
  ['Vorlinde Dark', 'indigo'],
  ['Windows Dark', 'onyx'],
  ...(Object.keys(THEMES) as ThemeKey[]).map((key): [string, ThemeKey] => [THEMES[key].type, key]),
]);

/** The theme of a user who has chosen none. It follows the device's dark mode. */
export const getDefaultThemeByAppearance = (): Theme =>
  Appearance.getColorScheme() === 'dark' ? THEMES.onyx : THEMES.denim;

export const CUSTOM_THEME = 'custom';

/** Other clients may store a custom theme without a type. */
export const getThemeType = (theme: Theme) => theme.type || CUSTOM_THEME;

/** Reads the theme from a preference's value. Undefined if that isn't a JSON object. */
export function readTheme(value: string | undefined): Theme | undefined {
  const stored = readTexts(value);
  return stored && setThemeDefaults(Object.fromEntries(Object.entries(stored).filter(isReadable)));
}

const NAMES = ['type', 'codeTheme'];

/** Drops colours that can't be read: in some clients people write them by hand. */
const isReadable = ([key, text]: [string, string]) => !text || NAMES.includes(key) || isColor(text);

/** Adds the colours that a stored theme lacks. A theme with the name of a built-in one becomes that. */
export function setThemeDefaults(stored: StoredTheme): Theme {
  const builtIn = THEME_TYPE_TO_KEY.get(stored.type ?? '');
  if (builtIn) return THEMES[builtIn];

  const theme = { ...stored } as Theme;
  for (const key of Object.keys(THEMES.denim) as (keyof Theme)[]) {
    const value = stored[key] ?? (key === 'type' ? undefined : THEMES.denim[key]);
    if (value) theme[key] = value.toLowerCase();
  }
  if (!stored.mentionBg && stored.mentionBj) theme.mentionBg = stored.mentionBj;
  if (!stored.sidebarTeamBarBg && stored.sidebarHeaderBg) {
    theme.sidebarTeamBarBg = blendColors(stored.sidebarHeaderBg, '#000000', { ratio: 0.2, asHex: true });
  }
  return theme;
}
