/**
 * Handles events about the categories of the channel list. If an event can't be read, fetches the categories instead.
 */
import { attemptLocally } from '@/actions/attempt';
import { deleteCategory, storeCategories } from '@/actions/local/category';
import { fetchCategories } from '@/actions/remote/category';
import { withChannelIds } from '@/client/rest/category';
import { queryCategoriesById } from '@/database/queries/category';
import type { ApiCategory } from '@/types/category';
import type { WebsocketEventMessage } from '@/types/websocket';
import { logError } from '@/utils/log';
import { ensureString, isArrayOf, isStringArray, safeParseJSON } from '@/utils/values';

/**
 * An event without a category is ignored, whereas one whose category can't be read leads to
 * `repair`.
 */
export async function handleCategoryCreatedEvent(serverUrl: string, message: WebsocketEventMessage) {
  if (!message.data.category) return {};
  const category = safeParseJSON(message.data.category);
  if (isCategory(category)) return addOrUpdateCategories(serverUrl, [category]);
  return repair('handleCategoryCreatedEvent', serverUrl, { message, prune: false });
}

export async function handleCategoryUpdatedEvent(serverUrl: string, message: WebsocketEventMessage) {
  if (!message.data.updatedCategories) return {};
  const categories = safeParseJSON(message.data.updatedCategories);
  // The list is stored only if it passes as a whole. Otherwise none of it is, and the team's
  // categories are fetched.
  if (isArrayOf(categories, isCategory)) return addOrUpdateCategories(serverUrl, categories);
  return repair('handleCategoryUpdatedEvent', serverUrl, { message, prune: true });
}

/** Stores the categories of an event. Others stay. */
export const addOrUpdateCategories = (serverUrl: string, categories: ApiCategory[]) =>
  storeCategories(serverUrl, categories.map(withChannelIds));

export async function handleCategoryOrderUpdatedEvent(serverUrl: string, message: WebsocketEventMessage) {
  const { order } = message.data;
  if (!isStringArray(order) || !order.length) return {};
  // A failure to store arrives here as `error` rather than as an exception, and fetching then
  // replaces the local reordering.
  const { error } = await storeOrder(serverUrl, order);
  return error ? repair('handleCategoryOrderUpdatedEvent', serverUrl, { message, prune: false }) : {};
}

const storeOrder = (serverUrl: string, order: string[]) =>
  attemptLocally('Failed to order categories', serverUrl, async ({ database, operator }) => {
    // Only categories that are stored and named in `order` are found, so `indexOf` can't return -1
    // below. Others keep their place.
    const categories = await queryCategoriesById(database, order).fetch();
    const models = categories.map((category) =>
      category.prepareUpdate((row) => {
        // The position in the event counts, even if the device lacks some of the categories: with
        // `['a', 'b', 'c']` and no stored `b`, `a` gets 0 and `c` gets 2.
        row.sortOrder = order.indexOf(row.id);
      }),
    );
    await operator.batchRecords(models, 'handleCategoryOrderUpdatedEvent');
    return {};
  });

/** Deletes the category, then fetches the others, which now contain its channels. */
export async function handleCategoryDeletedEvent(serverUrl: string, { data, broadcast }: WebsocketEventMessage) {
  if (data.category_id) await deleteCategory(serverUrl, ensureString(data.category_id));
  // Runs even if the event named no category to delete, but needs a team, because categories are
  // fetched by team.
  return broadcast.team_id ? fetchCategories(serverUrl, broadcast.team_id) : {};
}

/**
 * Falls back to the server's state for the team in the event's broadcast. Without a team it only
 * logs, and returns an empty result.
 */
async function repair(
  name: string,
  serverUrl: string,
  { message, prune }: { message: WebsocketEventMessage; prune: boolean },
) {
  logError(`Category WS: ${name}`, message.broadcast);
  return message.broadcast.team_id ? fetchCategories(serverUrl, message.broadcast.team_id, { prune }) : {};
}

/**
 * Looks for nothing but an `id`, so `{ id: 'x' }` passes. Null has to be excluded first: its
 * `typeof` is 'object' too, and `in` would throw on it.
 */
const isCategory = (value: unknown): value is ApiCategory =>
  typeof value === 'object' && value !== null && 'id' in value;
