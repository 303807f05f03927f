/*
 * Opens direct and group messages and can turn a group message into a private channel. Both kinds
 * end in conversation, which looks for a channel by a name made from the sorted member ids, so the
 * same people get the same channel in whatever order they are given. Such channels have an empty
 * team_id until convert gives one a team, a readable name and type 'P'.
 */
import { createHash } from 'node:crypto';
import { placeInSidebar, removeFromSidebar } from '@server/category/categories';
import type { Chat } from '@server/chat';
import { created, forbidden, invalid, Refusal } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { addPost } from '@server/post/posts';
import { demand } from '@server/role/roles';
import type { Store } from '@server/store';
import { findTeam } from '@server/team/teams';
import { findUser } from '@server/user/people';
import { usersOf } from '@server/user/user_search';
import { General } from '@/constants/general';
import { Permissions } from '@/constants/permissions';
import { PostTypes } from '@/constants/post';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiChannel } from '@/types/channel';
import type { ApiUser } from '@/types/user';
import { findChannel } from './channel_access';
import { enrol } from './channel_members';
import { announceChannel, newChannel, readNames } from './channels';

/** Direct and group messages. */
export const conversationRoutes = routes({
  'POST /channels/direct': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.CREATE_DIRECT_CHANNEL });
    // A single id stands for both sides, which makes a message to oneself possible. A third id
    // lands in more and is refused below, as is a pair without the caller.
    const [one = '', other = one, ...more] = call.body.list();
    if (more.length || ![one, other].includes(call.user.id)) throw invalid('user_ids');
    const users = [findUser(call.store, one), findUser(call.store, other)];
    demandCommonTeam(call.store, users);
    return created(directChannel(call.chat, users));
  },
  'POST /channels/group': (call) => {
    demand(call.chat, call.user.id, { permission: Permissions.CREATE_GROUP_CHANNEL });
    // The caller is always included, and the Set removes repeated ids, so a caller who lists
    // themselves is not counted twice.
    const ids = [...new Set([call.user.id, ...call.body.list()])];
    // The ids include the caller, hence the extra one on the upper limit.
    if (ids.length < General.MIN_USERS_IN_GM || ids.length > General.MAX_USERS_IN_GM + 1) {
      throw new Refusal(
        400,
        'api.channel.create_group.bad_size.app_error',
        'Group message channels need 3 to 8 people.',
      );
    }
    return created(
      groupChannel(
        call.chat,
        ids.map((id) => findUser(call.store, id)),
      ),
    );
  },
  'GET /channels/:channel/common_teams': (call) => commonTeams(call.store, groupOf(call).id),
  'POST /channels/:channel/convert_to_channel': (call) => convert(call),
});

/** Gives the direct channel of these users, which is created if there is none. */
export function directChannel(chat: Chat, users: ApiUser[]) {
  // Sorting makes the name independent of who asks: ids b and a give "a__b" either way, and a
  // message to oneself gives "a__a".
  const ids = users.map(({ id }) => id).sort();
  return conversation(chat, { type: 'D', name: ids.join('__'), display_name: '' }, users);
}

export function groupChannel(chat: Chat, users: ApiUser[]) {
  const ids = users.map(({ id }) => id).sort();
  // The digest is 40 characters long however many people there are. It serves only as a key for
  // finding the same group again, while people see the sorted usernames.
  const name = createHash('sha1').update(ids.join('')).digest('hex');
  const display_name = users
    .map(({ username }) => username)
    .sort()
    .join(', ');
  return conversation(chat, { type: 'G', name, display_name }, users);
}

function conversation(chat: Chat, names: Pick<ApiChannel, 'display_name' | 'name' | 'type'>, users: ApiUser[]) {
  const { store, hub } = chat;
  // It is enough to search the channels of the first user, because everyone in a conversation is
  // enrolled in it. A match returns before any event is sent.
  for (const id of store.channelMembers.ofRight(users[0]?.id ?? '').keys()) {
    const known = store.channels.get(id);
    if (known?.name === names.name) return known;
  }
  const channel = newChannel(store, { team_id: '', ...names });
  for (const user of users) enrol(store, channel, { user });
  const event = names.type === 'D' ? WebsocketEvents.DIRECT_ADDED : WebsocketEvents.GROUP_ADDED;
  // In a message to oneself the same user stands in the list twice; the Set then sends one event
  // instead of two.
  for (const user of new Set(users)) {
    const others = users.filter((other) => other !== user).map(({ id }) => id);
    // A direct event names the other person, or the user when there is no other. A group event
    // lists everyone, including the one who receives it.
    const data =
      names.type === 'D'
        ? { teammate_id: others[0] ?? user.id }
        : { teammate_ids: JSON.stringify(users.map(({ id }) => id)) };
    hub.send(event, data, { user_id: user.id, channel_id: channel.id });
  }
  return channel;
}

/** Refuses a direct message between people without a common team, if the server demands one. */
function demandCommonTeam({ config, teamMembers }: Store, [one, other]: ApiUser[]) {
  if (config.RestrictDirectMessage !== Permissions.RESTRICT_DIRECT_MESSAGE_TEAM || !one || !other) return;
  const teams = teamMembers.ofRight(other.id);
  // One shared team is enough, and the check runs only when the server restricts direct messages
  // to teams.
  if (![...teamMembers.ofRight(one.id).keys()].some((id) => teams.has(id))) throw forbidden();
}

function groupOf(call: Call<'channel'>) {
  const channel = findChannel(call.chat, call.part('channel'));
  // Membership is tested before the type, so an outsider gets the same refusal for every kind of
  // channel.
  if (!call.store.channelMembers.has(channel.id, call.user.id)) throw forbidden();
  if (channel.type !== 'G') throw invalid('channel_id');
  return channel;
}

function commonTeams(store: Store, channelId: string) {
  const members = [...store.channelMembers.ofLeft(channelId).keys()];
  // A team counts only if it is not archived and every member's team membership is active; a
  // missing membership gives undefined and fails the comparison with 0.
  return [...store.teams.values()].filter(
    ({ id, delete_at }) => !delete_at && members.every((userId) => store.teamMembers.get(id, userId)?.delete_at === 0),
  );
}

/** Turns a group message into a private channel of a team that all its members share. */
function convert(call: Call<'channel'>) {
  const { chat, store, user, body } = call;
  const channel = groupOf(call);
  const team = findTeam(store, call.query.get('team-id') || body.text('team_id'));
  demand(chat, user.id, { permission: Permissions.CREATE_PRIVATE_CHANNEL, teamId: team.id });
  // includes compares by identity, so findTeam has to return the same object that store.teams
  // holds.
  if (!commonTeams(store, channel.id).includes(team)) throw forbidden();
  // readNames runs before Object.assign writes anything, so a bad or taken name leaves the group
  // as it was. Afterwards the old hashed name is gone, and the same people asking for a group
  // message will get a new channel.
  Object.assign(channel, readNames(store, team.id, body), { type: 'P', team_id: team.id });
  for (const member of usersOf(store, store.channelMembers.ofLeft(channel.id).keys())) {
    // Each member's entry is taken out and placed again only now, so that placeInSidebar sees the
    // new type and team.
    removeFromSidebar(store, member.id, channel.id);
    placeInSidebar(store, member.id, channel);
  }
  announceChannel(chat, channel);
  addPost(chat, {
    channel_id: channel.id,
    user_id: user.id,
    type: PostTypes.CONVERT_CHANNEL,
    message: `${user.username} created this channel from a group message.`,
    props: { username: user.username },
  });
  return channel;
}
