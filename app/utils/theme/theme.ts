import { Appearance } from 'react-native';
import { Preferences } from '@/constants';
import type { Theme, ThemeKey } from '@/constants/preferences';
import { readTexts } from '@/utils/values';
import { blendColors, isColor } from './color';

/** As another client may have left it. `mentionBj` is what `mentionBg` was called for a while. */
type StoredTheme = { [Key in keyof Theme | 'mentionBj']?: string | null };

const { THEMES } = Preferences;

/** The built-in themes by the names that they have, or once had, on servers. */
const BUILT_IN = new Map<string, ThemeKey>([
  ['Vorlinde', 'denim'],
  ['Organization', 'sapphire'],
  ['Vorlinde Dark', 'indigo'],
  ['Windows Dark', 'onyx'],
  ['Dudad', 'denim'],
  ['Sapphire', 'sapphire'],
  ['Quartz', 'quartz'],
  ['Indigo', 'indigo'],
  ['Onyx', 'onyx'],
]);

/** The theme for someone who has chosen none. */
export const getDefaultThemeByAppearance = (): Theme =>
  Appearance.getColorScheme() === 'dark' ? THEMES.onyx : THEMES.denim;

export const CUSTOM_THEME = 'custom';

/** Another client may have stored colours without a name. */
export const getThemeType = (theme: Theme) => theme.type || CUSTOM_THEME;

/** The theme that a preference's value describes; nothing for one that isn't a JSON object. */
export function readTheme(value: string | undefined): Theme | undefined {
  const stored = readTexts(value);
  return stored && setThemeDefaults(Object.fromEntries(Object.entries(stored).filter(isReadable)));
}

const NAMES = ['type', 'codeTheme'];

/** In some clients people write colours by hand. */
const isReadable = ([key, text]: [string, string]) => !text || NAMES.includes(key) || isColor(text);

/** Makes a stored theme whole. One with a built-in's name is that built-in, whatever else it says. */
export function setThemeDefaults(stored: StoredTheme): Theme {
  const builtIn = BUILT_IN.get(stored.type ?? '');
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
