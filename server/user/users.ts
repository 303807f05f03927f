import { announceMember } from '@server/channel/channel_members';
import type { Chat } from '@server/chat';
import { created, invalid, notFound, Refusal } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { openRoutes, routes } from '@server/http/router';
import { demand, demandSelf, memberRoles } from '@server/role/roles';
import { endSessions } from '@server/session/sessions';
import type { Store } from '@server/store';
import { announceTeamMember, joinDefaultChannels, joinTeam } from '@server/team/team_members';
import { findTeam } from '@server/team/teams';
import { Permissions } from '@/constants/permissions';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiTeamMembership } from '@/types/team';
import type { ApiUser, UserNotifyProps } from '@/types/user';
import { announceUser, findUser, findUserByName, showUser, showUsers } from './people';
import { followAutoResponder } from './statuses';
import { usersOf } from './user_search';

const PATCHABLE = [
  ...(['username', 'email', 'first_name', 'last_name', 'nickname', 'position'] as const),
  ...(['locale', 'timezone', 'notify_props', 'props'] as const),
];

const SAML_LOCKS = [
  ['first_name', 'SamlFirstNameAttributeSet'],
  ['last_name', 'SamlLastNameAttributeSet'],
  ['nickname', 'SamlNicknameAttributeSet'],
  ['position', 'SamlPositionAttributeSet'],
] as const;

/** One object for all users who have never changed their settings. */
const STANDARD: UserNotifyProps = {
  calls_desktop_sound: 'true',
  channel: 'true',
  comments: 'never',
  desktop: 'mention',
  desktop_sound: 'true',
  desktop_threads: 'all',
  email: 'true',
  email_threads: 'all',
  first_name: 'false',
  highlight_keys: '',
  mention_keys: '',
  push: 'mention',
  push_status: 'online',
  push_threads: 'all',
};

export const openUserRoutes = openRoutes({
  'POST /users': ({ chat, store, body, query }) => {
    const team = [...store.teams.values()].find(({ invite_id }) => invite_id === query.get('iid'));
    if (store.config.EnableOpenServer === 'false' && !team) {
      throw new Refusal(403, 'api.user.create_user.no_open_server', 'This server does not allow open signups.');
    }
    const user = newUser(store, body.text('username').toLowerCase(), body.text('email').toLowerCase());
    body.patch(user, ['first_name', 'last_name', 'nickname', 'position', 'locale']);
    checkNames(store, user);
    if (body.text('password').length < 8) throw invalid('password');
    store.users.set(user.id, user);
    store.passwords.set(user.id, body.text('password'));
    if (team) joinTeam(chat, team, { user, actor: user });
    return created(user);
  },
});

export const userRoutes = routes({
  'POST /users/ids': ({ chat, store, user, body, query }) => {
    const since = Number(query.get('since') ?? 0);
    const changed = usersOf(store, body.list()).filter(({ update_at }) => update_at > since);
    return showUsers(chat, changed, user.id);
  },
  'POST /users/usernames': ({ chat, store, user, body }) => {
    const names = new Set(body.list().map((name) => name.toLowerCase()));
    const named = [...store.users.values()].filter(({ username }) => names.has(username));
    return showUsers(chat, named, user.id);
  },
  'POST /users/group_channels': ({ chat, store, user, body }) => {
    const mine = body.list().filter((id) => store.channelMembers.has(id, user.id));
    const members = (id: string) => usersOf(store, store.channelMembers.ofLeft(id).keys());
    return Object.fromEntries(mine.map((id) => [id, showUsers(chat, members(id), user.id)]));
  },

  'GET /users/username/:name': (call) => {
    const user = findUserByName(call.store, call.part('name'));
    if (!user) throw notFound('user');
    return showUser(call.chat, user, call.user.id);
  },
  'GET /users/:user': (call) => showUser(call.chat, findUser(call.store, call.part('user')), call.user.id),
  'PUT /users/:user/patch': (call) => changeUser(call),

  'PUT /users/:user/roles': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.MANAGE_ROLES });
    changeRoles(call.chat, findUser(call.store, call.part('user')), call.body.text('roles'));
  },
  'POST /users/:user/demote': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.DEMOTE_TO_GUEST });
    makeGuest(call.chat, findUser(call.store, call.part('user')));
  },
  'POST /users/:user/promote': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.PROMOTE_GUEST });
    makeMember(call.chat, findUser(call.store, call.part('user')));
  },
  'PUT /users/:user/active': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.MANAGE_SYSTEM });
    const user = findUser(call.store, call.part('user'));
    user.delete_at = call.body.flag('active') ? 0 : call.store.now();
    if (user.delete_at) endSessions(call.chat, user.id);
    announceUser(call.chat, user);
  },
});

export function newUser(store: Store, username: string, email = `${username}@example.com`): ApiUser {
  const now = store.now();
  return {
    id: store.newId(),
    create_at: now,
    update_at: now,
    delete_at: 0,
    username,
    auth_service: '',
    email,
    email_verified: true,
    nickname: '',
    first_name: '',
    last_name: '',
    position: '',
    roles: Permissions.SYSTEM_USER_ROLE,
    props: {},
    notify_props: STANDARD,
    last_picture_update: 0,
    locale: 'en',
    timezone: { useAutomaticTimezone: 'true', automaticTimezone: '', manualTimezone: '' },
    is_bot: false,
    terms_of_service_id: '',
    terms_of_service_create_at: 0,
  };
}

function changeUser(call: Call<'user'>) {
  const { chat, store, body } = call;
  demandSelf(chat, call.user.id, call.part('user'));
  const user = findUser(store, call.part('user'));
  const changed = { ...user };
  body.patch(changed, PATCHABLE);
  changed.username = changed.username.toLowerCase();
  changed.email = changed.email.toLowerCase();
  checkNames(store, changed);
  checkLocks(store, user, changed);
  Object.assign(user, changed);
  if (body.has('notify_props')) followAutoResponder(chat, user);
  announceUser(chat, user);
  return user;
}

function checkNames(store: Store, { id, username, email }: ApiUser) {
  if (!/^[a-z][a-z0-9._-]{0,63}$/.test(username)) throw invalid('username');
  if (!email.includes('@')) throw invalid('email');
  for (const other of store.users.values()) {
    if (other.id === id) continue;
    if (other.username === username) throw taken('username');
    if (other.email === email) throw taken('email');
  }
}

/** Refuses changes to fields that the server takes from the user's SAML provider. */
function checkLocks({ config }: Store, user: ApiUser, changed: ApiUser) {
  if (user.auth_service !== 'saml') return;
  for (const [field, setting] of SAML_LOCKS) {
    if (config[setting] !== 'true' || changed[field] === user[field]) continue;
    const message = 'This field must be changed through your login provider.';
    throw new Refusal(409, 'api.user.patch_user.login_provider_attribute_set.app_error', message);
  }
}

const taken = (what: string) =>
  new Refusal(400, `app.user.save.${what}_exists.app_error`, `An account with that ${what} already exists.`);

function changeRoles({ store, hub }: Chat, user: ApiUser, roles: string) {
  user.roles = roles;
  user.update_at = store.now();
  hub.send(WebsocketEvents.USER_ROLE_UPDATED, { user_id: user.id, roles }, { user_id: user.id });
}

function makeGuest(chat: Chat, user: ApiUser) {
  changeMemberships(chat, user, { scheme_guest: true, scheme_user: false, scheme_admin: false });
  changeRoles(chat, user, Permissions.SYSTEM_GUEST_ROLE);
  announceUser(chat, user);
}

/** Also adds them to the channels that every member belongs to. Only the user's own record tells of the new roles. */
function makeMember(chat: Chat, user: ApiUser) {
  user.roles = Permissions.SYSTEM_USER_ROLE;
  announceUser(chat, user);
  changeMemberships(chat, user, { scheme_guest: false, scheme_user: true, scheme_admin: false });
  for (const { team_id, delete_at } of chat.store.teamMembers.ofRight(user.id).values()) {
    if (!delete_at) joinDefaultChannels(chat, findTeam(chat.store, team_id), user);
  }
}

type Scheme = Pick<ApiTeamMembership, 'scheme_guest' | 'scheme_user' | 'scheme_admin'>;

function changeMemberships(chat: Chat, user: ApiUser, scheme: Scheme) {
  const { teamMembers, channelMembers } = chat.store;
  for (const member of teamMembers.ofRight(user.id).values()) {
    Object.assign(member, scheme, { roles: memberRoles('team', scheme) });
    announceTeamMember(chat, member);
  }
  for (const member of channelMembers.ofRight(user.id).values()) {
    Object.assign(member, scheme, { roles: memberRoles('channel', scheme) });
    announceMember(chat, member);
  }
}
