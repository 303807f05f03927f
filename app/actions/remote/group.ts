/** Fetches groups, which are mentioned like a user. */
import { attempt, type FetchOptions } from '@/actions/attempt';
import type { GroupModel } from '@/database/models/group';
import { getChannelById } from '@/database/queries/channel';
import { getTeamById } from '@/database/queries/team';

type Groups = GroupModel[] | { error: Error };

export async function fetchGroupsForAutocomplete(serverUrl: string, query: string): Promise<Groups> {
  const { error, groups } = await attempt(
    'error on fetchGroupsForAutocomplete',
    serverUrl,
    async ({ client, operator }) => {
      const found = await client.getGroups({ query, includeMemberCount: true });
      return { groups: found.length ? await operator.handleGroups({ groups: found, prepareRecordsOnly: false }) : [] };
    },
  );
  return error ? { error } : groups;
}

export async function fetchGroupsByNames(serverUrl: string, names: string[]): Promise<Groups> {
  const { error, groups } = await attempt('error on fetchGroupsByNames', serverUrl, async ({ client, operator }) => {
    const found = (await Promise.all(names.map((query) => client.getGroups({ query })))).flat();
    return { groups: found.length ? await operator.handleGroups({ groups: found, prepareRecordsOnly: false }) : [] };
  });
  return error ? { error } : groups;
}

// These also store which groups belong to the channel, the team or the user. An empty answer removes all such links. With
// `fetchOnly`, the returned records are only prepared, and the caller must write them at once.

export const fetchGroupsForChannel = (
  serverUrl: string,
  channelId: string,
  { fetchOnly = false, groupLabel }: FetchOptions = {},
) =>
  attempt('error on fetchGroupsForChannel', serverUrl, async ({ client, operator }) => {
    const found = await client.getAllGroupsAssociatedToChannel(channelId, { groupLabel });
    const [groups, groupChannels] = await Promise.all([
      operator.handleGroups({ groups: found, prepareRecordsOnly: true }),
      operator.handleGroupChannelsForChannel({ groups: found, channelId, prepareRecordsOnly: true }),
    ]);
    if (!fetchOnly) await operator.batchRecords([...groups, ...groupChannels], 'fetchGroupsForChannel');
    return { groups, groupChannels };
  });

export const fetchGroupsForTeam = (
  serverUrl: string,
  teamId: string,
  { fetchOnly = false }: { fetchOnly?: boolean } = {},
) =>
  attempt('error on fetchGroupsForTeam', serverUrl, async ({ client, operator }) => {
    const found = await client.getAllGroupsAssociatedToTeam(teamId);
    const [groups, groupTeams] = await Promise.all([
      operator.handleGroups({ groups: found, prepareRecordsOnly: true }),
      operator.handleGroupTeamsForTeam({ groups: found, teamId, prepareRecordsOnly: true }),
    ]);
    if (!fetchOnly) await operator.batchRecords([...groups, ...groupTeams], 'fetchGroupsForTeam');
    return { groups, groupTeams };
  });

export const fetchGroupsForMember = (
  serverUrl: string,
  userId: string,
  { fetchOnly = false, groupLabel }: FetchOptions = {},
) =>
  attempt('error on fetchGroupsForMember', serverUrl, async ({ client, operator }) => {
    const found = await client.getAllGroupsAssociatedToMembership(userId, { groupLabel });
    const [groups, groupMemberships] = await Promise.all([
      operator.handleGroups({ groups: found, prepareRecordsOnly: true }),
      operator.handleGroupMembershipsForMember({ groups: found, userId, prepareRecordsOnly: true }),
    ]);
    if (!fetchOnly) await operator.batchRecords([...groups, ...groupMemberships], 'fetchGroupsForMember');
    return { groups, groupMemberships };
  });

// Channels and teams only need their groups if `isGroupConstrained` is set: only members of these groups may then join.

export const fetchGroupsForChannelIfConstrained = (serverUrl: string, channelId: string, options?: FetchOptions) =>
  attempt('error on fetchGroupsForChannelIfConstrained', serverUrl, async ({ database }) => {
    const channel = await getChannelById(database, channelId);
    return channel?.isGroupConstrained ? fetchGroupsForChannel(serverUrl, channelId, options) : {};
  });

export const fetchGroupsForTeamIfConstrained = (serverUrl: string, teamId: string, options?: { fetchOnly?: boolean }) =>
  attempt('error on fetchGroupsForTeamIfConstrained', serverUrl, async ({ database }) => {
    const team = await getTeamById(database, teamId);
    return team?.isGroupConstrained ? fetchGroupsForTeam(serverUrl, teamId, options) : {};
  });
