/*
 * Serves user groups: searching, creating and patching them, changing their members, and linking
 * them to teams and channels. Memberships and links are pairs with the group on the left, so
 * `ofRight` finds the groups of a user, team or channel, and `ofLeft` the members of a group.
 * Routes that change something demand MANAGE_SYSTEM, write to the store and then send websocket
 * events. Lists of groups go out through `show`, which adds the member count.
 */
import { readableChannel } from '@server/channel/channel_access';
import { created, invalid, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { demand } from '@server/role/roles';
import type { Store } from '@server/store';
import { Permissions } from '@/constants/permissions';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiGroup } from '@/types/group';

type Link = 'channel' | 'team';

export const groupRoutes = routes({
  'GET /groups': (call) => {
    const term = (call.query.get('q') ?? '').toLowerCase();
    // Term and names are compared in lower case, and the two names are joined by a space, so a
    // group `crew` shown as `Night Watch` is found by `NIGHT` and also by `crew n`.
    const found = [...call.store.groups.values()].filter(
      (group) =>
        `${group.name} ${group.display_name}`.toLowerCase().includes(term) &&
        (group.allow_reference || !call.flag('filter_allow_reference')) &&
        (group.update_at ?? 0) >= call.number('since'),
    );
    return show(call, call.page(found));
  },
  'GET /channels/:channel/groups': (call) => listed(call, call.store.groupChannels.ofRight(readableChannel(call).id)),
  'GET /teams/:team/groups': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.VIEW_TEAM, teamId: call.part('team') });
    return listed(call, call.store.groupTeams.ofRight(call.part('team')));
  },
  'GET /users/:user/groups': (call) => listed(call, call.store.groupMembers.ofRight(call.part('user'))).groups,

  'POST /groups': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.MANAGE_SYSTEM });
    const name = call.body.text('name').toLowerCase();
    // The name is lowered before this test, so `Night-Watch` passes as `night-watch`, while a name
    // with a space or none at all is refused.
    if (!/^[a-z0-9._-]+$/.test(name)) throw invalid('name');
    const group = addGroup(call.store, name, {
      display_name: call.body.text('display_name') || name,
      userIds: call.body.texts('user_ids'),
    });
    announceGroup(call, group);
    return created(group);
  },
  'PUT /groups/:group/patch': (call) => {
    const group = managedGroup(call);
    // The stored group itself is changed, so nothing has to be put back. An `allow_reference` sent
    // as the text `true` is skipped, because the present value is a boolean.
    call.body.patch(group, ['name', 'display_name', 'allow_reference']);
    announceGroup(call, group);
    return group;
  },
  'POST /groups/:group/members': (call) => {
    const group = managedGroup(call);
    for (const user_id of call.body.texts('user_ids')) {
      call.store.groupMembers.set(group.id, user_id, true);
      const data = { group_member: JSON.stringify({ group_id: group.id, user_id }) };
      call.chat.hub.send(WebsocketEvents.GROUP_MEMBER_ADD, data, { user_id });
    }
    announceGroup(call, group);
  },
  'DELETE /groups/:group/members': (call) => {
    const group = managedGroup(call);
    for (const user_id of call.body.texts('user_ids')) {
      call.store.groupMembers.delete(group.id, user_id);
      const data = { group_member: JSON.stringify({ group_id: group.id, user_id }) };
      call.chat.hub.send(WebsocketEvents.GROUP_MEMBER_DELETE, data, { user_id });
    }
    announceGroup(call, group);
  },

  'POST /groups/:group/teams/:team/link': (call) => link(call, 'team', { id: call.part('team'), linked: true }),
  'DELETE /groups/:group/teams/:team/link': (call) => link(call, 'team', { id: call.part('team'), linked: false }),
  'POST /groups/:group/channels/:channel/link': (call) =>
    link(call, 'channel', { id: call.part('channel'), linked: true }),
  'DELETE /groups/:group/channels/:channel/link': (call) =>
    link(call, 'channel', { id: call.part('channel'), linked: false }),
});

export function addGroup(
  store: Store,
  name: string,
  { display_name, userIds }: { display_name: string; userIds: string[] },
) {
  const now = store.now();
  const group: ApiGroup = {
    id: store.newId(),
    name,
    display_name,
    description: '',
    source: 'custom',
    remote_id: '',
    create_at: now,
    update_at: now,
    delete_at: 0,
    allow_reference: true,
  };
  store.groups.set(group.id, group);
  for (const userId of userIds) store.groupMembers.set(group.id, userId, true);
  return group;
}

/**
 * Spreads into a new object, so the count never ends up in the stored group, where it would go
 * stale.
 */
const counted = (store: Store, group: ApiGroup) => ({
  ...group,
  member_count: store.groupMembers.ofLeft(group.id).size,
});

const show = ({ store }: Call, groups: ApiGroup[]) => groups.map((group) => counted(store, group));

function listed(call: Call, links: ReadonlyMap<string, true>) {
  // A link whose group isn't in the store yields an empty list here, which `flatMap` drops.
  const groups = Array.from(links.keys()).flatMap((id) => call.store.groups.get(id) ?? []);
  const shown = groups.filter(({ allow_reference }) => allow_reference || !call.flag('filter_allow_reference'));
  return { groups: show(call, shown), total_group_count: shown.length };
}

function managedGroup(call: Call<'group'>) {
  // Asked before the lookup, so only someone who may manage groups learns whether an id exists.
  demand(call.chat, call.user.id, { permission: Permissions.MANAGE_SYSTEM });
  const group = call.store.groups.get(call.part('group'));
  if (!group) throw notFound('group');
  return group;
}

/**
 * Call this after the change: the count is read from the store at this moment, and the event must
 * carry the new `update_at`, which `since` is compared with.
 */
function announceGroup({ chat, store }: Call, group: ApiGroup) {
  group.update_at = store.now();
  chat.hub.send(WebsocketEvents.GROUP_RECEIVED, { group: JSON.stringify(counted(store, group)) });
}

/**
 * The order matters: `link` takes index 0 for a removed link and 1 for a new one.
 */
const LINK_EVENTS = {
  team: [WebsocketEvents.GROUP_DISSOCIATED_TO_TEAM, WebsocketEvents.GROUP_ASSOCIATED_TO_TEAM],
  channel: [WebsocketEvents.GROUP_DISSOCIATED_TO_CHANNEL, WebsocketEvents.GROUP_ASSOCIATED_TO_CHANNEL],
} as const;

function link(call: Call<'group'>, kind: Link, { id, linked }: { id: string; linked: boolean }) {
  const group = managedGroup(call);
  const links = kind === 'team' ? call.store.groupTeams : call.store.groupChannels;
  if (linked) links.set(group.id, id, true);
  else links.delete(group.id, id);
  // For a team this gives the key `group_team`, whose value is a JSON text with `group_id` and
  // `team_id`, not an object.
  const data = { [`group_${kind}`]: JSON.stringify({ group_id: group.id, [`${kind}_id`]: id }) };
  call.chat.hub.send(LINK_EVENTS[kind][linked ? 1 : 0], data, { [`${kind}_id`]: id });
}
