/** Reads the current user's preferences, as far as the device keeps them. */

import { distinctUntilChanged, map } from 'rxjs';
import { Preferences } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { Theme } from '@/constants/preferences';
import type { PreferenceModel } from '@/database/models/preference';
import { where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { ApiPreference } from '@/types/preference';
import { readTheme } from '@/utils/theme/theme';
import { getDisplayNamePreferenceAsBool, getPreferenceValue } from '@/utils/user/preference';
import { getCurrentTeamId } from './system';

const { ADVANCED_SETTINGS, DISPLAY_SETTINGS, EMOJI, SAVED_POST, SIDEBAR_SETTINGS, THEME } = Preferences.CATEGORIES;

/**
 * The queries below all start here, so the row type and the table are tied together in one place.
 */
const preferenceRows = (database: Database) => database.get<PreferenceModel>(VL_TABLES.SERVER.PREFERENCE);

/** Leave out `name` or `value` to match any. An empty text only matches an empty text. */
export function queryPreferencesByCategoryAndName(
  database: Database,
  category: string,
  { name, value }: { name?: string; value?: string } = {},
) {
  // The filters are compared with undefined and not tested for truth, because an empty text has to
  // become a condition of its own. For example, `{ name: '' }` gives two conditions, while `{}`
  // leaves only the category.
  return preferenceRows(database).query(
    where('category', category),
    ...(name === undefined ? [] : [where('name', name)]),
    ...(value === undefined ? [] : [where('value', value)]),
  );
}

export const queryDisplayNamePreferences = (
  database: Database,
  { name, value }: { name?: string; value?: string } = {},
) => queryPreferencesByCategoryAndName(database, DISPLAY_SETTINGS, { name, value });

/**
 * Watches the whole category and picks `name` out of it afterwards. The value column is named so
 * that an edit of an existing row is noticed too. A change to another display setting also runs
 * the mapping, but it yields the same boolean, which is then dropped.
 */
export const observeDisplayPreference = (
  database: Database,
  name: string,
  { defaultValue }: { defaultValue: boolean },
) =>
  queryDisplayNamePreferences(database)
    .observeWithColumns(['value'])
    .pipe(
      map((preferences) => getDisplayNamePreferenceAsBool(preferences, name, { defaultValue })),
      distinctUntilChanged(),
    );

/** The name is the post's id. */
export const querySavedPostsPreferences = (
  database: Database,
  { name, value }: { name?: string; value?: string } = {},
) => queryPreferencesByCategoryAndName(database, SAVED_POST, { name, value });

/**
 * Takes its filters by position. To filter by value alone, pass undefined as the name, since an
 * empty text would be matched literally.
 */
export const queryAdvanceSettingsPreferences = (database: Database, name?: string, value?: string) =>
  queryPreferencesByCategoryAndName(database, ADVANCED_SETTINGS, { name, value });

/** The name is the team's id. */
export const queryThemePreferences = (database: Database, name?: string) =>
  queryPreferencesByCategoryAndName(database, THEME, { name });

export const querySidebarPreferences = (database: Database, name?: string) =>
  queryPreferencesByCategoryAndName(database, SIDEBAR_SETTINGS, { name });

export const queryEmojiPreferences = (database: Database, name?: string) =>
  queryPreferencesByCategoryAndName(database, EMOJI, { name });

/**
 * Picks the theme row whose name equals the current team's id. There is no fallback to the row of
 * another team or to one with an empty name.
 */
export async function getThemeForCurrentTeam(database: Database): Promise<Theme | undefined> {
  // Neither read needs the other's result, so they run together; that is why all theme rows are
  // fetched and the choice is made in memory.
  const [teamId, preferences] = await Promise.all([
    getCurrentTeamId(database),
    queryThemePreferences(database).fetch(),
  ]);
  return readTheme(preferences.find(({ name }) => name === teamId)?.value);
}

/** Whether storing these preferences would change how names are shown. */
export async function differsFromLocalNameFormat(database: Database, preferences: ApiPreference[]): Promise<boolean> {
  // A list without a name format, or with an empty one, changes nothing, which the next line
  // answers without a query.
  const format = getPreferenceValue(preferences, DISPLAY_SETTINGS, { name: Preferences.NAME_NAME_FORMAT });
  if (!format) return false;
  // Looks for a row that already has this very format. With "full_name" stored and "username"
  // given, the count is 0 and the result true. It is also true when no format is stored yet.
  return !(await queryDisplayNamePreferences(database, {
    name: Preferences.NAME_NAME_FORMAT,
    value: format,
  }).fetchCount());
}
