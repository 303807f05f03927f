import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { demand } from '@server/role/roles';
import { smallLetters } from '@server/small_letters';
import type { Store } from '@server/store';
import { Permissions } from '@/constants/permissions';
import type { ApiUser, ApiUserAutocomplete } from '@/types/user';
import { isGuest, showUsers } from './people';

interface Where {
  team?: string | null;
  notTeam?: string | null;
  channel?: string | null;
  notChannel?: string | null;
  withoutTeam?: boolean;
  /** Only members of the groups that are linked to `notTeam` or `notChannel`. */
  byGroups?: boolean;
}

export const userSearchRoutes = routes({
  'GET /users': (call) => {
    const { query } = call;
    const users = usersWhere(call, {
      team: query.get('in_team'),
      notTeam: query.get('not_in_team'),
      channel: query.get('in_channel'),
      notChannel: query.get('not_in_channel'),
      withoutTeam: ['1', 'true'].includes(query.get('without_team') ?? ''),
      byGroups: call.flag('group_constrained'),
    });
    const active = call.flag('active') ? users.filter(({ delete_at }) => !delete_at) : users;
    return showUsers(call.chat, call.page(sorted(call, active)), call.user.id);
  },

  'GET /users/known': ({ store, user }) => [...knownIds(store, user.id)],

  'POST /users/search': (call) => {
    const { body } = call;
    const users = usersWhere(call, {
      team: body.text('team_id'),
      notTeam: body.text('not_in_team_id'),
      channel: body.text('in_channel_id'),
      notChannel: body.text('not_in_channel_id'),
      withoutTeam: body.flag('without_team'),
      byGroups: body.flag('group_constrained'),
    });
    const found = matching(users, body.text('term'), { inactive: body.flag('allow_inactive') });
    return showUsers(call.chat, found.slice(0, body.number('limit', 100)), call.user.id);
  },

  'GET /users/autocomplete': (call): ApiUserAutocomplete => {
    const { query } = call;
    const team = query.get('in_team');
    const channel = query.get('in_channel');
    const find = (where: Where) => {
      const found = matching(usersWhere(call, where), query.get('name') ?? '', { inactive: false });
      return showUsers(call.chat, found.slice(0, call.number('limit', 25)), call.user.id);
    };
    if (!channel) return { users: find({ team }) };
    return { users: find({ channel }), out_of_channel: team ? find({ team, notChannel: channel }) : [] };
  },
});

function usersWhere({ chat, store, user }: Call, where: Where) {
  if (where.channel)
    demand(chat, user.id, { permission: Permissions.READ_CHANNEL, channel: store.channels.get(where.channel) });
  const known = isGuest(user) ? knownIds(store, user.id) : undefined;
  const allowed = where.byGroups ? allowedByGroups(store, where) : undefined;
  return candidates(store, where).filter(
    ({ id }) =>
      (!known || known.has(id) || id === user.id) &&
      (!allowed || allowed.has(id)) &&
      !(where.notTeam && isInTeam(store, where.notTeam, id)) &&
      !(where.notChannel && store.channelMembers.has(where.notChannel, id)) &&
      !(where.withoutTeam && [...store.teamMembers.ofRight(id).values()].some(({ delete_at }) => !delete_at)),
  );
}

/** The members of the channel, else those of the team, else everybody. */
function candidates(store: Store, { team, channel }: Where) {
  if (channel) return usersOf(store, store.channelMembers.ofLeft(channel).keys());
  if (team) return usersOf(store, store.teamMembers.ofLeft(team).keys()).filter(({ id }) => isInTeam(store, team, id));
  return [...store.users.values()];
}

export const usersOf = (store: Store, ids: Iterable<string>) =>
  Array.from(ids).flatMap((id) => store.users.get(id) ?? []);

const isInTeam = (store: Store, teamId: string, userId: string) =>
  store.teamMembers.get(teamId, userId)?.delete_at === 0;

/** The ids of everybody who shares a channel with the user. */
function knownIds(store: Store, userId: string) {
  const ids = new Set<string>();
  for (const channelId of store.channelMembers.ofRight(userId).keys()) {
    for (const id of store.channelMembers.ofLeft(channelId).keys()) ids.add(id);
  }
  ids.delete(userId);
  return ids;
}

function allowedByGroups(store: Store, { notTeam, notChannel }: Where) {
  const groups = notChannel ? store.groupChannels.ofRight(notChannel) : store.groupTeams.ofRight(notTeam ?? '');
  return new Set(Array.from(groups.keys()).flatMap((id) => [...store.groupMembers.ofLeft(id).keys()]));
}

/** The users with a name that begins with the term. */
function matching(users: ApiUser[], term: string, { inactive }: { inactive: boolean }) {
  const wanted = smallLetters(term.trim()).replace(/^@/, '');
  const isFound = (user: ApiUser) => {
    const names = namesOf(user);
    const begins = (words: string[]) => words.every((word) => names.some((name) => name.startsWith(word)));
    return begins([wanted]) || begins(wanted.split(/\s+/)); // "Berg Ann"
  };
  return users.filter((user) => (inactive || !user.delete_at) && isFound(user)).sort(byName);
}

const namesOf = ({ username, first_name, last_name, nickname, email }: ApiUser) =>
  [username, first_name, last_name, nickname, `${first_name} ${last_name}`, email, ...username.split(/[._-]/)].map(
    smallLetters,
  );

function sorted({ store, query }: Call, users: ApiUser[]) {
  const channel = query.get('in_channel');
  if (query.get('sort') === 'create_at') return users.sort((a, b) => (b.create_at ?? 0) - (a.create_at ?? 0));
  if (query.get('sort') !== 'admin' || !channel) return users.sort(byName);
  const rank = ({ id }: ApiUser) => (store.channelMembers.get(channel, id)?.scheme_admin ? 0 : 1);
  return users.sort((a, b) => rank(a) - rank(b) || byName(a, b));
}

const byName = (a: ApiUser, b: ApiUser) => (a.username < b.username ? -1 : 1);
