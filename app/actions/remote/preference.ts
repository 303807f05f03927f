/** Changes the user's preferences. They are stored at once, and sent to the server in the background. */

import { attempt, attemptLocally, type FetchOptions } from '@/actions/attempt';
import { storeSettings } from '@/actions/local/system';
import { wish } from '@/actions/wish/wish';
import { Preferences } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { Model } from '@/database/objects/model';
import { buildPreferenceKey } from '@/database/operator/natural_keys';
import { getChannelById, queryAllUnreadDMsAndGMsIds, queryChannelsById } from '@/database/queries/channel';
import { queryPreferencesByCategoryAndName, querySavedPostsPreferences } from '@/database/queries/preference';
import { getCurrentUserId } from '@/database/queries/system';
import { serverNow } from '@/state/server_clock';
import type { ApiPreference } from '@/types/preference';
import { getVisibilityKey } from '@/utils/channel/category';
import { isDMorGM } from '@/utils/channel/channel';
import { isChoiceOfThreads } from '@/utils/user/preference';
import { pluckUnique } from '@/utils/values';

/**
 * Names of the categories that the code below reads and writes.
 */
const { CHANNEL_OPEN_TIME, DIRECT_CHANNEL_SHOW, EMOJI, GROUP_CHANNEL_SHOW, SAVED_POST } = Preferences.CATEGORIES;

/**
 * With `fetchOnly` nothing is stored, and the caller has to do it.
 */
export const fetchMyPreferences = (serverUrl: string, { fetchOnly = false, groupLabel }: FetchOptions = {}) =>
  attempt('error on fetchMyPreferences', serverUrl, async ({ client }) => {
    const preferences = await client.getMyPreferences(groupLabel);
    // The flag tells `storeSettings` that this is the whole list and not just some changed
    // preferences, as in `savePreference`.
    if (!fetchOnly) await storeSettings(serverUrl, { preferences, hasAllPreferences: true });
    return { preferences };
  });

/**
 * Saves preferences as wishes, which show at once. Only for collapsed threads does it wait for the server, since all
 * data is then loaded again.
 */
export const savePreference = (serverUrl: string, preferences: ApiPreference[]) =>
  attempt('error on savePreference', serverUrl, async ({ client, database }) => {
    // A single choice of threads sends the whole array this way, including other preferences in
    // it. The answer then has no `preferences`.
    if (preferences.some(isChoiceOfThreads)) {
      // The server comes first: if it refuses, this throws, and the stored choice stays as it was.
      await client.savePreferences(await getCurrentUserId(database), preferences);
      const { error } = await storeSettings(serverUrl, { preferences });
      return error ? { error } : {};
    }
    // Collects the models of all wishes for the answer. An empty input makes no wish and gives an
    // empty list.
    const stored: Model[] = [];
    // A wish covers one category, so the preferences are grouped: two saved posts and one opening
    // time make two wishes. The wishes are made one after another, and the first error ends the
    // loop, while those made before it stay.
    for (const category of pluckUnique('category')(preferences)) {
      const ofCategory = preferences.filter((preference) => preference.category === category);
      // Turns the group into an object from name to value, such as { p1: 'true', p2: 'true' }. If
      // a name occurs twice, the last value counts.
      const value = Object.fromEntries(ofCategory.map(({ name, value }) => [name, value]));
      const { error, models } = await wish(serverUrl, { kind: 'preference', subject: category, value });
      if (error) return { error };
      stored.push(...models);
    }
    return { preferences: stored };
  });

/**
 * The post's id serves as the name of the preference, which is how `deleteSavedPost` finds it
 * again.
 */
export const savePostPreference = (serverUrl: string, postId: string) =>
  saveOne(serverUrl, SAVED_POST, { name: postId, value: 'true' });

export const savePreferredSkinTone = (serverUrl: string, skinTone: string) =>
  saveOne(serverUrl, EMOJI, { name: Preferences.EMOJI_SKINTONE, value: skinTone });

/**
 * Fills in the current user's id and passes on a list of one, so single preferences follow the
 * same path as many.
 */
const saveOne = (serverUrl: string, category: string, { name, value }: { name: string; value: string }) =>
  attempt('error on saving a preference', serverUrl, async ({ database }) =>
    savePreference(serverUrl, [{ user_id: await getCurrentUserId(database), category, name, value }]),
  );

/** Removes a post from the saved ones. Does nothing if it isn't saved. */
export const deleteSavedPost = (serverUrl: string, postId: string) =>
  attemptLocally('error on deleteSavedPost', serverUrl, async ({ database }) => {
    const userId = await getCurrentUserId(database);
    const preference = { user_id: userId, category: SAVED_POST, name: postId, value: 'true' };
    // Without a stored row no wish is made. The answer is the same as after a removal, so callers
    // can't tell the two apart.
    if (!(await querySavedPostsPreferences(database, { name: postId }).fetchCount())) return { preference };
    // A null in place of a value asks for the preference to be removed, here and on the server.
    const { error } = await wish(serverUrl, { kind: 'preference', subject: SAVED_POST, value: { [postId]: null } });
    return error ? { error } : { preference };
  });

// Direct and group messages appear in the channel list once the user opens them or they are unread.

export const openChannelsIfNeeded = (serverUrl: string, channelIds: string[]) =>
  attempt('error on openChannelsIfNeeded', serverUrl, async ({ database }) =>
    openChannels(serverUrl, (await queryChannelsById(database, channelIds).fetch()).filter(isDMorGM)),
  );

export const openChannelIfNeeded = (serverUrl: string, channelId: string) =>
  openChannelsIfNeeded(serverUrl, [channelId]);

/**
 * Unlike `openChannelsIfNeeded` this doesn't filter by `isDMorGM`, so the query must yield only
 * direct and group channels.
 */
export const openAllUnreadChannels = (serverUrl: string) =>
  attempt('error on openAllUnreadChannels', serverUrl, async ({ database }) =>
    openChannels(serverUrl, await queryAllUnreadDMsAndGMsIds(database).fetch()),
  );

const openChannels = (serverUrl: string, channels: ChannelModel[]) =>
  attempt('error on openChannels', serverUrl, async ({ database }) => {
    const userId = await getCurrentUserId(database);
    // Read once, so that all channels opened together get the same time, and taken from the
    // server's clock rather than the device's.
    const now = String(serverNow(serverUrl));
    const stored = await Promise.all(
      [DIRECT_CHANNEL_SHOW, GROUP_CHANNEL_SHOW].map((category) =>
        queryPreferencesByCategoryAndName(database, category).fetch(),
      ),
    );
    // Any stored value but 'false' counts as shown. The keys are built the same way for stored
    // rows and for new preferences, so the two can be compared.
    const shown = new Set(stored.flat().flatMap((row) => (row.value === 'false' ? [] : buildPreferenceKey(row))));
    // A channel without a stored row isn't in `shown` and is opened like a hidden one. One that
    // shows already is left out entirely, so its opening time doesn't change either. If that goes
    // for all channels, `savePreference` gets an empty list and sends nothing.
    const preferences = channels.flatMap((channel) => {
      const show = visibilityOf(channel, userId, { visible: true });
      if (shown.has(buildPreferenceKey(show))) return [];
      return [show, { user_id: userId, category: CHANNEL_OPEN_TIME, name: channel.id, value: now }];
    });
    return savePreference(serverUrl, preferences);
  });

export const setDirectChannelVisible = (serverUrl: string, channelId: string, visible = true) =>
  attempt('error on setDirectChannelVisible', serverUrl, async ({ database }) => {
    const channel = await getChannelById(database, channelId);
    // An unknown channel, or one that is neither a direct nor a group message, gives an empty
    // answer without an error.
    if (!channel || !isDMorGM(channel)) return {};
    return savePreference(serverUrl, [visibilityOf(channel, await getCurrentUserId(database), { visible })]);
  });

/**
 * `getVisibilityKey` supplies the category and the name that fit the kind of channel. The value is
 * the text 'true' or 'false', because preferences hold strings.
 */
const visibilityOf = (channel: ChannelModel, userId: string, { visible }: { visible: boolean }): ApiPreference => ({
  user_id: userId,
  ...getVisibilityKey(channel, userId),
  value: String(visible),
});
