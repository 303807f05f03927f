import type { Chat } from '@server/chat';
import type { Fields } from '@server/http/fields';
import { routes } from '@server/http/router';
import { demandSelf } from '@server/role/roles';
import { General } from '@/constants/general';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiUser, ApiUserStatus, UserCustomStatus } from '@/types/user';
import { announceUser, findUser } from './people';

/** The statuses that people can choose. */
const STATUSES: readonly string[] = [General.ONLINE, General.AWAY, General.DND, General.OFFLINE, General.OUT_OF_OFFICE];

export const statusRoutes = routes({
  'POST /users/status/ids': ({ chat, store, body }) =>
    body.list().flatMap((id) => (store.users.has(id) ? statusOf(chat, id) : [])),
  'GET /users/:user/status': (call) => statusOf(call.chat, findUser(call.store, call.part('user')).id),
  'PUT /users/:user/status': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    const status = call.body.text('status');
    return setStatus(call.chat, call.part('user'), {
      status: STATUSES.includes(status) ? status : General.ONLINE,
      manual: true,
    });
  },
  'PUT /users/:user/status/custom': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    setCustomStatus(call.chat, findUser(call.store, call.part('user')), customStatus(call.body));
  },
  'DELETE /users/:user/status/custom': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    setCustomStatus(call.chat, findUser(call.store, call.part('user')));
  },
  'POST /users/:user/status/custom/recent/delete': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
  },
});

/** A status that the user has chosen stays until they choose another. */
export function statusOf({ store, hub }: Chat, userId: string): ApiUserStatus {
  const status = store.statuses.get(userId);
  if (status?.manual) return status;
  return {
    user_id: userId,
    status: hub.isPresent(userId) ? General.ONLINE : General.OFFLINE,
    manual: false,
    last_activity_at: status?.last_activity_at ?? 0,
  };
}

export function setStatus(chat: Chat, userId: string, { status, manual }: { status: string; manual: boolean }) {
  // Choosing "online" ends a chosen status: from now on the connection decides.
  const byHand = manual && status !== General.ONLINE;
  chat.store.statuses.set(userId, { user_id: userId, status, manual: byHand, last_activity_at: Date.now() });
  announceStatus(chat, userId, status);
  return { user_id: userId, status, manual, last_activity_at: Date.now() };
}

/** Sends a status only to the user's own devices. Clients ask for those of other people. */
export const announceStatus = ({ hub }: Chat, userId: string, status: string) =>
  hub.send(WebsocketEvents.STATUS_CHANGED, { user_id: userId, status }, { user_id: userId });

/** Sets the status "out of office" while automatic replies are on, and ends it with them. */
export function followAutoResponder(chat: Chat, { id, notify_props }: ApiUser) {
  const active = notify_props?.auto_responder_active === 'true';
  const away = statusOf(chat, id).status === General.OUT_OF_OFFICE;
  if (active !== away) setStatus(chat, id, { status: active ? General.OUT_OF_OFFICE : General.ONLINE, manual: true });
}

const customStatus = (body: Fields): UserCustomStatus => ({
  emoji: body.text('emoji'),
  text: body.text('text'),
  duration: body.text('duration'),
  ...(body.has('expires_at') && { expires_at: body.text('expires_at') }),
});

function setCustomStatus(chat: Chat, user: ApiUser, status?: UserCustomStatus) {
  const { customStatus: _, ...props } = user.props ?? {};
  user.props = status ? { ...props, customStatus: JSON.stringify(status) } : props;
  announceUser(chat, user);
}
