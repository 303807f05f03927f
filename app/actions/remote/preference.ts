/** The user's preferences: stored at once, while the server hears of them. */

import { attempt, type FetchOptions } from '@/actions/attempt';
import { orResync } from '@/actions/resync';
import type { GroupLabel } from '@/client/rest/metrics';
import { General, Preferences } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { PreferenceModel } from '@/database/models/preference';
import { buildPreferenceKey } from '@/database/operator/keys';
import { getChannelById, queryAllUnreadDMsAndGMsIds } from '@/database/queries/channel';
import { queryPreferencesByCategoryAndName, querySavedPostsPreferences } from '@/database/queries/preference';
import { getCurrentUserId } from '@/database/queries/system';
import type { ApiPreference } from '@/types/preference';
import { slicesOf } from '@/utils/async/slices';
import { isDMorGM } from '@/utils/channel/channel';
import { isChoiceOfThreads } from '@/utils/user/preference';
import { getUserIdFromChannelName } from '@/utils/user/user';

const { CHANNEL_OPEN_TIME, DIRECT_CHANNEL_SHOW, EMOJI, GROUP_CHANNEL_SHOW, SAVED_POST } = Preferences.CATEGORIES;

/** That one request may carry. */
const MOST_AT_ONCE = 100;

export const fetchMyPreferences = (serverUrl: string, { fetchOnly = false, groupLabel }: FetchOptions = {}) =>
  attempt('error on fetchMyPreferences', serverUrl, async ({ client, operator }) => {
    const preferences = await client.getMyPreferences(groupLabel);
    if (!fetchOnly) await operator.handlePreferences({ preferences, sync: true, prepareRecordsOnly: false });
    return { preferences };
  });

/**
 * What the server refuses stays stored until the next full load. Only the choice of collapsed threads waits for the
 * server, since the device then loads everything anew.
 */
export const savePreference = (serverUrl: string, preferences: ApiPreference[], groupLabel?: GroupLabel) =>
  attempt('error on savePreference', serverUrl, async ({ client, database, operator }) => {
    const none: PreferenceModel[] = [];
    if (!preferences.length) return { preferences: none };
    const userId = await getCurrentUserId(database);
    const slices = slicesOf(preferences, MOST_AT_ONCE);
    const send = () => Promise.all(slices.map((slice) => client.savePreferences(userId, slice, groupLabel)));
    if (preferences.some(isChoiceOfThreads)) await send();
    else void orResync(serverUrl, attempt('error on savePreference', serverUrl, send));
    return { preferences: await operator.handlePreferences({ preferences, prepareRecordsOnly: false }) };
  });

export const savePostPreference = (serverUrl: string, postId: string) =>
  saveOne(serverUrl, SAVED_POST, { name: postId, value: 'true' });

export const savePreferredSkinTone = (serverUrl: string, skinTone: string) =>
  saveOne(serverUrl, EMOJI, { name: Preferences.EMOJI_SKINTONE, value: skinTone });

const saveOne = (serverUrl: string, category: string, { name, value }: { name: string; value: string }) =>
  attempt('error on saving a preference', serverUrl, async ({ database }) =>
    savePreference(serverUrl, [{ user_id: await getCurrentUserId(database), category, name, value }]),
  );

/** Gives the preference also when the post wasn't saved. */
export const deleteSavedPost = (serverUrl: string, postId: string) =>
  attempt('error on deleteSavedPost', serverUrl, async ({ client, database, operator }) => {
    const userId = await getCurrentUserId(database);
    const preference = { user_id: userId, category: SAVED_POST, name: postId, value: 'true' };
    const stored = await querySavedPostsPreferences(database, { name: postId }).fetch();
    if (stored.length) {
      const send = () => client.deletePreferences(userId, [preference]);
      void orResync(serverUrl, attempt('error on deleteSavedPost', serverUrl, send));
      const deleted = stored.map((row) => row.prepareDestroyPermanently());
      await operator.batchRecords(deleted, 'deleteSavedPost');
    }
    return { preference };
  });

// Direct and group messages show in the channel list once they are open.

export const openChannelIfNeeded = (serverUrl: string, channelId: string, groupLabel?: GroupLabel) =>
  attempt('error on openChannelIfNeeded', serverUrl, async ({ database }) => {
    const channel = await getChannelById(database, channelId);
    return channel && isDMorGM(channel) ? openChannels(serverUrl, [channel], groupLabel) : {};
  });

export const openAllUnreadChannels = (serverUrl: string, groupLabel?: GroupLabel) =>
  attempt('error on openAllUnreadChannels', serverUrl, async ({ database }) =>
    openChannels(serverUrl, await queryAllUnreadDMsAndGMsIds(database).fetch(), groupLabel),
  );

const openChannels = (serverUrl: string, channels: ChannelModel[], groupLabel?: GroupLabel) =>
  attempt('error on openChannels', serverUrl, async ({ database }) => {
    const userId = await getCurrentUserId(database);
    const now = String(Date.now());
    const stored = await Promise.all(
      [DIRECT_CHANNEL_SHOW, GROUP_CHANNEL_SHOW].map((category) =>
        queryPreferencesByCategoryAndName(database, category).fetch(),
      ),
    );
    const shown = new Set(stored.flat().flatMap((row) => (row.value === 'false' ? [] : buildPreferenceKey(row))));
    const preferences = channels.flatMap((channel) => {
      const show = visibilityOf(channel, userId, { visible: true });
      if (shown.has(buildPreferenceKey(show))) return [];
      return [show, { user_id: userId, category: CHANNEL_OPEN_TIME, name: channel.id, value: now }];
    });
    return savePreference(serverUrl, preferences, groupLabel);
  });

export const setDirectChannelVisible = (serverUrl: string, channelId: string, visible = true) =>
  attempt('error on setDirectChannelVisible', serverUrl, async ({ database }) => {
    const channel = await getChannelById(database, channelId);
    if (!channel || !isDMorGM(channel)) return {};
    return savePreference(serverUrl, [visibilityOf(channel, await getCurrentUserId(database), { visible })]);
  });

function visibilityOf(
  { id, name, type }: ChannelModel,
  userId: string,
  { visible }: { visible: boolean },
): ApiPreference {
  const value = String(visible);
  return type === General.DM_CHANNEL
    ? { user_id: userId, category: DIRECT_CHANNEL_SHOW, name: getUserIdFromChannelName(userId, name), value }
    : { user_id: userId, category: GROUP_CHANNEL_SHOW, name: id, value };
}
