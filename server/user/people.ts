import type { Chat } from '@server/chat';
import { notFound } from '@server/http/answer';
import { may } from '@server/role/roles';
import { smallLetters } from '@server/small_letters';
import type { Store } from '@server/store';
import { Permissions } from '@/constants/permissions';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiUser } from '@/types/user';

export function findUser(store: Store, id: string) {
  const user = store.users.get(id);
  if (!user) throw notFound('user');
  return user;
}

export function findUserByName(store: Store, name: string) {
  const wanted = smallLetters(name);
  for (const user of store.users.values()) if (user.username === wanted) return user;
  return undefined;
}

/** A person as this viewer may see them. */
export function showUser(chat: Chat, user: ApiUser, viewerId: string): ApiUser {
  if (user.id === viewerId || may(chat, viewerId, { permission: Permissions.EDIT_OTHER_USERS })) return user;
  return withoutPrivateParts(chat.store, user);
}

export const showUsers = (chat: Chat, users: Iterable<ApiUser>, viewerId: string) =>
  Array.from(users, (user) => showUser(chat, user, viewerId));

/** Tells everybody that a person changed. */
export function announceUser({ store, hub }: Chat, user: ApiUser) {
  user.update_at = store.now();
  hub.send(WebsocketEvents.USER_UPDATED, { user }, { user_id: user.id });
  const omit_users = { [user.id]: true };
  hub.send(WebsocketEvents.USER_UPDATED, { user: withoutPrivateParts(store, user) }, { omit_users });
}

export const isGuest = (user: ApiUser) => user.roles.includes(Permissions.SYSTEM_GUEST_ROLE);

function withoutPrivateParts(store: Store, { notify_props, mfa_active, ...user }: ApiUser): ApiUser {
  const { ShowEmailAddress, ShowFullName } = store.config;
  return {
    ...user,
    ...(ShowEmailAddress === 'false' && { email: '' }),
    ...(ShowFullName === 'false' && { first_name: '', last_name: '' }),
  };
}
