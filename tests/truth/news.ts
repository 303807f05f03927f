/** Changes that a device only hears of. */

import type { PlainClient } from '@server/testing/plain_client';
import type { ApiCategories } from '@/types/category';
import type { ApiRole } from '@/types/role';
import { NEWS } from './picture';

interface Made {
  id: string;
}

interface Makers {
  /** The holder of a device, at another one. */
  me: PlainClient;
  /** An administrator. */
  ann: PlainClient;
  configure(config: object): Promise<unknown>;
}

/**
 * Causes each event that changes what a device stores. Pauses before a later one could bring what the device has missed
 * of an earlier one.
 */
export async function* makeNews({ me, ann, configure }: Makers) {
  const harbour = await me.ask<Made>('GET', '/teams/name/harbour');
  const square = await me.ask<Made>('GET', `/teams/${harbour.id}/channels/name/town-square`);
  const team = `/users/me/teams/${harbour.id}`;
  const categories = `${team}/channels/categories`;
  const preferences = '/users/me/preferences';
  const found = (name: string) =>
    me.ask<Made>('POST', '/channels', { ...nameOf(name), team_id: harbour.id, type: 'O' });
  const prefer = (name: string, value = 'true') => ({ user_id: me.id, category: 'display_settings', name, value });

  const [quiet, busy, other] = [await found('quiet'), await found('busy'), await found('other')];
  for (const { id } of [busy, other]) await me.ask('POST', `/channels/${id}/members`, { user_id: ann.id });
  const account = { username: 'news', email: 'news@example.com', password: 'secret-secret' };
  const newcomer = await ann.ask<Made>('POST', '/users', account);
  await me.ask('POST', '/channels/direct', [me.id, newcomer.id]);
  await me.ask('POST', '/channels/group', [me.id, ann.id, newcomer.id]);
  const brief = await me.ask<Made>('POST', '/teams', nameOf('brief'));
  const lasting = await me.ask<Made>('POST', '/teams', nameOf('lasting'));
  const form = new FormData();
  form.set('emoji', JSON.stringify({ name: `${NEWS}emoji` }));
  form.set('image', new Blob(['picture']), 'emoji.png');
  await me.fetch('POST', '/emoji', { body: form });
  const group = await ann.ask<Made>('POST', '/groups', nameOf('group'));
  await ann.ask('POST', `/groups/${group.id}/members`, { user_ids: [me.id] });
  await ann.ask('POST', `/groups/${group.id}/teams/${harbour.id}/link`);
  const bookmarks = `/channels/${busy.id}/bookmarks`;
  const bookmark = (display_name: string) =>
    me.ask<Made>('POST', bookmarks, { display_name, link_url: 'https://example.com' });
  const [first, second] = [await bookmark('First'), await bookmark('Second')];
  await me.ask('PUT', preferences, [prefer('use_military_time')]);
  await me.ask('PUT', preferences, [prefer('channel_display_mode', 'full'), prefer('link_previews')]);
  const posts: Made[] = [];
  for (const text of ['Edited', 'Deleted', 'Marked', 'Discussed']) posts.push(await ann.post(square.id, text));
  const [edited, deleted, marked, discussed] = posts.map(({ id }) => id);
  await me.post(square.id, 'Answer', { root_id: discussed });
  yield;

  await ann.post(square.id, 'Reply', { root_id: discussed });
  await ann.ask('PUT', `/posts/${edited}/patch`, { message: 'Otherwise' });
  await ann.ask('DELETE', `/posts/${deleted}`);
  await ann.ask('POST', '/reactions', { user_id: ann.id, post_id: marked, emoji_name: 'smile' });
  await ann.ask('POST', `/users/me/posts/${marked}/ack`);
  for (const { id } of [busy, other]) await ann.post(id, 'Unread');
  await me.ask('DELETE', `/channels/${quiet.id}`);
  const category = await me.ask<Made>('POST', categories, { display_name: 'News', channel_ids: [busy.id] });
  await me.ask('POST', `${bookmarks}/${second.id}/sort_order`, 0);
  await ann.ask('PUT', `/teams/${brief.id}/patch`, { display_name: 'Short' });
  await ann.ask('PUT', `/teams/${brief.id}/members/${me.id}/schemeRoles`, { scheme_admin: false });
  await ann.ask('DELETE', `/teams/${lasting.id}`);
  const [role] = await ann.ask<ApiRole[]>('POST', '/roles/names', ['system_user']);
  await ann.ask('PUT', `/roles/${role?.id}/patch`, { permissions: role?.permissions.slice(1) });
  await me.ask('PUT', '/users/me/status', { user_id: me.id, status: 'dnd' });
  await me.ask('PUT', '/users/me/patch', { notify_props: { mention_keys: 'news' } });
  await configure({ SiteName: 'News' });
  yield;

  await ann.ask('DELETE', `/users/me/posts/${marked}/reactions/smile`);
  await ann.ask('DELETE', `/users/me/posts/${marked}/ack`);
  await me.ask('PUT', `${team}/threads/${discussed}/read/${Date.now()}`);
  await me.ask('POST', '/channels/members/me/view', { channel_id: busy.id, prev_channel_id: other.id });
  await me.ask('POST', '/channels/members/me/view', { channel_id: square.id });
  await ann.ask('POST', `/channels/${quiet.id}/restore`);
  await me.ask('PATCH', `${bookmarks}/${first.id}`, { display_name: 'Best' });
  await me.ask('DELETE', `${bookmarks}/${second.id}`);
  await me.ask('DELETE', `/teams/${brief.id}/members/${me.id}`);
  await ann.ask('POST', `/teams/${lasting.id}/restore`);
  await ann.ask('PUT', `/users/${me.id}/roles`, { roles: 'system_user system_admin' });
  await ann.ask('DELETE', `/groups/${group.id}/members`, { user_ids: [me.id] });
  await ann.ask('DELETE', `/groups/${group.id}/teams/${harbour.id}/link`);
  await me.ask('POST', `${preferences}/delete`, [prefer('link_previews')]);
  yield;

  await me.ask('DELETE', `${team}/threads/${discussed}/following`);
  await me.ask('POST', `/users/me/posts/${marked}/set_unread`);
  await me.ask('PUT', `/channels/${busy.id}/patch`, { header: 'Read this' });
  await ann.ask('PUT', `/channels/${other.id}/privacy`, { privacy: 'P' });
  await me.ask('PUT', `/channels/${quiet.id}/members/me/notify_props`, { mark_unread: 'mention' });
  await me.ask('DELETE', `/channels/${busy.id}/members/${ann.id}`);
  await me.ask('PUT', categories, [{ ...category, display_name: 'Newer' }]);
  const { order } = await me.ask<ApiCategories>('GET', categories);
  await me.ask('PUT', `${categories}/order`, order.reverse());
  yield;

  await me.ask('DELETE', `${categories}/${category.id}`);
  await ann.ask('DELETE', `/channels/${other.id}/members/${me.id}`);
  yield;
}

const nameOf = (name: string) => ({ name: NEWS + name, display_name: name });
