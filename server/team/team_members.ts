/*
 * Manages who belongs to a team: founding it, adding, inviting, promoting and leaving. Adding runs
 * from add, which checks permissions, through joinTeam to enrolInTeam, which stores the
 * membership; events, default channels and a message in the team follow. A membership that ends
 * stays in the store with delete_at set, so code that asks whether somebody is a member must look
 * at that field and not just at the entry.
 */
import { addMember, enrol, removeMember } from '@server/channel/channel_members';
import { newChannel } from '@server/channel/channels';
import type { Chat } from '@server/chat';
import { created, invalid, notFound, Refusal } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { addPost, type PostDraft } from '@server/post/posts';
import { demand, demandSelf, may, memberRoles } from '@server/role/roles';
import type { Store } from '@server/store';
import { findUser, isGuest } from '@server/user/people';
import { Permissions } from '@/constants/permissions';
import { PostTypes } from '@/constants/post';
import { ServerErrors } from '@/constants/server_errors';
import { WebsocketEvents } from '@/constants/websocket_events';
import type {
  ApiError,
  ApiTeam,
  ApiTeamInviteWithError,
  ApiTeamMembership,
  ApiTeamMemberWithError,
} from '@/types/team';
import type { ApiUser } from '@/types/user';
import { findTeam, newTeam } from './teams';

/** Everybody in a team is a member of these channels. */
const DEFAULT_CHANNELS = { 'town-square': 'Town Square', 'off-topic': 'Off-Topic' };

/**
 * Handlers that use members need no check of their own for seeing the team, as that function
 * demands the permission before it gives the map.
 */
export const teamMemberRoutes = routes({
  'POST /teams': (call) => created(createTeam(call)),

  'GET /users/:user/teams/members': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    // Ended memberships are in the list as well, marked by their delete_at.
    return [...call.store.teamMembers.ofRight(call.part('user')).values()];
  },
  'GET /teams/:team/members/:user': (call) => {
    const member = members(call).get(call.part('user'));
    if (!member) throw notFound('team_member');
    return member;
  },
  'POST /teams/:team/members/ids': (call) => call.body.list().flatMap((id) => members(call).get(id) ?? []),

  'POST /teams/:team/members': (call) => {
    const team = findTeam(call.store, call.part('team'));
    return created(add(call, team, call.body.text('user_id')));
  },
  'POST /teams/:team/members/batch': (call) => {
    const team = findTeam(call.store, call.part('team'));
    // The answer has one entry for each requested user, in the same order, whether they were added
    // or refused.
    return created(call.body.records().map((entry) => addGracefully(call, team, entry.text('user_id'))));
  },
  'POST /teams/:team/invite/email': (call): ApiTeamInviteWithError[] => {
    demand(call.chat, call.user.id, { permission: Permissions.INVITE_USER, teamId: call.part('team') });
    // The address is put in lower case here, so mailInvitation also recognises an ending like
    // ".INVALID".
    return call.body.list().map((email) => mailInvitation(call.store, email.toLowerCase()));
  },
  'PUT /teams/:team/members/:user/schemeRoles': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.MANAGE_TEAM_ROLES, teamId: call.part('team') });
    const member = members(call).get(call.part('user'));
    if (!member) throw notFound('team_member');
    member.scheme_admin = call.body.flag('scheme_admin');
    // Roles are derived from the scheme flags, so this must follow the change of scheme_admin and
    // come before the announcement, which sends both.
    member.roles = memberRoles('team', member);
    announceTeamMember(call.chat, member);
  },

  'DELETE /teams/:team/members/:user': (call) => {
    const team = findTeam(call.store, call.part('team'));
    const user = findUser(call.store, call.part('user'));
    // Anybody may leave by themselves; only removing somebody else needs a permission.
    if (user.id !== call.user.id) {
      demand(call.chat, call.user.id, { permission: Permissions.REMOVE_USER_FROM_TEAM, teamId: team.id });
    }
    leaveTeam(call.chat, team, { user, actor: call.user });
  },
});

/** Tells a member that their roles have changed. */
export const announceTeamMember = ({ hub }: Chat, member: ApiTeamMembership) =>
  hub.send(WebsocketEvents.MEMBERROLE_UPDATED, { member: JSON.stringify(member) }, { user_id: member.user_id });

/** Also gives a membership that exists already. */
export function joinTeam(chat: Chat, team: ApiTeam, { user, actor }: { user: ApiUser; actor: ApiUser }) {
  const { store, hub } = chat;
  const known = store.teamMembers.get(team.id, user.id);
  // Somebody who was never a member gives undefined here and somebody who left gives a time, so
  // both go on to be enrolled. A current member gets no second event or message.
  if (known?.delete_at === 0) return known;
  // A returning member starts afresh: scheme_admin is false by default, even if they were an admin
  // before.
  const member = enrolInTeam(store, team, { user });
  hub.send(WebsocketEvents.ADDED_TO_TEAM, { team_id: team.id, user_id: user.id }, { user_id: user.id });
  // Guests join the team but none of its default channels.
  if (!isGuest(user)) joinDefaultChannels(chat, team, user);
  const itself = user.id === actor.id;
  // Comes after the default channels, so a user who isn't a guest is already in them when the
  // message is posted. The author is the one who acted: the user who joined or the one who added
  // them.
  tell(chat, team, {
    user_id: actor.id,
    type: itself ? PostTypes.JOIN_TEAM : PostTypes.ADD_TO_TEAM,
    message: itself ? `${user.username} joined the team.` : `${user.username} added to the team by ${actor.username}.`,
    props: { username: actor.username, addedUserId: user.id, addedUsername: user.username },
  });
  return member;
}

/** Leaves out the channels that the user is in already. */
export function joinDefaultChannels(chat: Chat, team: ApiTeam, user: ApiUser) {
  for (const channel of defaultChannels(chat.store, team)) {
    // A user may still be in a channel, and adding them again would repeat what addMember does for
    // a new member.
    if (!chat.store.channelMembers.has(channel.id, user.id)) addMember(chat, channel, user);
  }
}

/** Adds a member without sending an event. */
export function enrolInTeam(
  store: Store,
  { id }: ApiTeam,
  { user, scheme_admin = false }: { user: ApiUser; scheme_admin?: boolean },
) {
  // A member is either a guest or a user in the scheme, never both, and the roles are computed
  // from the same flags that are stored.
  const scheme_guest = isGuest(user);
  const member: ApiTeamMembership = {
    team_id: id,
    user_id: user.id,
    roles: memberRoles('team', { scheme_guest, scheme_admin }),
    scheme_guest,
    scheme_user: !scheme_guest,
    scheme_admin,
    delete_at: 0,
  };
  return store.teamMembers.set(id, user.id, member);
}

/**
 * Creates the channels without members. The caller enrols them, as createTeam does with the
 * founder.
 */
export const addDefaultChannels = (store: Store, team: ApiTeam) =>
  Object.entries(DEFAULT_CHANNELS).map(([name, display_name]) =>
    newChannel(store, { team_id: team.id, type: 'O', name, display_name }),
  );

function createTeam({ chat, store, user, body }: Call) {
  demand(chat, user.id, { permission: Permissions.CREATE_TEAM });
  const name = body.text('name');
  // A letter followed by 1 to 63 letters, digits or dashes, so 2 to 64 characters: "a" and "Pier"
  // are refused, "pier-2" passes.
  if (!/^[a-z][a-z0-9-]{1,63}$/.test(name)) throw invalid('name');
  if ([...store.teams.values()].some((team) => team.name === name)) {
    throw new Refusal(400, 'app.team.save.existing.app_error', 'A team with that name already exists.');
  }
  // An empty display name falls back to the name.
  const team = newTeam(store, name, body.text('display_name') || name);
  // Just these fields are taken over from the request, so a client can't set others, such as the
  // id.
  body.patch(team, ['description', 'allow_open_invite', 'type']);
  enrolInTeam(store, team, { user, scheme_admin: true });
  // Enrols the founder directly instead of through joinTeam, so founding a team posts no message
  // about joining. The event below is sent once the team, its channels and the memberships are in
  // place.
  for (const channel of addDefaultChannels(store, team)) enrol(store, channel, { user, scheme_admin: true });
  chat.hub.send(WebsocketEvents.ADDED_TO_TEAM, { team_id: team.id, user_id: user.id }, { user_id: user.id });
  return team;
}

function add(call: Call, team: ApiTeam, userId: string) {
  const { chat, store, user: actor } = call;
  const user = findUser(store, userId);
  // Users may add themselves to a team with open invitations if they have the right to join public
  // teams. Everybody else needs the right to add users to this team.
  const opens =
    userId === actor.id && team.allow_open_invite && may(chat, actor.id, { permission: Permissions.JOIN_PUBLIC_TEAMS });
  if (!opens) demand(chat, actor.id, { permission: Permissions.ADD_USER_TO_TEAM, teamId: team.id });
  // Applies to open teams and to those who may add users alike: neither gets around the linked
  // groups.
  if (team.group_constrained && !isInLinkedGroup(store, team, userId)) {
    throw new Refusal(400, ServerErrors.TEAM_MEMBERSHIP_DENIAL_ERROR_ID, 'Membership is managed by linked groups.');
  }
  return joinTeam(chat, team, { user, actor });
}

/** Adds a user, or gives the error if that is refused, as for a bot: the other users are still added. */
function addGracefully(call: Call, team: ApiTeam, user_id: string): ApiTeamMemberWithError {
  try {
    if (findUser(call.store, user_id).is_bot) {
      throw new Refusal(400, 'api.team.add_members.bot.app_error', 'Bots cannot be invited to a team.');
    }
    return { user_id, member: add(call, team, user_id), error: null };
  } catch (error) {
    // Only a refusal becomes an entry in the answer. Any other error ends the whole batch, and
    // users added before it stay in the team.
    if (!(error instanceof Refusal)) throw error;
    return { user_id, member: null, error: errorOf(error) };
  }
}

/** Sends no mail, but reports one as sent, except to an address that ends in ".invalid". */
function mailInvitation({ config }: Store, email: string): ApiTeamInviteWithError {
  // Gives the error back instead of throwing it, so one refused address doesn't keep the others in
  // the list from an answer.
  const refused = (status: number, id: string, why: string) => ({
    email,
    error: errorOf(new Refusal(status, id, why)),
  });
  if (config.EnableEmailInvitations !== 'true') {
    return refused(500, ServerErrors.SEND_EMAIL_WITH_DEFAULTS_ERROR, 'This server cannot send email.');
  }
  if (!email.endsWith('.invalid')) return { email };
  return refused(400, 'api.team.invite_members.invalid_email.app_error', 'No email can be delivered to this address.');
}

const errorOf = ({ id, message, status }: Refusal): ApiError => ({
  id,
  server_error_id: id,
  message,
  status_code: status,
});

/**
 * One shared group is enough. A team without linked groups gives false for everybody, so if it is
 * constrained to groups, nobody can be added.
 */
const isInLinkedGroup = (store: Store, team: ApiTeam, userId: string) =>
  [...store.groupTeams.ofRight(team.id).keys()].some((id) => store.groupMembers.has(id, userId));

/**
 * Ends a membership: first the event to the team, then the team's channels, then the membership
 * itself, and a message at the end.
 */
function leaveTeam(chat: Chat, team: ApiTeam, { user, actor }: { user: ApiUser; actor: ApiUser }) {
  const { store, hub } = chat;
  const member = store.teamMembers.get(team.id, user.id);
  // Covers both cases, no membership at all and one that has already ended, so leaving twice gives
  // an error and no second message.
  if (member?.delete_at !== 0) throw notFound('team_member');
  hub.send(WebsocketEvents.LEAVE_TEAM, { user_id: user.id, team_id: team.id }, { team_id: team.id });
  // The keys are copied first because removeMember takes entries out of the data being walked
  // through.
  for (const channelId of [...store.channelMembers.ofRight(user.id).keys()]) {
    const channel = store.channels.get(channelId);
    // Channels with another team_id, or with none, keep the user.
    if (channel?.team_id === team.id) removeMember(chat, channel, { user, actor });
  }
  // The entry is marked and not deleted. Its delete_at is what joinTeam checks when the user comes
  // back.
  Object.assign(member, { delete_at: store.now(), roles: '' });
  // Categories are kept by user and then team, the other way round from the memberships above.
  store.categories.delete(user.id, team.id);
  const itself = user.id === actor.id;
  tell(chat, team, {
    user_id: actor.id,
    type: itself ? PostTypes.LEAVE_TEAM : PostTypes.REMOVE_FROM_TEAM,
    message: itself ? `${user.username} left the team.` : `${user.username} was removed from the team.`,
    props: { username: user.username, removedUserId: user.id, removedUsername: user.username },
  });
}

function tell(chat: Chat, team: ApiTeam, post: Omit<PostDraft, 'channel_id'>) {
  // The first default channel is the town square. If the team lacks it, the message goes to the
  // next default channel, and if it has neither, the message is dropped.
  const [square] = defaultChannels(chat.store, team);
  if (square) addPost(chat, { ...post, channel_id: square.id });
}

/**
 * Keeps the order of DEFAULT_CHANNELS, on which tell relies, and leaves out channels that the team
 * doesn't have.
 */
const defaultChannels = (store: Store, team: ApiTeam) =>
  Object.keys(DEFAULT_CHANNELS).flatMap(
    (name) => [...store.channels.values()].find((one) => one.team_id === team.id && one.name === name) ?? [],
  );

/**
 * The team's memberships by user id, ended ones included. Throws if the caller may not view the
 * team.
 */
const members = (call: Call<'team'>) => {
  demand(call.chat, call.user.id, { permission: Permissions.VIEW_TEAM, teamId: call.part('team') });
  return call.store.teamMembers.ofLeft(call.part('team'));
};
