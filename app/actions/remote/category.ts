/** The categories of the channel list, on the server. */

import { attempt, attemptLocally } from '@/actions/attempt';
import { storeCategories } from '@/actions/local/category';
import { about, inOrder } from '@/actions/order';
import { orResync } from '@/actions/resync';
import { wish } from '@/actions/wish/wish';
import { Categories } from '@/constants';
import { getIsChannelFavorited, queryCategoriesByTeamIds } from '@/database/queries/category';
import { getChannelById } from '@/database/queries/channel';
import { getCurrentTeamId } from '@/database/queries/system';
import { queryMyTeams } from '@/database/queries/team';
import { showFavoriteChannelSnackbar } from '@/navigation/snack_bar';
import { inNextTurn } from '@/utils/async/in_turn';
import { isDMorGM } from '@/utils/channel/channel';

const { CHANNELS_CATEGORY, DMS_CATEGORY, FAVORITES_CATEGORY } = Categories;

/** Fetches and stores a team's categories. `prune` deletes stored ones that the server no longer has. */
export const fetchCategories = (
  serverUrl: string,
  teamId: string,
  { prune = false, fetchOnly = false }: { prune?: boolean; fetchOnly?: boolean } = {},
) =>
  attempt('error on fetchCategories', serverUrl, async ({ client }) => {
    const categories = await client.getCategories('me', teamId);
    if (!fetchOnly) await storeCategories(serverUrl, categories, { prune });
    return { categories };
  });

/**
 * Call it when the user has joined a channel: the server puts it into a category without sending an event. A direct or
 * group message, which has an empty `channelTeamId`, is put into one in every team.
 */
export const refreshCategories = (serverUrl: string, channelTeamId: string) =>
  attemptLocally('error on refreshCategories', serverUrl, async ({ database }) => {
    const refresh = (teamId: string) =>
      inNextTurn('refresh categories', `${serverUrl} ${teamId}`, () =>
        inOrder(serverUrl, [about.categories()], () =>
          orResync(serverUrl, fetchCategories(serverUrl, teamId, { prune: true })),
        ),
      );
    await Promise.all((channelTeamId ? [channelTeamId] : await queryMyTeams(database).fetchIds()).map(refresh));
    return {};
  });

/**
 * Adds a channel to the favorites or removes it. That shows at once; the server's event then brings the channel's place
 * in its category.
 */
export const toggleFavoriteChannel = (
  serverUrl: string,
  channelId: string,
  { showSnackBar = false }: { showSnackBar?: boolean } = {},
) =>
  attemptLocally('error on toggleFavoriteChannel', serverUrl, async ({ database }) => {
    const channel = await getChannelById(database, channelId);
    if (!channel) return { error: new Error('channel not found') };
    const teamId = channel.teamId || (await getCurrentTeamId(database));
    const isFavorite = await getIsChannelFavorited(database, teamId, channelId);
    const defaultType = isDMorGM(channel) ? DMS_CATEGORY : CHANNELS_CATEGORY;
    const targetType = isFavorite ? defaultType : FAVORITES_CATEGORY;
    const categories = await queryCategoriesByTeamIds(database, [teamId]).fetch();
    const target = categories.find(({ type }) => type === targetType);
    if (!target) return { error: new Error('target category not found') };

    const value = { category_id: target.id };
    const { error } = await wish(serverUrl, { kind: 'channel_place', subject: `${teamId} ${channelId}`, value });
    if (error) return { error };
    if (showSnackBar)
      void showFavoriteChannelSnackbar(() => toggleFavoriteChannel(serverUrl, channelId), { favorited: !isFavorite });
    return { data: true };
  });
