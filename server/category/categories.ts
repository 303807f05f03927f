/*
 * Serves the sidebar of a user in a team: an ordered list of categories that hold channel ids. The
 * list is built by standard at first use and kept in store.categories; the handlers get it through
 * own, which checks the caller's rights, and announce what they change over the websocket. A
 * channel has to leave its category before place lists it elsewhere, since place doesn't look for
 * duplicates.
 */
import { isConversation } from '@server/channel/channel_access';
import { created, forbidden, invalid, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { demandSelf } from '@server/role/roles';
import type { Store } from '@server/store';
import { CHANNELS_CATEGORY, DMS_CATEGORY, FAVORITES_CATEGORY } from '@/constants/categories';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiCategories, ApiCategory } from '@/types/category';
import type { ApiChannel } from '@/types/channel';

type CategoryCall = Call<'team' | 'user'>;

const STEP = 10;

export const categoryRoutes = routes({
  'GET /users/:user/teams/:team/channels/categories': (call): ApiCategories => {
    const categories = own(call);
    return { categories, order: categories.map(({ id }) => id) };
  },
  'POST /users/:user/teams/:team/channels/categories': (call) => created(addCategory(call)),
  'PUT /users/:user/teams/:team/channels/categories': (call) => changeCategories(call),
  'PUT /users/:user/teams/:team/channels/categories/order': (call) => reorder(call, call.body.list()),
  'DELETE /users/:user/teams/:team/channels/categories/:category': (call) => {
    const category = find(call, call.part('category'));
    // The standard categories must stay: place needs them to put channels in.
    if (category.type !== 'custom') throw forbidden();
    const left = own(call).filter((other) => other !== category);
    call.store.categories.set(call.part('user'), call.part('team'), left);
    // Each goes to the front, so the order is reversed: a and b, in this order, end up as b, a.
    for (const id of category.channel_ids) place(call.store, left, id);
    announce(call, WebsocketEvents.CATEGORY_DELETED, { category_id: category.id });
  },
});

/** Puts a new channel first in the category of its kind; a conversation in that of every team. */
export function placeInSidebar(store: Store, userId: string, channel: ApiChannel) {
  // Only lists that exist are changed. Those of other teams are built from the memberships when
  // they are first needed.
  for (const [teamId, categories] of store.categories.ofLeft(userId)) {
    const known = categories.some(({ channel_ids }) => channel_ids.includes(channel.id));
    if (!known && (isConversation(channel) || teamId === channel.team_id)) place(store, categories, channel.id);
  }
}

export function removeFromSidebar(store: Store, userId: string, channelId: string) {
  for (const categories of store.categories.ofLeft(userId).values()) take(categories, channelId);
}

function categoriesOf(store: Store, userId: string, teamId: string) {
  return store.categories.get(userId, teamId) ?? store.categories.set(userId, teamId, standard(store, userId, teamId));
}

function own(call: CategoryCall) {
  demandSelf(call.chat, call.user.id, call.part('user'));
  // Someone who was never in the team gives undefined here, and someone who left a value other
  // than 0, so both are turned away.
  if (call.store.teamMembers.get(call.part('team'), call.part('user'))?.delete_at !== 0) throw forbidden();
  return categoriesOf(call.store, call.part('user'), call.part('team'));
}

/** The categories that everybody begins with. */
function standard(store: Store, userId: string, teamId: string): ApiCategory[] {
  const channels = Array.from(store.channelMembers.ofRight(userId).keys()).flatMap(
    (id) => store.channels.get(id) ?? [],
  );
  const inTeam = channels.filter(({ team_id }) => team_id === teamId);
  const lists = {
    [FAVORITES_CATEGORY]: [],
    [CHANNELS_CATEGORY]: inTeam.sort((a, b) => (a.display_name.toLowerCase() < b.display_name.toLowerCase() ? -1 : 1)),
    [DMS_CATEGORY]: channels.filter(isConversation).sort((a, b) => b.last_post_at - a.last_post_at),
  };
  const names = { favorites: 'Favorites', channels: 'Channels', direct_messages: 'Direct Messages' };
  return ([FAVORITES_CATEGORY, CHANNELS_CATEGORY, DMS_CATEGORY] as const).map((type, at) => ({
    id: `${type}_${userId}_${teamId}`,
    team_id: teamId,
    user_id: userId,
    type,
    display_name: names[type],
    sorting: type === DMS_CATEGORY ? 'recent' : 'alpha',
    sort_order: at * STEP,
    muted: false,
    collapsed: false,
    channel_ids: lists[type].map(({ id }) => id),
  }));
}

function find(call: CategoryCall, id: string) {
  const category = own(call).find((one) => one.id === id);
  if (!category) throw notFound('category');
  return category;
}

function addCategory(call: CategoryCall) {
  const categories = own(call);
  const name = call.body.text('display_name').trim();
  if (!name) throw invalid('display_name');
  const category: ApiCategory = {
    id: call.store.newId(),
    team_id: call.part('team'),
    user_id: call.part('user'),
    type: 'custom',
    display_name: name,
    sorting: '',
    sort_order: STEP,
    muted: false,
    collapsed: false,
    channel_ids: [],
  };
  // The new category isn't in the list yet, so an id given twice is taken once. An id that no
  // category holds is left out.
  for (const id of call.body.texts('channel_ids')) if (take(categories, id)) category.channel_ids.push(id);
  categories.splice(1, 0, category);
  announce(call, WebsocketEvents.CATEGORY_CREATED, { category: JSON.stringify(category) });
  // In a standard list the new category shares 10 with the one it pushed back. Numbering by
  // position turns 0, 10, 10, 20 into 0, 10, 20, 30.
  reorder(
    call,
    categories.map(({ id }) => id),
  );
  return category;
}

/** Ignores `sort_order`, which clients send as well: the order of the categories has its own route. */
function changeCategories(call: CategoryCall) {
  const categories = own(call);
  // A set, since one request may touch the same category several times, as the source or the
  // target of a move.
  const changed = new Set<ApiCategory>();
  for (const body of call.body.records()) {
    const category = find(call, body.text('id'));
    body.patch(category, ['display_name', 'sorting', 'muted', 'collapsed']);
    const ids = body.texts('channel_ids').filter((id) => call.store.channelMembers.has(id, call.part('user')));
    // Must be worked out before channel_ids is replaced. If a, b, c becomes c, a, this is b.
    const dropped = category.channel_ids.filter((id) => !ids.includes(id));
    for (const id of ids) {
      const former = take(categories, id);
      if (former) changed.add(former);
    }
    category.channel_ids = ids;
    changed.add(category);
    // A channel can't drop out of the sidebar this way: it returns to the front of its standard
    // category. That may be the very one being changed: if Channels holds a, b and only a is sent,
    // the result is b, a.
    for (const id of dropped) changed.add(place(call.store, categories, id));
  }
  announce(call, WebsocketEvents.CATEGORY_UPDATED, { updatedCategories: JSON.stringify([...changed]) });
  return [...changed];
}

function reorder(call: CategoryCall, order: string[]) {
  const categories = own(call);
  // Each category must be named, but unknown ids pass and only leave a gap: with an unknown x, the
  // order x, a, b gives a 10 and b 20.
  if (categories.some(({ id }) => !order.includes(id))) throw invalid('order');
  for (const category of categories) category.sort_order = order.indexOf(category.id) * STEP;
  // The first route returns the list as it stands, so its own order must follow sort_order.
  categories.sort((a, b) => a.sort_order - b.sort_order);
  announce(call, WebsocketEvents.CATEGORY_ORDER_UPDATED, { order });
  return order;
}

/**
 * Puts the channel first in Channels or Direct Messages. An id without a channel in the store
 * counts as a team channel.
 */
function place(store: Store, categories: ApiCategory[], channelId: string) {
  const channel = store.channels.get(channelId);
  const type = channel && isConversation(channel) ? DMS_CATEGORY : CHANNELS_CATEGORY;
  const category = categories.find((one) => one.type === type);
  if (!category) throw notFound('category');
  category.channel_ids.unshift(channelId);
  return category;
}

/**
 * Returns the category that held the channel, or undefined if none did, by which callers tell
 * whether anything moved.
 */
function take(categories: ApiCategory[], channelId: string) {
  const category = categories.find(({ channel_ids }) => channel_ids.includes(channelId));
  if (category) category.channel_ids = category.channel_ids.filter((id) => id !== channelId);
  return category;
}

const announce = (call: CategoryCall, event: string, data: Record<string, unknown>) =>
  call.chat.hub.send(event, data, { user_id: call.part('user'), team_id: call.part('team') });
