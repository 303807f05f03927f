/** The server's configuration, and what depends on it. */

import { combineLatest, distinctUntilChanged, map, type Observable } from 'rxjs';
import { Preferences } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import { MAX_FILE_COUNT, OLD_MAX_FILE_COUNT } from '@/constants/files';
import type { ThemeKey } from '@/constants/preferences';
import type { ConfigModel } from '@/database/models/config';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { ApiClientConfig } from '@/types/config';
import { isMinimumServerVersion } from '@/utils/server/version';
import { shared } from './shared';

/** The first server that treats group messages like direct ones. */
export const GM_AS_DM_VERSION = [9, 1, 0] as const;

/** The platforms, as the system names them. @public */
export const OS_VERSION = { ANDROID: 'android', IOS: 'ios' } as const;

/** The first version of Android that itself says when something was copied. @public */
export const ANDROID_33 = 33;

const configRows = (database: Database) => database.get<ConfigModel>(VL_TABLES.SERVER.CONFIG);

/**
 * Values stay the strings that were stored, so callers have to parse flags and numbers themselves.
 */
const toConfig = (rows: ConfigModel[]): ApiClientConfig => Object.fromEntries(rows.map(({ id, value }) => [id, value]));

export const queryConfig = (database: Database) => configRows(database).query();

export const getConfig = async (database: Database) => toConfig(await queryConfig(database).fetch());

/**
 * Watching the `value` column makes a setting that changes in place emit a new object, not just
 * one that is added or removed. Subscribers go through `shared` under the key `config`, which must
 * stay distinct from other keys used for the same database.
 */
export const observeConfig = (database: Database): Observable<ApiClientConfig> =>
  shared(database, 'config', () => queryConfig(database).observeWithColumns(['value']).pipe(map(toConfig)));

/**
 * Reads just the rows it needs instead of the whole configuration. A setting that isn't stored is
 * absent from the result, so callers must expect undefined.
 */
export async function getSecurityConfig(database: Database): Promise<ApiClientConfig> {
  const settings = ['MobileEnableBiometrics', 'MobilePreventScreenCapture', 'SiteName'];
  return toConfig(
    await configRows(database)
      .query(where('id', oneOf(settings)))
      .fetch(),
  );
}

/** @public */
export const queryConfigValue = (database: Database, key: string) => configRows(database).query(where('id', key));

/**
 * Reads once and gives undefined when there is no such row. Use `observeConfigValue` to follow
 * later changes.
 */
export const getConfigValue = async (database: Database, key: string): Promise<string | undefined> =>
  (await configRows(database).findOptional(key))?.value;

/**
 * Emits undefined while the setting is missing, which lets the typed variants below put in their
 * defaults.
 */
export const observeConfigValue = (database: Database, key: string): Observable<string | undefined> =>
  configRows(database)
    .observe(key)
    .pipe(map((row) => row?.value));

/** Emits whether the value is "true", and the default when the setting is missing. */
export const observeConfigBooleanValue = (
  database: Database,
  key: string,
  { defaultValue = false }: { defaultValue?: boolean } = {},
): Observable<boolean> =>
  observeConfigValue(database, key).pipe(
    map((value) => (value ? value === 'true' : defaultValue)),
    distinctUntilChanged(),
  );

/** Emits the default when the setting is missing, 0 or no number. */
export const observeConfigIntValue = (database: Database, key: string, defaultValue = 0): Observable<number> =>
  observeConfigValue(database, key).pipe(map((value) => Number.parseInt(value ?? '', 10) || defaultValue));

/** The themes that the server lets its users choose from, in the app's order. */
export const observeAllowedThemesKeys = (database: Database): Observable<ThemeKey[]> =>
  observeConfigValue(database, 'AllowedThemes').pipe(
    map((value) => {
      // Starting from the app's own themes fixes the order and drops names the app doesn't know:
      // "onyx,denim" gives denim, then onyx.
      const themes = Object.keys(Preferences.THEMES) as ThemeKey[];
      // Splitting an empty text yields one empty entry. Without the filter that entry would count
      // as a list and no theme would be left.
      const allowed = (value ?? '').split(',').filter(Boolean);
      return allowed.length ? themes.filter((theme) => allowed.includes(theme)) : themes;
    }),
  );

/**
 * Either setting can turn uploads off, and a missing one counts as on. If both are "false" and one
 * becomes "true", the result stays false and nothing is emitted.
 */
export const observeCanUploadFiles = (database: Database): Observable<boolean> =>
  combineLatest([
    observeConfigBooleanValue(database, 'EnableFileAttachments', { defaultValue: true }),
    observeConfigBooleanValue(database, 'EnableMobileFileUpload', { defaultValue: true }),
  ]).pipe(
    map((settings) => settings.every(Boolean)),
    distinctUntilChanged(),
  );

/**
 * Depends on its own setting alone, so downloads can stay on while attachments are turned off.
 */
export const observeCanDownloadFiles = (database: Database) =>
  observeConfigBooleanValue(database, 'EnableMobileFileDownload', { defaultValue: true });

/**
 * A missing setting counts as off, as does any spelling other than "true".
 */
export const getIsDataRetentionEnabled = async (database: Database) =>
  (await getConfigValue(database, 'DataRetentionEnableMessageDeletion')) === 'true';

/** How many files a message may have. */
export const observeMaxFileCount = (database: Database): Observable<number> =>
  observeIsServerVersion(database, 6).pipe(map((isRecent) => (isRecent ? MAX_FILE_COUNT : OLD_MAX_FILE_COUNT)));

/**
 * Needs both the setting and a server from 5.36 on. Unlike uploads, a missing setting counts as
 * off.
 */
export const observeAreCustomStatusesEnabled = (database: Database) =>
  combineLatest([
    observeConfigBooleanValue(database, 'EnableCustomUserStatuses'),
    observeIsServerVersion(database, 5, 36),
  ]).pipe(map((conditions) => conditions.every(Boolean)));

/**
 * Checks the version alone, not whether statuses are enabled. A 5.36 server can have custom
 * statuses but no expiry for them.
 */
export const observeIsCustomStatusExpirySupported = (database: Database) => observeIsServerVersion(database, 5, 37);

export const observeHasGMasDMFeature = (database: Database) => observeIsServerVersion(database, ...GM_AS_DM_VERSION);

export const observeHasCallsByDefault = (database: Database) => observeIsServerVersion(database, 7, 6);

/**
 * Takes the minimum as major, minor and patch, of which later parts may be left out: 6 accepts
 * 6.0.0 but not 5.99.9. An empty version meets none of the minimums used here. An update from
 * 9.1.0 to 9.2.0 emits nothing for a minimum of 9.1.0, as the answer stays true. The functions
 * above may use this constant because they run only after the module has loaded.
 */
export const observeIsServerVersion = (database: Database, ...minimum: number[]) =>
  observeConfigValue(database, 'Version').pipe(
    map((version) => isMinimumServerVersion(version, ...minimum)),
    distinctUntilChanged(),
  );
