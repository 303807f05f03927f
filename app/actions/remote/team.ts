/** Fetches the user's teams, joins and leaves teams, and switches between them. `fetchOnly` doesn't store them. */

import { attempt, attemptLocally, type FetchOptions } from '@/actions/attempt';
import { inPostTurn } from '@/actions/local/post_turn';
import { removeUserFromTeam } from '@/actions/local/team';
import { orFoundDone } from '@/actions/lost_answer';
import { about, inOrder, whileListening } from '@/actions/order';
import { orResync } from '@/actions/resync';
import type { Client } from '@/client/rest/client';
import { type PageOptions, PER_PAGE_DEFAULT } from '@/client/rest/constants';
import type { GroupLabel } from '@/client/rest/metrics';
import { Events } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Model } from '@/database/objects/model';
import { prepareCategoriesAndCategoriesChannels } from '@/database/operator/category_preparation';
import { prepareMyChannelsForTeam } from '@/database/operator/channel_preparation';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { prepareCommonSystemValues, setCurrentChannelId } from '@/database/operator/system_values';
import { prepareDeleteTeam, prepareMyTeams } from '@/database/operator/team_preparation';
import { addTeamToTeamHistory, patchTeamHistory, removeTeamFromTeamHistory } from '@/database/operator/visited_places';
import { getDefaultChannelForTeam } from '@/database/queries/channel';
import { getCurrentTeamId, getCurrentUserId, getTeamHistory } from '@/database/queries/system';
import {
  getLastTeam,
  getNthLastChannelFromTeam,
  getTeamById,
  queryMyTeams,
  queryTeamsById,
} from '@/database/queries/team';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { dismissAllModalsAndPopToRoot } from '@/navigation/navigation';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiTeam, ApiTeamMembership, ApiTeamMemberWithError } from '@/types/team';
import { inTurn } from '@/utils/async/in_turn';
import { slicesOf } from '@/utils/async/slices';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';
import { isNetworkFailure } from '@/utils/server/client_error';
import { refreshCategories } from './category';
import { refreshOrRemoveChannel } from './channel_membership';
import { switchToChannelById } from './channel_switch';
import { fetchGroupsForTeamIfConstrained } from './group';
import { fetchMyChannelsForTeam, setTeamLoading } from './load_channels';
import { syncThreadsIfNeeded, syncThreadsOfNewChannel } from './load_threads';
import { fetchPostsForChannel } from './post';
import { fetchRoles } from './role';

/** How many teams' threads are synced at the same time. */
const TEAMS_AT_ONCE = 15;
/** `fetchTeamsForComponent` asks for further pages until it has this many teams. */
const FEWEST_LISTED = 10;

/** Fetches the user's teams. Deletes stored teams that the user has left. */
export const fetchMyTeams = (serverUrl: string, { fetchOnly = false, groupLabel }: FetchOptions = {}) =>
  attempt('error on fetchMyTeams', serverUrl, async ({ client, operator }) => {
    const [teams, memberships] = await Promise.all([
      client.getMyTeams(groupLabel),
      client.getMyTeamMembers(groupLabel),
    ]);
    if (!fetchOnly) {
      const leftIds = new Set(memberships.flatMap(({ delete_at, team_id }) => (delete_at > 0 ? team_id : [])));
      const remaining = teams.filter(({ id }) => !leftIds.has(id));
      const models = await Promise.all([
        ...prepareMyTeams(operator, remaining, memberships),
        prepareDeleteTeams(operator, leftIds),
      ]);
      await operator.batchRecordsInSlices(models.flat(), 'fetchMyTeams');
    }
    return { teams, memberships };
  });

async function prepareDeleteTeams(operator: ServerDataOperator, ids: ReadonlySet<string>): Promise<Model[]> {
  const stored = await queryTeamsById(operator.database, [...ids]).fetch();
  if (!stored.length) return [];
  const history = await getTeamHistory(operator.database);
  const remaining = history.filter((id) => !ids.has(id));
  const models: Model[][] = await Promise.all([
    ...stored.map(prepareDeleteTeam),
    patchTeamHistory(operator, remaining, { prepareRecordsOnly: true }),
  ]);
  return models.flat();
}

export const fetchMyTeam = (serverUrl: string, teamId: string, { fetchOnly = false, groupLabel }: FetchOptions = {}) =>
  attempt('error on fetchMyTeam', serverUrl, async ({ client, operator }) => {
    const [team, membership] = await Promise.all([
      client.getTeam(teamId, groupLabel),
      client.getTeamMember(teamId, 'me', groupLabel),
    ]);
    const teams = [team];
    const memberships = [membership];
    if (!fetchOnly) {
      const models = await Promise.all<Model[]>(prepareMyTeams(operator, teams, memberships));
      await operator.batchRecords(models.flat(), 'fetchMyTeam');
    }
    return { teams, memberships };
  });

export const fetchTeamByName = (
  serverUrl: string,
  teamName: string,
  { fetchOnly = false }: { fetchOnly?: boolean } = {},
) =>
  attempt('error on fetchTeamByName', serverUrl, async ({ client, operator }) => {
    const team = await client.getTeamByName(teamName);
    if (!fetchOnly) await operator.handleTeam({ teams: [team], prepareRecordsOnly: false });
    return { team };
  });

// Teams that the user may join.

/** Fetches a page of all teams that the user can see, including archived ones. */
export const fetchAllTeams = (serverUrl: string, { page = 0, perPage = PER_PAGE_DEFAULT }: PageOptions = {}) =>
  attempt('error on fetchAllTeams', serverUrl, async ({ client }) => ({
    teams: await client.getTeams({ page, perPage }),
  }));

interface TeamsPage {
  teams: ApiTeam[];
  hasMore: boolean;
  /** The page to ask for next. */
  page: number;
  error?: Error;
}

/** Adds teams that the user can join to `teams`. Asks for further pages until `FEWEST_LISTED` teams are found. */
export async function fetchTeamsForComponent(
  serverUrl: string,
  page: number,
  { joinedIds, teams = [] }: { joinedIds?: ReadonlySet<string>; teams?: ApiTeam[] } = {},
): Promise<TeamsPage> {
  const { error, teams: found = [] } = await fetchAllTeams(serverUrl, { page });
  if (error) return { teams, hasMore: false, page, error };
  if (!found.length) return { teams, hasMore: false, page };
  const listed = [...teams, ...found.filter(({ id, delete_at }) => !delete_at && !joinedIds?.has(id))];
  const hasMore = found.length === PER_PAGE_DEFAULT;
  if (hasMore && listed.length < FEWEST_LISTED)
    return fetchTeamsForComponent(serverUrl, page + 1, { joinedIds, teams: listed });
  return { teams: listed, hasMore, page: page + 1 };
}

/** Finds out whether the user can join another team, and keeps the answer in `EphemeralStoreSingleton`. */
export async function updateCanJoinTeams(serverUrl: string, groupLabel?: GroupLabel) {
  const result = await attempt('error on updateCanJoinTeams', serverUrl, async ({ client, database }) => {
    const joinedIds = new Set(await queryMyTeams(database).fetchIds());
    const canJoin = await hasTeamBeside(joinedIds, client, groupLabel);
    EphemeralStoreSingleton.setCanJoinOtherTeams(serverUrl, canJoin);
    return {};
  });
  if (result.error) EphemeralStoreSingleton.setCanJoinOtherTeams(serverUrl, false);
  return result;
}

async function hasTeamBeside(joinedIds: ReadonlySet<string>, client: Client, groupLabel?: GroupLabel) {
  for (let page = 0; ; page++) {
    const teams = await client.getTeams({ page, groupLabel });
    if (teams.some(({ id, delete_at }) => !delete_at && !joinedIds.has(id))) return true;
    if (teams.length < PER_PAGE_DEFAULT) return false;
  }
}

// Members of a team.

export const addCurrentUserToTeam = (
  serverUrl: string,
  teamId: string,
  { fetchOnly = false }: { fetchOnly?: boolean } = {},
) =>
  attemptLocally('error on addCurrentUserToTeam', serverUrl, async ({ database }) => {
    const userId = await getCurrentUserId(database);
    return userId ? addUserToTeam(serverUrl, teamId, { userId, fetchOnly }) : { error: new Error('no current user') };
  });

/** Adds the current user to a team, and stores the team with its channels. */
export const addUserToTeam = (
  serverUrl: string,
  teamId: string,
  { userId, fetchOnly = false }: { userId: string; fetchOnly?: boolean },
) =>
  inOrder(serverUrl, [about.team(teamId)], () =>
    attempt('error on addUserToTeam', serverUrl, async ({ client, database, operator }) => {
      const team = await client.getTeam(teamId);
      const member = await client.addToTeam(teamId, userId);
      if (fetchOnly) return { member };
      await fetchAndStoreJoinedTeamInfo(serverUrl, operator, { teamId, teams: [team], memberships: [member] });
      const channel = isTablet() ? await getDefaultChannelForTeam(database, teamId) : undefined;
      if (channel) void fetchPostsForChannel(serverUrl, channel.id);
      void updateCanJoinTeams(serverUrl);
      return { member };
    }),
  );

/**
 * Stores a team that the user has just joined, with its channels, categories and roles. Then fetches its threads,
 * without waiting for them.
 */
export async function fetchAndStoreJoinedTeamInfo(
  serverUrl: string,
  operator: ServerDataOperator,
  { teamId, teams, memberships }: { teamId: string; teams: ApiTeam[]; memberships: ApiTeamMembership[] },
): Promise<void> {
  setTeamLoading(serverUrl, true);
  try {
    await whileListening(serverUrl, async (hasHeard) => {
      // Without direct and group messages: these would arrive without names, and overwrite those that events have just
      // stored.
      const loaded = await orResync(serverUrl, fetchMyChannelsForTeam(serverUrl, teamId, { excludeDirect: true }));
      const { channels = [], memberships: channelMemberships = [], categories = [] } = loaded;
      const { roles = [] } = await orResync(
        serverUrl,
        fetchRoles(serverUrl, { teamMemberships: memberships, channelMemberships, fetchOnly: true }),
      );
      const models: Model[][] = await Promise.all([
        ...prepareMyTeams(operator, teams, memberships),
        ...(await prepareMyChannelsForTeam(operator, channels, { channelMembers: channelMemberships })),
        prepareCategoriesAndCategoriesChannels(operator, categories, { prune: true }),
        roles.length ? operator.handleRole({ roles, prepareRecordsOnly: true }) : [],
      ]);
      await inPostTurn(serverUrl, () => operator.batchRecordsInSlices(models.flat(), 'fetchAndStoreJoinedTeamInfo'));
      for (const { id } of channels) if (hasHeard(about.channel(id))) void refreshOrRemoveChannel(serverUrl, id);
      if (hasHeard(about.categories())) void refreshCategories(serverUrl, teamId);
    });
    void syncThreadsOfNewChannel(serverUrl, teamId);
  } finally {
    setTeamLoading(serverUrl, false);
  }
}

/** Removes the current user from a team, and deletes the team from the device. */
export const removeCurrentUserFromTeam = (
  serverUrl: string,
  teamId: string,
  { fetchOnly = false }: { fetchOnly?: boolean } = {},
) =>
  attempt('error on removeCurrentUserFromTeam', serverUrl, async ({ client, database }) => {
    const userId = await getCurrentUserId(database);
    return inOrder(serverUrl, [about.team(teamId)], async () => {
      await client.removeFromTeam(teamId, userId);
      if (fetchOnly) return {};
      await removeUserFromTeam(serverUrl, teamId);
      void updateCanJoinTeams(serverUrl);
      return {};
    });
  });

export const getTeamMembersByIds = (
  serverUrl: string,
  teamId: string,
  { userIds, fetchOnly = false }: { userIds: string[]; fetchOnly?: boolean },
) =>
  attempt('error on getTeamMembersByIds', serverUrl, async ({ client, operator }) => {
    const members = await client.getTeamMembersByIds(teamId, userIds);
    if (!fetchOnly) await storeMemberships(serverUrl, operator, members);
    return { members };
  });

/** Adds users to a team. Resolves to a result for each user, with an error where it failed. */
export const addUsersToTeam = (
  serverUrl: string,
  teamId: string,
  { userIds, fetchOnly = false }: { userIds: string[]; fetchOnly?: boolean },
) =>
  attempt('error on addUsersToTeam', serverUrl, async ({ client, operator }) => {
    const members = await orFoundDone(
      () => client.addUsersToTeamGracefully(teamId, userIds),
      async () => {
        const present = (await client.getTeamMembersByIds(teamId, userIds)).filter(({ delete_at }) => !delete_at);
        return present.length === userIds.length && present.map(asAdded);
      },
    );
    const added = members.flatMap(({ member }) => member ?? []);
    if (!fetchOnly) await storeMemberships(serverUrl, operator, added);
    return { members };
  });

const asAdded = (member: ApiTeamMembership): ApiTeamMemberWithError => ({ user_id: member.user_id, member });

async function storeMemberships(serverUrl: string, operator: ServerDataOperator, teamMemberships: ApiTeamMembership[]) {
  if (!teamMemberships.length) return;
  void fetchRoles(serverUrl, { teamMemberships });
  await operator.handleTeamMemberships({ teamMemberships, prepareRecordsOnly: false });
}

/**
 * Invites people to a team. Resolves to a result for each address, with an error where it failed. If the answer got
 * lost, resolves to the addresses as `inDoubt`: they may have been invited.
 */
export const sendEmailInvitesToTeam = (serverUrl: string, teamId: string, emails: string[]) =>
  attempt('error on sendEmailInvitesToTeam', serverUrl, async ({ client }) => {
    // Without a connection, this fails already, and it is certain that nobody was invited.
    await client.ping();
    try {
      return { members: await client.sendEmailInvitesToTeamGracefully(teamId, emails) };
    } catch (error) {
      if (!isNetworkFailure(error)) throw error;
      return { inDoubt: emails };
    }
  });

// The open team.

/** Switches to a team. A tablet also opens its last visited channel. When called twice at once, the later call wins. */
export const handleTeamChange = (serverUrl: string, teamId: string) =>
  inTurn('team', serverUrl, () => changeTeam(serverUrl, teamId));

const changeTeam = (serverUrl: string, teamId: string) =>
  attemptLocally('error on handleTeamChange', serverUrl, async ({ database, operator }) => {
    if ((await getCurrentTeamId(database)) === teamId) return {};
    DeviceEvents.emit(Events.TEAM_SWITCH, true);
    try {
      const channelId = isTablet() ? await getNthLastChannelFromTeam(database, teamId) : '';
      if (channelId) return await switchToChannelById(serverUrl, channelId, { teamId });
      const models = await Promise.all([
        prepareCommonSystemValues(operator, { currentTeamId: teamId, currentChannelId: '', lastUnreadChannelId: '' }),
        addTeamToTeamHistory(operator, teamId, { prepareRecordsOnly: true }),
      ]);
      await operator.batchRecords(models.flat(), 'handleTeamChange');
    } finally {
      DeviceEvents.emit(Events.TEAM_SWITCH, false);
    }
    void fetchGroupsForTeamIfConstrained(serverUrl, teamId);
    return {};
  });

/**
 * Closes the current team, which the user is no longer in, and tells the user. Switches to `nextTeamId`, by default the
 * last visited one of the stored teams.
 */
export const handleKickFromTeam = (serverUrl: string, teamId: string, nextTeamId?: string) =>
  attemptLocally('Failed to kick user from team', serverUrl, async ({ database, operator }) => {
    if ((await getCurrentTeamId(database)) !== teamId) return {};
    if ((await DatabaseManagerSingleton.getActiveServerUrl()) === serverUrl) {
      const team = await getTeamById(database, teamId);
      if (team) DeviceEvents.emit(Events.LEAVE_TEAM, team.displayName);
      await dismissAllModalsAndPopToRoot();
    }
    await removeTeamFromTeamHistory(operator, teamId, { prepareRecordsOnly: false });
    const nextId = nextTeamId ?? (await getLastTeam(database, teamId));
    if (nextId) return handleTeamChange(serverUrl, nextId);
    await setCurrentChannelId(operator, ''); // somebody may add the user again, but not to this channel
    return {};
  });

// Icons and threads of teams.

/**
 * The path of the team's icon, or "" for an unknown server. Pass a new `timestamp` for a changed icon, so that browsers
 * fetch it again.
 */
export function buildTeamIconUrl(serverUrl: string, teamId: string, timestamp = 0): string {
  try {
    return NetworkManagerSingleton.getClient(serverUrl).getTeamIconUrl(teamId, timestamp);
  } catch {
    return '';
  }
}

/** The newest call of `fetchTeamsThreads`, by server URL. */
const newestThreadLoads = new Map<string, symbol>();

/** Syncs the threads of many teams, a few at a time. Ends when it is called again, since that call syncs them anew. */
export const fetchTeamsThreads = (
  serverUrl: string,
  teams: readonly { id: string }[],
  { isCRTEnabled = false, groupLabel }: { isCRTEnabled?: boolean; groupLabel?: GroupLabel } = {},
) =>
  attemptLocally('error on fetchTeamsThreads', serverUrl, async () => {
    const call = Symbol(serverUrl);
    newestThreadLoads.set(serverUrl, call);
    const lots: Model[][] = [];
    for (const lot of slicesOf(teams, TEAMS_AT_ONCE)) {
      if (newestThreadLoads.get(serverUrl) !== call) break;
      const { models = [] } = await syncThreadsIfNeeded(serverUrl, { isCRTEnabled, teams: lot, groupLabel });
      lots.push(models);
    }
    return { models: lots.flat() };
  });
