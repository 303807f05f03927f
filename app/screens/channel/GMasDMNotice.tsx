/*
 * Passes what is stored about the user, the channel and an earlier dismissal to a hook that may
 * alert the user about how group messages notify. The component exists only to run that hook with
 * live data, and renders nothing.
 */
import { map } from 'rxjs';
import { savePreference } from '@/actions/remote/preference';
import { Preferences } from '@/constants';
import type { PreferenceModel } from '@/database/models/preference';
import { observeChannel } from '@/database/queries/channel';
import { observeHasGMasDMFeature } from '@/database/queries/config';
import { queryPreferencesByCategoryAndName } from '@/database/queries/preference';
import { observeCurrentUserId } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { useGMasDMNotice } from '@/hooks/use_gm_as_dm_notice';
import { withObservables } from '@/hooks/with_observables';

interface Props {
  userId: string;
  /**
   * Empty while the channel isn't found, so the hook has to cope with a type that is no channel
   * type.
   */
  channelType: string;
  /**
   * The stored preferences for this notice, an empty list if there are none.
   */
  dismissed: PreferenceModel[];
  hasFeature: boolean;
}

function Notice({ userId, channelType, dismissed, hasFeature }: Props) {
  const serverUrl = useServerUrl();
  useGMasDMNotice(userId, channelType, {
    dismissedGMasDMNotice: dismissed,
    hasGMasDMFeature: hasFeature,
    savePreferences: (preferences) => savePreference(serverUrl, preferences),
  });
  return null;
}

/** Draws nothing, but may alert. It reads its own data, so that the channel doesn't wait for that. */
export const GMasDMNotice = withObservables(['channelId'], ({ database, channelId }) => ({
  userId: observeCurrentUserId(database),
  channelType: observeChannel(database, channelId).pipe(map((channel) => channel?.type ?? '')),
  dismissed: queryPreferencesByCategoryAndName(database, Preferences.CATEGORIES.SYSTEM_NOTICE, {
    name: Preferences.NOTICES.GM_AS_DM,
  }).observe(),
  hasFeature: observeHasGMasDMFeature(database),
}))(Notice);
