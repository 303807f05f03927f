import { General, Preferences } from '@/constants';
import { CATEGORIES_TO_KEEP } from '@/constants/preferences';
import type { ApiPreference } from '@/types/preference';

/** A preference from the server or from the store. */
type Preference = Pick<ApiPreference, 'category' | 'name' | 'value'>;
type PreferenceList = readonly Preference[];

const { ADVANCED_SETTINGS, DISPLAY_SETTINGS, SIDEBAR_SETTINGS } = Preferences.CATEGORIES;

/** The value of the first record with that category and name, or `defaultValue` if that is empty or missing. */
export const getPreferenceValue = (
  preferences: PreferenceList,
  category: string,
  { name, defaultValue = '' }: { name: string; defaultValue?: string },
) =>
  preferences.find((preference) => preference.category === category && preference.name === name)?.value || defaultValue;

export function getPreferenceAsBool(
  preferences: PreferenceList,
  category: string,
  { name, defaultValue = false }: { name: string; defaultValue?: boolean },
): boolean {
  const value = getPreferenceValue(preferences, category, { name });
  return value ? value !== 'false' : defaultValue;
}

export const getAdvanceSettingPreferenceAsBool = (
  preferences: PreferenceList,
  name: string,
  { defaultValue = false }: { defaultValue?: boolean } = {},
) => getPreferenceAsBool(preferences, ADVANCED_SETTINGS, { name, defaultValue });

export const getDisplayNamePreference = (preferences: PreferenceList, name: string, defaultValue = '') =>
  getPreferenceValue(preferences, DISPLAY_SETTINGS, { name, defaultValue });

export const getDisplayNamePreferenceAsBool = (
  preferences: PreferenceList,
  name: string,
  { defaultValue = false }: { defaultValue?: boolean } = {},
) => getPreferenceAsBool(preferences, DISPLAY_SETTINGS, { name, defaultValue });

export const getSidebarPreferenceAsBool = (
  preferences: PreferenceList,
  name: string,
  { defaultValue = false }: { defaultValue?: boolean } = {},
) => getPreferenceAsBool(preferences, SIDEBAR_SETTINGS, { name, defaultValue });

/** Which name of other users is shown: by the user's choice, unless the server enforces its own setting. */
export function getTeammateNameDisplaySetting(
  preferences: PreferenceList,
  lockTeammateNameDisplay: string | undefined,
  teammateNameDisplay?: string,
) {
  const chosen = getDisplayNamePreference(preferences, Preferences.NAME_NAME_FORMAT);
  if (chosen && lockTeammateNameDisplay !== 'true') return chosen;
  return teammateNameDisplay || General.TEAMMATE_NAME_DISPLAY.SHOW_USERNAME;
}

/** Whether the preference is the user's choice to collapse replies into threads. */
export const isChoiceOfThreads = ({ category, name }: Preference) =>
  category === DISPLAY_SETTINGS && name === Preferences.COLLAPSED_REPLY_THREADS;

const keptCategories = new Set<string>(Object.values(CATEGORIES_TO_KEEP));

/** Keeps the preferences that are stored on the device. */
export const filterPreferences = <T extends Preference>(preferences: T[]) =>
  preferences.length ? preferences.filter(({ category }) => keptCategories.has(category)) : preferences;
