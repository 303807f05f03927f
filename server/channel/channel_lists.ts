/*
 * Lists, searches and looks up channels, without changing anything in the store. The routes draw
 * on two sources: channelsOf starts from a user's memberships, while visible goes through all
 * channels and keeps those the caller may read. The results are then narrowed by text or by
 * whether a channel is archived, and some are cut into pages. Where the path names a user, mine
 * first checks the caller's right to that user's data.
 */
import { notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { demand, demandSelf } from '@server/role/roles';
import { smallLetters } from '@server/small_letters';
import { Permissions } from '@/constants/permissions';
import type { ApiChannel } from '@/types/channel';
import { canRead, isConversation } from './channel_access';

export const channelListRoutes = routes({
  'POST /channels/search': (call) => {
    const teams = call.body.texts('team_ids');
    const archived = call.body.flag('deleted') || call.flag('include_deleted');
    // Without team ids the search covers all teams.
    const found = visible(call).filter(({ team_id }) => !teams.length || teams.includes(team_id));
    return matching(found, call.body.text('term')).filter(({ delete_at }) => !delete_at || archived);
  },

  'GET /users/:user/channels': (call) => mine(call).filter((channel) => isWanted(call, channel)),
  'GET /users/:user/channel_members': (call) => memberships(call, call.page(mine(call))),
  'GET /users/:user/teams/:team/channels': (call) =>
    mine(call, call.part('team')).filter((channel) => isWanted(call, channel)),
  'GET /users/:user/teams/:team/channels/members': (call) => memberships(call, mine(call, call.part('team'))),

  'GET /teams/:team/channels': (call) => {
    // This right opens the list; visible still leaves out each channel that the caller may not
    // read.
    demand(call.chat, call.user.id, { permission: Permissions.LIST_TEAM_CHANNELS, teamId: call.part('team') });
    return call.page(visible(call, call.part('team')).filter(isOpen));
  },
  'GET /teams/:team/channels/deleted': (call) =>
    call.page(visible(call, call.part('team')).filter(({ delete_at }) => delete_at)),
  'GET /sharedchannels/:team': (call) =>
    call.page(visible(call, call.part('team')).filter(({ shared, delete_at }) => shared && !delete_at)),

  'GET /teams/:team/channels/autocomplete': (call) => suggested(call, visible(call, call.part('team'))),
  'GET /teams/:team/channels/search_autocomplete': (call) =>
    suggested(call, channelsOf(call, call.user.id, call.part('team'))),

  'GET /teams/:team/channels/name/:name': (call) => named(call, call.part('team'), call.part('name')),
});

/** The user's channels. With `teamId` only those of that team, and conversations. */
function mine(call: Call<'user'>, teamId?: string) {
  demandSelf(call.chat, call.user.id, call.part('user'));
  return channelsOf(call, call.part('user'), teamId);
}

/**
 * A channel without a team_id passes whatever team is asked for. A membership whose channel isn't
 * in the store is skipped.
 */
const channelsOf = ({ store }: Call, userId: string, teamId?: string) =>
  Array.from(store.channelMembers.ofRight(userId).keys())
    .flatMap((id) => store.channels.get(id) ?? [])
    .filter(({ team_id }) => !team_id || !teamId || team_id === teamId);

const memberships = (call: Call<'user'>, channels: ApiChannel[]) =>
  channels.flatMap(({ id }) => call.store.channelMembers.get(id, call.part('user')) ?? []);

/** Archived channels are listed only when asked for, and then those archived since a time. */
const isWanted = (call: Call, { delete_at }: ApiChannel) =>
  !delete_at || (call.flag('include_deleted') && delete_at >= call.number('last_delete_at'));

/** The channels of teams that someone may look into, by name. */
const visible = ({ chat, store, user }: Call, teamId?: string) =>
  [...store.channels.values()]
    .filter((channel) => !isConversation(channel) && (!teamId || channel.team_id === teamId))
    .filter((channel) => canRead(chat, user.id, channel))
    .sort(byName);

/** The channels that match what was typed. Archived ones are included if the server lets people open them. */
function suggested({ query, store }: Call, channels: ApiChannel[]) {
  const archived = store.config.ExperimentalViewArchivedChannels === 'true';
  const shown = channels.filter(({ delete_at }) => !delete_at || archived);
  // Without a name the term is empty and matches everything, so this gives the first 50 of the
  // list as it came: by name from visible, in the order of the memberships from channelsOf.
  return matching(shown, query.get('name') ?? '').slice(0, 50);
}

const isOpen = ({ type, delete_at }: ApiChannel) => type === 'O' && !delete_at;

function matching(channels: ApiChannel[], term: string) {
  // One leading tilde is ignored: ~town finds what town finds.
  const wanted = smallLetters(term.trim()).replace(/^~/, '');
  // Name and display name are searched as one text, so a term may run from the end of one into the
  // other.
  return channels.filter(({ name, display_name }) => smallLetters(`${name} ${display_name}`).includes(wanted));
}

function named(call: Call, teamId: string, name: string) {
  const { chat, store, user } = call;
  const channel = [...store.channels.values()].find(
    (one) => one.name === name && (one.team_id === teamId || isConversation(one)),
  );
  // One answer for three cases, so the caller doesn't learn that a channel exists which they may
  // not read.
  if (!channel || !canRead(chat, user.id, channel) || !isWanted(call, channel)) throw notFound('channel');
  return channel;
}

/**
 * Case doesn't count: alpha comes before Beta, which a plain comparison would put first.
 */
const byName = (a: ApiChannel, b: ApiChannel) => (a.display_name.toLowerCase() < b.display_name.toLowerCase() ? -1 : 1);
