/*
 * Moves a channel to another category of a team, such as the favorites. The subject is the team's
 * id and the channel's id with a space between, and the value is the category's id, or null if the
 * channel has no place. `read` and `show` work on the stored place, `ask` and `send` on the
 * server's categories.
 */
import { Categories } from '@/constants';
import type { Database } from '@/database/objects/database';
import { queryCategoryChannelsByChannelId } from '@/database/queries/category';
import { getChannelById } from '@/database/queries/channel';
import { t } from '@/i18n/messages';
import type { ApiCategory } from '@/types/category';
import { inTurn } from '@/utils/async/in_turn';
import { makeCategoryChannelId } from '@/utils/channel/category';
import type { WishKind } from './kind';

/** Shows only the new category. The channel's place within it comes with the server's event. */
export const channelPlaceWish: WishKind = {
  title: () => ({ id: t('channel_info.favorite'), defaultMessage: 'Favorite' }),
  nameSubject: async (database, subject) => (await getChannelById(database, partsOf(subject).channelId))?.displayName,

  async read({ database }, subject) {
    return { category_id: (await findPlace(database, subject))?.categoryId ?? null };
  },

  async ask({ client }, subject) {
    const { teamId, channelId } = partsOf(subject);
    // The membership itself isn't used, but if its request fails, the whole reading fails too.
    const [categories] = await Promise.all([client.getCategories('me', teamId), client.getMyChannelMember(channelId)]);
    return { category_id: categories.find(holds(channelId))?.id ?? null };
  },

  async show({ database }, subject, { category_id }) {
    const place = await findPlace(database, subject);
    if (!place || typeof category_id !== 'string') return [];
    place.prepareUpdate((row) => {
      row.categoryId = category_id;
    });
    return [place];
  },

  /**
   * The server accepts categories only as a whole. Its own may be newer than the device's, so they are fetched first.
   * Runs one at a time for each team, since two at once would undo each other.
   */
  send({ client, serverUrl }, subject, { category_id }) {
    const { teamId, channelId } = partsOf(subject);
    return inTurn('categories', `${serverUrl} ${teamId}`, async () => {
      const categories = await client.getCategories('me', teamId);
      const target = categories.find(({ id }) => id === category_id);
      if (!target) throw new Error('The category is gone');
      // The channel is already there, so nothing is sent and its position stays.
      if (holds(channelId)(target)) return;
      // Takes the channel out of each category that holds it. With A: [x, c] and the target: [y],
      // moving c sends A: [x] and the target: [c, y]. Categories that don't change are left out.
      const left = categories.filter(holds(channelId)).map((category) => ({
        ...category,
        channel_ids: category.channel_ids.filter((id) => id !== channelId),
      }));
      const joined = { ...target, channel_ids: [channelId, ...target.channel_ids] };
      await client.updateChannelCategories('me', teamId, [...left, joined].sort(favoritesLast));
    });
  },
};

/**
 * "t1 c1" gives team "t1" and channel "c1". A missing part becomes "".
 */
function partsOf(subject: string) {
  const [teamId = '', channelId = ''] = subject.split(' ');
  return { teamId, channelId };
}

async function findPlace(database: Database, subject: string) {
  const { teamId, channelId } = partsOf(subject);
  const places = await queryCategoryChannelsByChannelId(database, channelId).fetch();
  // The query goes by channel alone, so the record's id, made of team and channel, picks the place
  // in this team.
  return places.find(({ id }) => id === makeCategoryChannelId(teamId, channelId));
}

const holds =
  (channelId: string) =>
  ({ channel_ids }: ApiCategory) =>
    channel_ids.includes(channelId);

/**
 * Favorites count as 1 and others as 0, so favorites go to the end. The sort is stable, so the
 * others keep their order.
 */
const favoritesLast = (one: ApiCategory, other: ApiCategory) => Number(isFavorites(one)) - Number(isFavorites(other));

const isFavorites = ({ type }: ApiCategory) => type === Categories.FAVORITES_CATEGORY;
