import { VL_TABLES } from '@/constants/database';
import type { CategoryModel } from '@/database/models/category';
import type { CategoryChannelModel } from '@/database/models/category_channel';
import type { Database } from '@/database/objects/database';
import type { ApiCategory } from '@/types/category';
import { makeCategoryChannelId } from '@/utils/channel/category';

const { CATEGORY, CATEGORY_CHANNEL } = VL_TABLES.SERVER;

/**
 * Returns the categories of those teams in which a channel has moved, or a category has come or gone. There are as many
 * places as channels, and most syncs change none: so the records of the other teams needn't be prepared.
 */
export async function findMovedCategories(database: Database, categories: ApiCategory[]): Promise<ApiCategory[]> {
  const stored = await readPlaces(database);
  if (!stored.size) return categories;
  const listed = new Map<string, string[]>();
  for (const { id, team_id, channel_ids } of categories) {
    const places = channel_ids.map((channelId, at) => place(makeCategoryChannelId(team_id, channelId), id, at));
    listed.set(team_id, [...(listed.get(team_id) ?? []), id, ...places]);
  }
  const hasMoved = (teamId: string) => {
    const places = listed.get(teamId) ?? [];
    const before = stored.get(teamId);
    return places.length !== before?.size || places.some((one) => !before.has(one));
  };
  const moved = new Set([...listed.keys()].filter(hasMoved));
  return categories.filter(({ team_id }) => moved.has(team_id));
}

/** The stored categories and places of each team, as texts to compare. */
async function readPlaces(database: Database): Promise<Map<string, Set<string>>> {
  const [categories, channels] = await Promise.all([
    database.get<CategoryModel>(CATEGORY).query().fetchValues('id', 'team_id'),
    database.get<CategoryChannelModel>(CATEGORY_CHANNEL).query().fetchValues('id', 'category_id', 'sort_order'),
  ]);
  const teams = new Map(categories.map(({ id, team_id }) => [id, String(team_id)]));
  const places = new Map([...teams.values()].map((teamId) => [teamId, new Set<string>()]));
  for (const [id, teamId] of teams) places.get(teamId)?.add(String(id));
  for (const { id, category_id, sort_order } of channels) {
    places.get(teams.get(category_id) ?? '')?.add(place(id, category_id, sort_order));
  }
  return places;
}

const place = (...values: unknown[]) => values.join(' ');
