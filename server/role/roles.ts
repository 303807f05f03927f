import type { Chat } from '@server/chat';
import { forbidden, notFound } from '@server/http/answer';
import { routes } from '@server/http/router';
import type { Store } from '@server/store';
import { Permissions } from '@/constants/permissions';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiChannel } from '@/types/channel';
import type { ApiRole } from '@/types/role';

const GUEST_IN_CHANNEL = [
  Permissions.READ_CHANNEL,
  Permissions.CREATE_POST,
  Permissions.EDIT_POST,
  Permissions.DELETE_POST,
  Permissions.ADD_REACTION,
  Permissions.REMOVE_REACTION,
  Permissions.UPLOAD_FILE,
  Permissions.USE_CHANNEL_MENTIONS,
  Permissions.USE_SLASH_COMMANDS,
];

const GUEST_ON_SERVER = [Permissions.CREATE_DIRECT_CHANNEL, Permissions.CREATE_GROUP_CHANNEL];

const PERMISSIONS: Record<string, string[]> = {
  system_guest: GUEST_ON_SERVER,
  system_user: [
    ...GUEST_ON_SERVER,
    Permissions.CREATE_TEAM,
    Permissions.LIST_PUBLIC_TEAMS,
    Permissions.JOIN_PUBLIC_TEAMS,
    Permissions.VIEW_MEMBERS,
    Permissions.CREATE_EMOJIS,
    Permissions.DELETE_EMOJIS,
  ],
  system_admin: [
    ...Object.values(Permissions).flatMap((name) => (typeof name === 'string' ? name : [])),
    Permissions.CHANNEL_MODERATED_PERMISSIONS.CREATE_REACTIONS,
  ],
  team_guest: [Permissions.VIEW_TEAM],
  team_user: [
    Permissions.VIEW_TEAM,
    Permissions.LIST_TEAM_CHANNELS,
    Permissions.READ_PUBLIC_CHANNEL,
    Permissions.JOIN_PUBLIC_CHANNELS,
    Permissions.CREATE_PUBLIC_CHANNEL,
    Permissions.CREATE_PRIVATE_CHANNEL,
    Permissions.INVITE_USER,
    Permissions.ADD_USER_TO_TEAM,
  ],
  team_admin: [
    Permissions.MANAGE_TEAM,
    Permissions.MANAGE_TEAM_ROLES,
    Permissions.MANAGE_CHANNEL_ROLES,
    Permissions.REMOVE_USER_FROM_TEAM,
    Permissions.CONVERT_PUBLIC_CHANNEL_TO_PRIVATE,
    Permissions.DELETE_OTHERS_POSTS,
  ],
  channel_guest: GUEST_IN_CHANNEL,
  channel_user: [
    ...GUEST_IN_CHANNEL,
    Permissions.USE_GROUP_MENTIONS,
    Permissions.GET_PUBLIC_LINK,
    Permissions.MANAGE_PUBLIC_CHANNEL_MEMBERS,
    Permissions.MANAGE_PRIVATE_CHANNEL_MEMBERS,
    Permissions.MANAGE_PUBLIC_CHANNEL_PROPERTIES,
    Permissions.MANAGE_PRIVATE_CHANNEL_PROPERTIES,
    Permissions.DELETE_PUBLIC_CHANNEL,
    Permissions.DELETE_PRIVATE_CHANNEL,
    Permissions.ADD_BOOKMARK_PUBLIC_CHANNEL,
    Permissions.ADD_BOOKMARK_PRIVATE_CHANNEL,
    Permissions.EDIT_BOOKMARK_PUBLIC_CHANNEL,
    Permissions.EDIT_BOOKMARK_PRIVATE_CHANNEL,
    Permissions.DELETE_BOOKMARK_PUBLIC_CHANNEL,
    Permissions.DELETE_BOOKMARK_PRIVATE_CHANNEL,
  ],
  channel_admin: [Permissions.MANAGE_CHANNEL_ROLES],
};

export function addRoles(store: Store) {
  for (const [name, permissions] of Object.entries(PERMISSIONS)) {
    store.roles.set(name, { id: store.newId(), name, permissions: [...permissions], built_in: true });
  }
}

/** Where a permission is needed. Without a channel or team, the user must have it on the whole server. */
export interface PermissionScope {
  channel?: ApiChannel;
  teamId?: string;
}

/** Whether one of the user's roles on the server, in the team or in the channel grants the permission. */
export function may(
  { store }: Chat,
  userId: string,
  { permission, channel, teamId }: { permission: string } & PermissionScope,
) {
  const team = store.teamMembers.get(channel?.team_id || teamId || '', userId);
  const names = [
    store.users.get(userId)?.roles,
    team?.delete_at ? undefined : team?.roles,
    channel && store.channelMembers.get(channel.id, userId)?.roles,
  ];
  return names
    .flatMap((roles) => roles?.split(' ') ?? [])
    .some((name) => store.roles.get(name)?.permissions.includes(permission));
}

export function demand(chat: Chat, userId: string, { permission, ...scope }: { permission: string } & PermissionScope) {
  if (!may(chat, userId, { permission, ...scope })) throw forbidden();
}

/** Refuses access to another user's data, except for those who may edit other users. */
export function demandSelf(chat: Chat, userId: string, ownerId: string) {
  if (userId !== ownerId) demand(chat, userId, { permission: Permissions.EDIT_OTHER_USERS });
}

/** Picks between two permissions by the channel's type. */
export const byType = (channel: ApiChannel, ofPublic: string, ofPrivate: string) =>
  channel.type === 'O' ? ofPublic : ofPrivate;

/** The role names of a member of a team or channel. */
export function memberRoles(place: 'channel' | 'team', { scheme_guest = false, scheme_admin = false }) {
  if (scheme_guest) return `${place}_guest`;
  return scheme_admin ? `${place}_user ${place}_admin` : `${place}_user`;
}

export const roleRoutes = routes({
  'POST /roles/names': ({ store, body }) => body.list().flatMap((name) => store.roles.get(name) ?? []),

  'PUT /roles/:role/patch': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.MANAGE_ROLES });
    const role = findRole(call.store, call.part('role'));
    call.body.patch(role, ['permissions']);
    call.chat.hub.send(WebsocketEvents.ROLE_UPDATED, { role: JSON.stringify(role) });
    return role;
  },
});

function findRole(store: Store, id: string): ApiRole {
  for (const role of store.roles.values()) if (role.id === id) return role;
  throw notFound('role');
}
