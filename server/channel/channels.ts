/*
 * Creates, changes, archives and restores channels and answers questions about their members and
 * posts. Changes are written straight to the channel object and never set in the store again, so
 * the code relies on the lookups giving the stored object itself. Clients then hear of a change
 * through an event, a posted message or both. newChannel, readNames and announceChannel are
 * exported because conversations are made and converted with the same steps.
 */
import { endCall } from '@server/call/participants';
import type { Chat } from '@server/chat';
import { created, invalid, notFound, Refusal } from '@server/http/answer';
import type { Call } from '@server/http/call';
import type { Fields } from '@server/http/fields';
import { routes } from '@server/http/router';
import { addPost } from '@server/post/posts';
import { byType, demand } from '@server/role/roles';
import type { Store } from '@server/store';
import { isGuest } from '@server/user/people';
import { usersOf } from '@server/user/user_search';
import { Permissions } from '@/constants/permissions';
import { PostTypes } from '@/constants/post';
import { ServerErrors } from '@/constants/server_errors';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiChannel, ApiChannelMemberCountByGroup, ApiChannelStats } from '@/types/channel';
import type { ApiUser } from '@/types/user';
import { findChannel, isConversation, readableChannel } from './channel_access';
import { enrol } from './channel_members';

/**
 * The timezones route spreads its Set into an array, since a Set would become an empty object in
 * JSON.
 */
export const channelRoutes = routes({
  'POST /channels': (call) => created(createChannel(call)),
  'GET /channels/:channel': (call) => readableChannel(call),
  'PUT /channels/:channel/patch': (call) => changeChannel(call),
  'PUT /channels/:channel/privacy': (call) => changePrivacy(call),
  'DELETE /channels/:channel': (call) => archive(call),
  'POST /channels/:channel/restore': (call) => restore(call),

  'GET /channels/:channel/stats': (call) => statsOf(call.store, readableChannel(call).id),
  'GET /channels/:channel/timezones': (call) => [
    ...zonesOf(usersOf(call.store, call.store.channelMembers.ofLeft(readableChannel(call).id).keys())),
  ],
  'GET /channels/:channel/member_counts_by_group': (call) => countByGroup(call),
});

/**
 * Stores a channel without members, creator or event; the caller adds what it needs. The given
 * fields are spread last, so they win over the defaults.
 */
export function newChannel(store: Store, channel: Pick<ApiChannel, 'display_name' | 'name' | 'team_id' | 'type'>) {
  const now = store.now();
  const stored: ApiChannel = {
    id: store.newId(),
    create_at: now,
    update_at: now,
    delete_at: 0,
    header: '',
    purpose: '',
    last_post_at: 0,
    last_root_post_at: 0,
    total_msg_count: 0,
    total_msg_count_root: 0,
    extra_update_at: 0,
    creator_id: '',
    scheme_id: null,
    group_constrained: null,
    shared: false,
    ...channel,
  };
  // The caller receives the same object that is stored, which is why createChannel can still fill
  // in creator_id and the header afterwards.
  store.channels.set(stored.id, stored);
  return stored;
}

function createChannel({ chat, store, user, body }: Call) {
  const team_id = body.text('team_id');
  // Any type other than 'P' becomes a public channel, so an unknown value is not refused.
  const type = body.text('type') === 'P' ? 'P' : 'O';
  const permission = type === 'O' ? Permissions.CREATE_PUBLIC_CHANNEL : Permissions.CREATE_PRIVATE_CHANNEL;
  demand(chat, user.id, { permission, teamId: team_id });
  // The names are checked before newChannel runs, so a refused name leaves no half-made channel in
  // the store.
  const names = readNames(store, team_id, body);
  const channel = newChannel(store, { team_id, type, ...names });
  channel.creator_id = user.id;
  body.patch(channel, ['header', 'purpose']);
  // Uses enrol and not joinChannel, so the creator becomes channel admin without a join message or
  // a USER_ADDED event.
  enrol(store, channel, { user, scheme_admin: true });
  chat.hub.send(WebsocketEvents.CHANNEL_CREATED, { channel_id: channel.id, team_id }, { user_id: user.id });
  return channel;
}

export function readNames(store: Store, teamId: string, body: Fields) {
  const name = body.text('name');
  const display_name = body.text('display_name').trim();
  // Allows 1 to 64 characters, the first a lowercase letter or a digit: "boats-2" passes, "-boats"
  // and "Boats" do not. The name is tested as sent, while display_name is trimmed first, so one
  // made of spaces counts as empty.
  if (!/^[a-z0-9][a-z0-9_-]{0,63}$/.test(name)) throw invalid('name');
  if (!display_name || display_name.length > 64) throw invalid('display_name');
  // Archived channels are compared too, so they keep their name taken. The same name in another
  // team is no conflict.
  for (const channel of store.channels.values()) {
    if (channel.team_id !== teamId || channel.name !== name) continue;
    const message = 'A channel with that name already exists on the same team.';
    throw new Refusal(400, ServerErrors.DUPLICATE_CHANNEL_NAME, message);
  }
  return { name, display_name };
}

function changeChannel(call: Call<'channel'>) {
  const { chat, user, body } = call;
  const channel = readableChannel(call);
  const { MANAGE_PUBLIC_CHANNEL_PROPERTIES, MANAGE_PRIVATE_CHANNEL_PROPERTIES } = Permissions;
  // Conversations need no property permission; for them readableChannel is the only check, and
  // only the header can be changed below.
  if (!isConversation(channel)) {
    const needed = byType(channel, MANAGE_PUBLIC_CHANNEL_PROPERTIES, MANAGE_PRIVATE_CHANNEL_PROPERTIES);
    demand(chat, user.id, { permission: needed, channel });
  }
  // The patch changes the channel in place, so the old values are copied first. A shallow copy is
  // enough because tellChanges compares plain strings.
  const before = { ...channel };
  body.patch(channel, isConversation(channel) ? ['header'] : ['display_name', 'header', 'purpose']);
  // The name goes through readNames only if it differs. Otherwise the search for duplicates would
  // find this very channel and refuse its own name.
  if (body.has('name') && body.text('name') !== channel.name && !isConversation(channel)) {
    channel.name = readNames(call.store, channel.team_id, body).name;
  }
  announceChannel(chat, channel);
  tellChanges(call, before, channel);
  return channel;
}

/** Posts a message for each field that has changed. */
function tellChanges({ chat, user }: Call, before: ApiChannel, channel: ApiChannel) {
  // The name is used both in the text and in the property keys: a new header gives old_header and
  // new_header. A change of the channel's name field is not in this list, so it is announced by
  // event but posts no message.
  const changes = [
    { type: PostTypes.DISPLAYNAME_CHANGE, name: 'displayname', from: before.display_name, to: channel.display_name },
    { type: PostTypes.HEADER_CHANGE, name: 'header', from: before.header, to: channel.header },
    { type: PostTypes.PURPOSE_CHANGE, name: 'purpose', from: before.purpose, to: channel.purpose },
  ];
  for (const { type, name, from, to } of changes) {
    if (from === to) continue;
    addPost(chat, {
      channel_id: channel.id,
      user_id: user.id,
      type,
      message: `${user.username} updated the channel ${name} from: ${from} to: ${to}`,
      props: { username: user.username, [`old_${name}`]: from, [`new_${name}`]: to },
    });
  }
}

export function announceChannel({ store, hub }: Chat, channel: ApiChannel) {
  // The time is set before the channel is turned into JSON, so that the event carries it.
  channel.update_at = store.now();
  hub.send(WebsocketEvents.CHANNEL_UPDATED, { channel: JSON.stringify(channel) }, { channel_id: channel.id });
}

function changePrivacy(call: Call<'channel'>) {
  const { chat, store, user } = call;
  const channel = findChannel(chat, call.part('channel'));
  demand(chat, user.id, { permission: Permissions.CONVERT_PUBLIC_CHANNEL_TO_PRIVATE, channel });
  const type = call.body.text('privacy');
  // Only the two team channel types can be asked for, so this route cannot turn a channel into a
  // conversation or the reverse.
  if (isConversation(channel) || (type !== 'P' && type !== 'O')) throw invalid('privacy');
  if (channel.name === 'town-square') {
    const message = 'This default channel cannot be converted into a private channel.';
    throw new Refusal(400, 'api.channel.update_channel_privacy.default_channel_error', message);
  }
  channel.type = type;
  channel.update_at = store.now();
  addPost(chat, {
    channel_id: channel.id,
    user_id: user.id,
    type: PostTypes.CONVERT_CHANNEL,
    message: `This channel has been converted to a ${type === 'P' ? 'Private' : 'Public'} Channel.`,
    props: { username: user.username },
  });
  chat.hub.send(WebsocketEvents.CHANNEL_CONVERTED, { channel_id: channel.id }, { channel_id: channel.id });
  return channel;
}

function archive(call: Call<'channel'>) {
  const { chat, store, user } = call;
  const channel = findChannel(chat, call.part('channel'));
  const needed = byType(channel, Permissions.DELETE_PUBLIC_CHANNEL, Permissions.DELETE_PRIVATE_CHANNEL);
  demand(chat, user.id, { permission: needed, channel });
  if (isConversation(channel) || channel.name === 'town-square') {
    throw new Refusal(400, 'api.channel.delete_channel.cannot.app_error', 'Unable to delete this channel.');
  }
  // Archiving twice does nothing the second time: the first delete_at stays and no second message
  // appears.
  if (channel.delete_at) return;
  // A running voice call is ended while the channel is still active.
  const voiceCall = store.calls.get(channel.id);
  if (voiceCall) endCall(chat, voiceCall);
  // Posted before delete_at is set, whereas restore posts after clearing it. In both cases the
  // message is added while the channel counts as active.
  addPost(chat, {
    channel_id: channel.id,
    user_id: user.id,
    type: PostTypes.CHANNEL_DELETED,
    message: `${user.username} archived the channel.`,
    props: { username: user.username },
  });
  // One time serves the channel and the event, so clients get exactly the stored delete_at.
  const now = store.now();
  Object.assign(channel, { delete_at: now, update_at: now });
  const data = { channel_id: channel.id, delete_at: now };
  chat.hub.send(WebsocketEvents.CHANNEL_DELETED, data, { channel_id: channel.id });
}

function restore(call: Call<'channel'>) {
  const { chat, store, user } = call;
  const channel = findChannel(chat, call.part('channel'));
  demand(chat, user.id, { permission: Permissions.MANAGE_TEAM, channel });
  // Restoring an active channel ends here, before any event or message.
  if (!channel.delete_at) throw notFound('archived channel');
  Object.assign(channel, { delete_at: 0, update_at: store.now() });
  chat.hub.send(WebsocketEvents.CHANNEL_UNARCHIVED, { channel_id: channel.id }, { channel_id: channel.id });
  addPost(chat, {
    channel_id: channel.id,
    user_id: user.id,
    type: PostTypes.CHANNEL_UNARCHIVED,
    message: `${user.username} unarchived the channel.`,
    props: { username: user.username },
  });
  return channel;
}

function statsOf(store: Store, channelId: string): ApiChannelStats {
  // Deactivated users are left out of both numbers. Guests are part of member_count as well: 5
  // members of whom 2 are guests give 5 and 2.
  const members = usersOf(store, store.channelMembers.ofLeft(channelId).keys()).filter(({ delete_at }) => !delete_at);
  // Deleted posts are dropped first, so neither their pins nor their files count. Posts with 2
  // files, no file_ids and 1 file add up to 3.
  const posts = store.posts.inChannel(channelId).filter(({ delete_at }) => !delete_at);
  return {
    channel_id: channelId,
    member_count: members.length,
    guest_count: members.filter(isGuest).length,
    pinnedpost_count: posts.filter(({ is_pinned }) => is_pinned).length,
    files_count: posts.reduce((sum, { file_ids = [] }) => sum + file_ids.length, 0),
  };
}

/**
 * The automatic zone goes before the manual one, and an empty value falls through to the next. A
 * person with neither adds nothing, and people in the same zone count once.
 */
const zonesOf = (users: ApiUser[]) =>
  new Set(users.flatMap(({ timezone }) => timezone?.automaticTimezone || timezone?.manualTimezone || []));

/** Leaves out groups without a member in the channel. */
function countByGroup(call: Call<'channel'>): ApiChannelMemberCountByGroup[] {
  const { store } = call;
  const members = store.channelMembers.ofLeft(readableChannel(call).id);
  return Array.from(store.groups.keys()).flatMap((group_id) => {
    // Keeps only the group's people who are also in the channel. In a group of 10 with 3 in the
    // channel, the count is 3.
    const users = usersOf(store, store.groupMembers.ofLeft(group_id).keys()).filter(({ id }) => members.has(id));
    // The zones are worked out only on request; otherwise the field is still sent, as 0.
    const channel_member_timezones_count = call.flag('include_timezones') ? zonesOf(users).size : 0;
    return users.length ? { group_id, channel_member_count: users.length, channel_member_timezones_count } : [];
  });
}
