/*
 * Answers the HTTP routes that list, look up, patch, archive and restore teams. The lookup helpers
 * throw when nothing matches, so a handler can go straight on to its permission check and then to
 * the change. Changes are made on the object that `store.teams` hands out and are not written
 * back, so that object has to be the stored one. After a change, announceTeam stamps the team and
 * sends it to clients.
 */
import type { Chat } from '@server/chat';
import { forbidden, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { demand, demandSelf, may } from '@server/role/roles';
import type { Store } from '@server/store';
import { Permissions } from '@/constants/permissions';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiTeam } from '@/types/team';

export const teamRoutes = routes({
  'GET /teams': (call) => {
    // Filtering comes before paging, so `total_count` covers just the teams this caller may see,
    // and not only those on the page.
    const teams = [...call.store.teams.values()].filter((team) => isVisible(call, team)).sort(byName);
    const page = call.page(teams);
    return call.flag('include_total_count') ? { teams: page, total_count: teams.length } : page;
  },
  'GET /users/:user/teams': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    const members = call.store.teamMembers.ofRight(call.part('user'));
    // In flatMap an empty array drops the entry, while a team is kept as one element. Memberships
    // that have ended and teams that are archived or missing from the store fall out this way.
    return Array.from(members).flatMap(([id, { delete_at }]) => {
      const team = call.store.teams.get(id);
      return team && !team.delete_at && !delete_at ? team : [];
    });
  },

  'GET /teams/name/:name': (call) => {
    const team = findTeamByName(call.store, call.part('name'));
    if (!isVisible(call, team)) throw forbidden();
    return team;
  },
  'GET /teams/:team': (call) => {
    const team = findTeam(call.store, call.part('team'));
    if (!isVisible(call, team)) throw forbidden();
    return team;
  },
  'PUT /teams/:team/patch': (call) => changeTeam(call),
  'DELETE /teams/:team': (call) => archive(call, { archived: true }),
  'POST /teams/:team/restore': (call) => archive(call, { archived: false }),
});

/**
 * Finds archived teams too, which the restore route depends on.
 */
export function findTeam(store: Store, id: string) {
  const team = store.teams.get(id);
  if (!team) throw notFound('team');
  return team;
}

/**
 * Compares the whole name, case included, and stops at the first match. Archived teams can match
 * as well.
 */
export function findTeamByName(store: Store, name: string) {
  for (const team of store.teams.values()) if (team.name === name) return team;
  throw notFound('team');
}

/**
 * Stores the team but adds no members and announces nothing. Both times come from one reading of
 * the clock, so a new team has equal `create_at` and `update_at`.
 */
export function newTeam(store: Store, name: string, display_name: string) {
  const now = store.now();
  const team: ApiTeam = {
    id: store.newId(),
    create_at: now,
    update_at: now,
    delete_at: 0,
    display_name,
    name,
    description: '',
    email: '',
    type: 'O',
    company_name: '',
    allowed_domains: '',
    invite_id: store.newId(),
    allow_open_invite: true,
    scheme_id: null,
    group_constrained: false,
    last_team_icon_update: 0,
  };
  store.teams.set(team.id, team);
  return team;
}

/** Tells the members that their team changed. */
export function announceTeam({ store, hub }: Chat, team: ApiTeam, event: string = WebsocketEvents.UPDATE_TEAM) {
  // Stamped before the team is turned into JSON, so that clients receive the same `update_at` as
  // the store holds.
  team.update_at = store.now();
  hub.send(event, { team: JSON.stringify(team) }, { team_id: team.id });
}

/** Members can see their team. Others can see it only if it is open. */
const isVisible = ({ chat, user }: Call, { id, allow_open_invite, delete_at }: ApiTeam) =>
  may(chat, user.id, { permission: Permissions.VIEW_TEAM, teamId: id }) ||
  (!delete_at && allow_open_invite && may(chat, user.id, { permission: Permissions.LIST_PUBLIC_TEAMS }));

/**
 * The list given to `patch` leaves out `name`, `type` and `delete_at`; the last of these changes
 * through `archive`, which sends its own events.
 */
function changeTeam(call: Call<'team'>) {
  const team = findTeam(call.store, call.part('team'));
  demand(call.chat, call.user.id, { permission: Permissions.MANAGE_TEAM, teamId: team.id });
  call.body.patch(team, ['display_name', 'description', 'allowed_domains', 'allow_open_invite', 'group_constrained']);
  announceTeam(call.chat, team);
  return team;
}

function archive(call: Call<'team'>, { archived }: { archived: boolean }) {
  const team = findTeam(call.store, call.part('team'));
  demand(call.chat, call.user.id, { permission: Permissions.MANAGE_TEAM, teamId: team.id });
  // A non-zero time marks the team as archived and 0 as live, so restoring forgets when it was
  // archived. Archiving twice moves the time forward.
  team.delete_at = archived ? call.store.now() : 0;
  announceTeam(call.chat, team, archived ? WebsocketEvents.DELETE_TEAM : WebsocketEvents.RESTORE_TEAM);
  return team;
}

/**
 * Lower case makes 'alpha' come before 'Beta'; a plain comparison would put capitals first.
 */
const byName = (a: ApiTeam, b: ApiTeam) => (a.display_name.toLowerCase() < b.display_name.toLowerCase() ? -1 : 1);
