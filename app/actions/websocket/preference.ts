/** Handles events about the user's preferences, which may come from any of their devices. */
import { attemptLocally } from '@/actions/attempt';
import { updateDmGmDisplayName } from '@/actions/local/channel';
import { storeSettings } from '@/actions/local/system';
import { handleCRTToggled } from '@/actions/remote/crt';
import { fetchPostById } from '@/actions/remote/post';
import { Preferences } from '@/constants';
import { deletePreferences } from '@/database/operator/preference';
import { getPostById } from '@/database/queries/post';
import { differsFromLocalNameFormat } from '@/database/queries/preference';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiPreference } from '@/types/preference';
import type { WebsocketEventMessage } from '@/types/websocket';
import { isChoiceOfThreads } from '@/utils/user/preference';
import { isArrayOf, safeParseJSON } from '@/utils/values';

/**
 * The single preference is put in a list, so that both events take the same path. If it can't be
 * read, the list fails the check and nothing is stored.
 */
export const handlePreferenceChangedEvent = (serverUrl: string, { data }: WebsocketEventMessage): Promise<void> =>
  storeChanged(serverUrl, readPreferences([safeParseJSON(data.preference)]));

export const handlePreferencesChangedEvent = (serverUrl: string, { data }: WebsocketEventMessage): Promise<void> =>
  storeChanged(serverUrl, readPreferences(safeParseJSON(data.preferences)));

/**
 * Stores preferences. Ignores the choice of collapsed threads while this device is switching them: the event is then
 * about its own change.
 */
async function storeChanged(serverUrl: string, changed: ApiPreference[]): Promise<void> {
  // Read once, before anything is awaited, so that all preferences of an event are judged by the
  // same state.
  const isSwitching = EphemeralStoreSingleton.isEnablingCRT();
  // Only the choice of threads is dropped during a switch; other preferences in the same event are
  // still stored.
  const preferences = changed.filter((preference) => !isSwitching || !isChoiceOfThreads(preference));
  if (!preferences.length) return;
  await attemptLocally('Failed to store preferences', serverUrl, async ({ database }) => {
    // Not awaited, so that fetching posts doesn't delay the settings.
    void handleSavePostAdded(serverUrl, preferences);
    // Must come before `storeSettings`: it compares the new preferences with the stored ones, and
    // once these are overwritten no difference would be left to find.
    const renames = await differsFromLocalNameFormat(database, preferences);
    const { isSwitched } = await storeSettings(serverUrl, { preferences });
    // Both follow-ups start after the settings are stored, since they work from the new values.
    if (renames) void updateDmGmDisplayName(serverUrl);
    if (isSwitched) void handleCRTToggled(serverUrl);
    return {};
  });
}

/** Fetches posts that were saved on another device. */
export const handleSavePostAdded = (serverUrl: string, preferences: ApiPreference[]) =>
  attemptLocally('Failed handleSavePostAdded', serverUrl, async ({ database }) => {
    for (const { category, name } of preferences) {
      // For a saved post, `name` is the post's id. The category is tested first, so other
      // preferences cost no query, and a post that is already stored isn't fetched.
      if (category !== Preferences.CATEGORIES.SAVED_POST || (await getPostById(database, name))) continue;
      await fetchPostById(serverUrl, name);
    }
    return {};
  });

export async function handlePreferencesDeletedEvent(serverUrl: string, { data }: WebsocketEventMessage): Promise<void> {
  const preferences = readPreferences(safeParseJSON(data.preferences));
  await attemptLocally('Failed handlePreferencesDeletedEvent', serverUrl, async (server) => {
    // The choice of threads is left out of the deletion and stays as it was until the resync
    // below. The other deletions are finished before that resync is asked for.
    await deletePreferences(
      server,
      preferences.filter((preference) => !isChoiceOfThreads(preference)),
    );
    // Without the user's choice, the server's default holds, which may switch collapsed threads on or off. The resync
    // does that.
    if (preferences.some(isChoiceOfThreads)) WebsocketManagerSingleton.resync(serverUrl);
    return {};
  });
}

/**
 * All or nothing: one malformed entry makes the whole list empty, and the event then changes no
 * preference.
 */
const readPreferences = (value: unknown): ApiPreference[] => (isArrayOf(value, isPreference) ? value : []);

/**
 * Tests that the keys are there, not what types their values have.
 */
const isPreference = (value: unknown): value is ApiPreference =>
  typeof value === 'object' && value !== null && 'category' in value && 'name' in value && 'value' in value;
