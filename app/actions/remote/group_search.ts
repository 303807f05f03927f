/** Finds groups to suggest for a mention: those of the server or, if it doesn't answer, the stored ones. */
import { getNetworkState } from '@platform/device/network_state';
import { attemptLocally } from '@/actions/attempt';
import type { GroupModel } from '@/database/models/group';
import type { Database } from '@/database/objects/database';
import { queryGroupsByName, queryGroupsByNameInChannel, queryGroupsByNameInTeam } from '@/database/queries/group';
import { logError } from '@/utils/log';
import { toSmallLetters } from '@/utils/text/latinise';
import { fetchGroupsForAutocomplete, fetchGroupsForChannel, fetchGroupsForTeam } from './group';

type Groups = GroupModel[] | { error: Error };

export const searchGroupsByName = (serverUrl: string, name: string) =>
  search('searchGroupsByName', serverUrl, {
    ask: () => fetchGroupsForAutocomplete(serverUrl, name),
    query: (database) => queryGroupsByName(database, name),
  });

export const searchGroupsByNameInTeam = (serverUrl: string, name: string, teamId: string) =>
  search('searchGroupsByNameInTeam', serverUrl, {
    ask: () => fetchFilteredTeamGroups(serverUrl, name, teamId),
    query: (database) => queryGroupsByNameInTeam(database, name, teamId),
  });

export const searchGroupsByNameInChannel = (serverUrl: string, name: string, channelId: string) =>
  search('searchGroupsByNameInChannel', serverUrl, {
    ask: () => fetchFilteredChannelGroups(serverUrl, name, channelId),
    query: (database) => queryGroupsByNameInChannel(database, name, channelId),
  });

async function search(
  action: string,
  serverUrl: string,
  { ask, query }: { ask: () => Promise<Groups>; query: (database: Database) => { fetch(): Promise<GroupModel[]> } },
): Promise<GroupModel[]> {
  const found = getNetworkState().reachable ? await ask() : undefined;
  if (Array.isArray(found)) return found;
  if (found) logError(`${action} - ERROR`, found.error);
  const { groups = [] } = await attemptLocally(`${action} - DB Error`, serverUrl, async ({ database }) => ({
    groups: await query(database).fetch(),
  }));
  return groups;
}

export const fetchFilteredTeamGroups = async (serverUrl: string, searchTerm: string, teamId: string) =>
  withName(searchTerm, await fetchGroupsForTeam(serverUrl, teamId));

export const fetchFilteredChannelGroups = async (serverUrl: string, searchTerm: string, channelId: string) =>
  withName(searchTerm, await fetchGroupsForChannel(serverUrl, channelId));

function withName(searchTerm: string, { error, groups = [] }: { error?: Error; groups?: GroupModel[] }): Groups {
  return error ? { error } : groups.filter(({ name }) => toSmallLetters(name).includes(toSmallLetters(searchTerm)));
}
