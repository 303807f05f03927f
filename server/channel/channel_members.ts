/*
 * Serves the member routes of a channel and holds the steps by which people enter and leave one.
 * Joining is layered: joinChannel posts a message on top of addMember, which sends an event on top
 * of enrol, which only writes to the store, so a caller chooses how much an addition tells others.
 * Leaving is layered the same way, with leaveChannel on top of removeMember. Permission checks sit
 * in the route handlers and the demand functions, so the exported join and leave functions change
 * data without asking whether the actor may do it.
 */
import { removeFromCall } from '@server/call/participants';
import { placeInSidebar, removeFromSidebar } from '@server/category/categories';
import type { Chat } from '@server/chat';
import { created, forbidden, notFound, Refusal } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { addPost } from '@server/post/posts';
import { byType, demand, demandSelf, memberRoles } from '@server/role/roles';
import type { Store } from '@server/store';
import { findUser, isGuest } from '@server/user/people';
import { Permissions } from '@/constants/permissions';
import { PostTypes } from '@/constants/post';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiChannel, ApiChannelMembership, ApiChannelNotifyProps } from '@/types/channel';
import type { ApiUser } from '@/types/user';
import { findChannel, isConversation, readableChannel } from './channel_access';
import { markRead } from './read_state';

const NOTIFY_PROPS = [
  ...(['desktop', 'desktop_sound', 'desktop_notification_sound', 'desktop_threads', 'email'] as const),
  ...(['push', 'push_threads', 'mark_unread', 'ignore_channel_mentions', 'channel_auto_follow_threads'] as const),
];

/** One object for all memberships whose settings were never changed. */
const STANDARD: ApiChannelNotifyProps = {
  desktop: 'default',
  desktop_sound: 'default',
  desktop_notification_sound: 'default',
  desktop_threads: 'default',
  email: 'default',
  push: 'default',
  push_threads: 'default',
  mark_unread: 'all',
  ignore_channel_mentions: 'default',
  channel_auto_follow_threads: 'off',
};

/**
 * Ids sent to members/ids that have no membership give an empty array, which flatMap drops, so
 * that answer can be shorter than the request.
 */
export const channelMemberRoutes = routes({
  'GET /channels/:channel/members': (call) => call.page([...members(call).values()]),
  'POST /channels/:channel/members/ids': (call) => call.body.list().flatMap((id) => members(call).get(id) ?? []),
  'GET /channels/:channel/members/:user': (call) => findMember(call),
  'POST /channels/:channel/members': (call) => {
    const channel = findChannel(call.chat, call.part('channel'));
    const user = findUser(call.store, call.body.text('user_id'));
    // This must come before joinChannel, which checks no permission itself.
    demandAdding(call, channel, user);
    return created(joinChannel(call.chat, channel, { user, actor: call.user }));
  },
  'DELETE /channels/:channel/members/:user': (call) => {
    const channel = findChannel(call.chat, call.part('channel'));
    // Going through findMember makes the removal of someone who is not a member end in a 404,
    // before any event or message goes out.
    const user = findUser(call.store, findMember(call).user_id);
    demandRemoving(call.chat, channel, { user, actor: call.user });
    leaveChannel(call.chat, channel, { user, actor: call.user });
  },

  'PUT /channels/:channel/members/:user/notify_props': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    const member = findMember(call);
    // A new membership points at the shared STANDARD object, so the settings are copied before
    // they are patched. Patching in place would change them for everyone who still has the
    // standard ones.
    member.notify_props = { ...member.notify_props };
    call.body.patch(member.notify_props, NOTIFY_PROPS);
    announceMember(call.chat, member);
  },
  'PUT /channels/:channel/members/:user/schemeRoles': (call) => {
    const channel = findChannel(call.chat, call.part('channel'));
    demand(call.chat, call.user.id, { permission: Permissions.MANAGE_CHANNEL_ROLES, channel });
    const member = findMember(call);
    member.scheme_admin = call.body.flag('scheme_admin');
    // The roles are derived from the scheme flags, so they have to be worked out again once
    // scheme_admin has changed.
    member.roles = memberRoles('channel', member);
    announceMember(call.chat, member);
  },
});

/** Also gives a membership that exists already. */
export function joinChannel(chat: Chat, channel: ApiChannel, { user, actor }: { user: ApiUser; actor: ApiUser }) {
  // A repeated join returns the stored membership untouched: read state and settings stay, and no
  // second event or message is sent.
  const known = chat.store.channelMembers.get(channel.id, user.id);
  if (known) return known;
  const member = addMember(chat, channel, user);
  const itself = actor.id === user.id;
  // The post belongs to the actor, not to the person added. If ann adds bob, ann is the author of
  // "bob added to the channel by ann."; if bob joins on his own, bob is the author of "bob joined
  // the channel."
  addPost(chat, {
    channel_id: channel.id,
    user_id: actor.id,
    type: itself ? PostTypes.JOIN_CHANNEL : PostTypes.ADD_TO_CHANNEL,
    message: itself
      ? `${user.username} joined the channel.`
      : `${user.username} added to the channel by ${actor.username}.`,
    props: itself
      ? { username: user.username }
      : { userId: actor.id, username: actor.username, addedUserId: user.id, addedUsername: user.username },
  });
  return member;
}

/** Adds a member without posting a message. */
export function addMember(chat: Chat, channel: ApiChannel, user: ApiUser) {
  const member = enrol(chat.store, channel, { user });
  const data = { user_id: user.id, team_id: channel.team_id };
  chat.hub.send(WebsocketEvents.USER_ADDED, data, { channel_id: channel.id });
  return member;
}

/** Adds a member without sending an event. */
export function enrol(
  store: Store,
  channel: ApiChannel,
  { user, scheme_admin = false }: { user: ApiUser; scheme_admin?: boolean },
) {
  // Guest and ordinary user exclude each other, so exactly one of scheme_guest and scheme_user is
  // true.
  const scheme_guest = isGuest(user);
  const member: ApiChannelMembership = {
    channel_id: channel.id,
    user_id: user.id,
    roles: memberRoles('channel', { scheme_guest, scheme_admin }),
    scheme_guest,
    scheme_user: !scheme_guest,
    scheme_admin,
    last_viewed_at: 0,
    msg_count: 0,
    mention_count: 0,
    notify_props: STANDARD,
  };
  // Overwrites the zero counts above with the channel's totals, so older posts do not show as
  // unread. In a channel with 40 counted messages the new member starts with msg_count 40; with 0,
  // isUnread would report the channel at once.
  markRead(channel, member, store.now());
  store.channelMembers.set(channel.id, user.id, member);
  placeInSidebar(store, user.id, channel);
  return member;
}

export function leaveChannel(chat: Chat, channel: ApiChannel, { user, actor }: { user: ApiUser; actor: ApiUser }) {
  const data = removeMember(chat, channel, { user, actor });
  // removeMember has told the channel, which the user no longer belongs to, so the same data is
  // sent once more to that user alone.
  chat.hub.send(WebsocketEvents.USER_REMOVED, data, { user_id: user.id });
  const itself = actor.id === user.id;
  addPost(chat, {
    channel_id: channel.id,
    user_id: actor.id,
    type: itself ? PostTypes.LEAVE_CHANNEL : PostTypes.REMOVE_FROM_CHANNEL,
    message: itself ? `${user.username} left the channel.` : `${user.username} was removed from the channel.`,
    props: itself ? { username: user.username } : { removedUserId: user.id, removedUsername: user.username },
  });
}

/** Removes a member and tells those who stay, but not the removed user. */
export function removeMember(chat: Chat, channel: ApiChannel, { user, actor }: { user: ApiUser; actor: ApiUser }) {
  const { store, hub } = chat;
  // The membership goes before the event is sent to the channel, which keeps the removed user from
  // being addressed as a member.
  store.channelMembers.delete(channel.id, user.id);
  // A mark left behind would outlive the membership. After a new join, readOwn would then add one
  // to the counts for an own post instead of marking the channel as read.
  store.unreadByHand.delete(channel.id, user.id);
  removeFromSidebar(store, user.id, channel.id);
  const data = { user_id: user.id, channel_id: channel.id, remover_id: actor.id };
  hub.send(WebsocketEvents.USER_REMOVED, data, { channel_id: channel.id });
  removeFromCall(chat, channel.id, user.id);
  return data;
}

/** Tells a member that their roles or settings have changed. */
export const announceMember = ({ hub }: Chat, member: ApiChannelMembership) =>
  hub.send(
    WebsocketEvents.CHANNEL_MEMBER_UPDATED,
    { channelMember: JSON.stringify(member) },
    { user_id: member.user_id },
  );

/**
 * Memberships are keyed by channel on the left and user on the right, so this gives one channel's
 * memberships by user id, after readableChannel has accepted the call.
 */
const members = (call: Call<'channel'>) => call.store.channelMembers.ofLeft(readableChannel(call).id);

function findMember(call: Call<'channel' | 'user'>) {
  const member = call.store.channelMembers.get(readableChannel(call).id, call.part('user'));
  if (!member) throw notFound('channel_member');
  return member;
}

function demandAdding({ chat, store, user: actor }: Call, channel: ApiChannel, user: ApiUser) {
  if (isConversation(channel) || channel.delete_at) throw forbidden();
  // Comparing with exactly 0 refuses two cases at once: no team membership, which gives undefined,
  // and one that has ended, which has a time in delete_at.
  if (store.teamMembers.get(channel.team_id, user.id)?.delete_at !== 0) {
    throw new Refusal(400, 'api.channel.add_user.to.channel.failed.deleted.app_error', 'This user is not in the team.');
  }
  // Only joining a public channel oneself takes the lighter permission. Adding somebody else, or
  // oneself to a private channel, needs the right to manage members of that type of channel.
  const needed =
    actor.id === user.id && channel.type === 'O'
      ? Permissions.JOIN_PUBLIC_CHANNELS
      : byType(channel, Permissions.MANAGE_PUBLIC_CHANNEL_MEMBERS, Permissions.MANAGE_PRIVATE_CHANNEL_MEMBERS);
  demand(chat, actor.id, { permission: needed, channel });
  demandGroup(store, channel, user);
}

/** Refuses a user who is in none of the linked groups, if the channel is only for these. */
function demandGroup(store: Store, channel: ApiChannel, user: ApiUser) {
  if (!channel.group_constrained) return;
  // With no linked group the list is empty and some() gives false, so a constrained channel
  // without groups accepts nobody.
  const groups = [...store.groupChannels.ofRight(channel.id).keys()];
  if (groups.some((id) => store.groupMembers.has(id, user.id))) return;
  throw new Refusal(400, 'api.channel.add_members.user_denied', 'Membership is managed by linked groups.');
}

export function demandRemoving(chat: Chat, channel: ApiChannel, { user, actor }: { user: ApiUser; actor: ApiUser }) {
  if (isConversation(channel)) throw forbidden();
  // Guests are exempt, so they can be taken out of town-square while everyone else has to stay.
  if (channel.name === 'town-square' && !isGuest(user)) {
    throw new Refusal(400, 'api.channel.remove.default.app_error', 'Unable to remove user from the default channel.');
  }
  // Leaving needs no permission. The return stands after the two refusals above, so they hold for
  // people who leave by themselves as well.
  if (actor.id === user.id) return;
  demand(chat, actor.id, {
    permission: byType(channel, Permissions.MANAGE_PUBLIC_CHANNEL_MEMBERS, Permissions.MANAGE_PRIVATE_CHANNEL_MEMBERS),
    channel,
  });
}
