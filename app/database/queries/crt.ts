/** Collapsed threads (CRT): whether replies show only in their thread and not in the channel. */
import { combineLatest, distinctUntilChanged, map, type Observable } from 'rxjs';
import { Config, Preferences } from '@/constants';
import type { Database } from '@/database/objects/database';
import type { ApiPreference } from '@/types/preference';
import { processIsCRTAllowed, processIsCRTEnabled } from '@/utils/post/crt';
import { getConfigValue, observeConfigValue } from './config';
import { queryDisplayNamePreferences } from './preference';
import { shared } from './shared';

/**
 * getIsCRTEnabled and observeIsCRTEnabled must read the same three config values, or the answer
 * read once and the live one could differ.
 */
const SETTING = 'CollapsedThreads';
const FEATURE_FLAG = 'FeatureFlagCollapsedThreads';
const VERSION = 'Version';

/**
 * Reads the preferences and the config values side by side and leaves the decision to
 * processIsCRTEnabled. The answer holds for the moment of reading; observeIsCRTEnabled applies the
 * same rule to live values.
 */
export async function getIsCRTEnabled(database: Database): Promise<boolean> {
  // The names must stay in the order of the reads below. The last three come from the same
  // function, so a swap would hand over a wrong value under a right name.
  const [preferences, CollapsedThreads, FeatureFlagCollapsedThreads, Version] = await Promise.all([
    queryDisplayNamePreferences(database).fetch(),
    getConfigValue(database, SETTING),
    getConfigValue(database, FEATURE_FLAG),
    getConfigValue(database, VERSION),
  ]);
  return processIsCRTEnabled(preferences, { CollapsedThreads, FeatureFlagCollapsedThreads, Version });
}

/**
 * combineLatest waits until each of the four sources has emitted, so there is no value before
 * that. Afterwards a change in one of them runs the decision again, and distinctUntilChanged holds
 * back a result equal to the last one, as when a user chooses "on" while default_on already
 * applies.
 */
export const observeIsCRTEnabled = (database: Database): Observable<boolean> =>
  shared(database, 'collapsed threads', () =>
    combineLatest([
      queryDisplayNamePreferences(database).observeWithColumns(['value']),
      observeConfigValue(database, SETTING),
      observeConfigValue(database, FEATURE_FLAG),
      observeConfigValue(database, VERSION),
    ]).pipe(
      map(([preferences, CollapsedThreads, FeatureFlagCollapsedThreads, Version]) =>
        processIsCRTEnabled(preferences, { CollapsedThreads, FeatureFlagCollapsedThreads, Version }),
      ),
      distinctUntilChanged(),
    ),
  );

/** Whether the user may switch collapsed threads on and off, which the server may rule out. */
export const observeCRTUserPreferenceDisplay = (database: Database): Observable<boolean> =>
  observeConfigValue(database, SETTING).pipe(
    map((setting) => processIsCRTAllowed(setting) && setting !== Config.ALWAYS_ON),
  );

/** Whether storing these preferences would switch collapsed threads on or off. */
export async function getHasCRTChanged(database: Database, preferences: ApiPreference[]): Promise<boolean> {
  // If the list holds this preference more than once, the first one counts.
  const choice = preferences.find(({ name }) => name === Preferences.COLLAPSED_REPLY_THREADS);
  // Other preferences can't change the answer, so the settings aren't read for them.
  if (!choice) return false;
  // A value other than the "on" constant counts as off. With threads on, a stored "off" compares
  // false with true, which is a change.
  return (choice.value === Preferences.COLLAPSED_REPLY_THREADS_ON) !== (await getIsCRTEnabled(database));
}
