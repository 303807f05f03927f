/** Fetches and stores channels, their members and their counts. `fetchOnly` doesn't store them. */

import { BehaviorSubject } from 'rxjs';
import { attempt, type FetchOptions } from '@/actions/attempt';
import { storeMyChannelsForTeam } from '@/actions/local/channel';
import type { Client } from '@/client/rest/client';
import type { PageOptions } from '@/client/rest/constants';
import type { GroupLabel } from '@/client/rest/metrics';
import { General } from '@/constants';
import type { Model } from '@/database/objects/model';
import { prepareUsers } from '@/database/operator/user';
import { getChannelById } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getCurrentUserId } from '@/database/queries/system';
import { queryMyTeams } from '@/database/queries/team';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiUser } from '@/types/user';
import { inNextTurn } from '@/utils/async/in_turn';
import { isDMorGM } from '@/utils/channel/channel';
import { fetchRolesIfNeeded } from './role';
import { askForTerm } from './typed_term';
import { fetchProfilesInChannel } from './user';

const { CHANNEL_MEMBERS_CHUNK_SIZE, CHANNELS_CHUNK_SIZE } = General;

// The number of running requests for a team's channels, by server URL.

const loadingTeamChannels = new Map<string, BehaviorSubject<number>>();

export function getLoadingTeamChannelsSubject(serverUrl: string): BehaviorSubject<number> {
  const subject = loadingTeamChannels.get(serverUrl) ?? new BehaviorSubject(0);
  loadingTeamChannels.set(serverUrl, subject);
  return subject;
}

/** Counts a load that begins or ends. Every `true` needs a `false` later, also after a failure. */
export function setTeamLoading(serverUrl: string, loading: boolean) {
  const subject = getLoadingTeamChannelsSubject(serverUrl);
  subject.next(subject.value + (loading ? 1 : -1));
}

// The user's own channels.

/** Fetches a team's channels with the user's memberships and categories, without storing them. */
export const fetchMyChannelsForTeam = (
  serverUrl: string,
  teamId: string,
  { excludeDirect = false }: { excludeDirect?: boolean } = {},
) =>
  attempt('error on fetchMyChannelsForTeam', serverUrl, async ({ client }) => {
    const [allChannels, members, categories] = await Promise.all([
      client.getMyChannels(teamId),
      client.getMyChannelMembers(teamId),
      client.getCategories('me', teamId),
    ]);
    const channels = excludeDirect ? allChannels.filter((channel) => !isDMorGM(channel)) : allChannels;
    return { channels, memberships: membershipsOf(channels, members), categories, teamId };
  });

/**
 * Fetches the channels of all teams, without storing them. If a request fails, the whole result is an error: with only
 * some of the memberships, the user would seem to have left the other channels.
 */
export const fetchAllMyChannelsForAllTeams = (serverUrl: string, since: number, groupLabel?: GroupLabel) =>
  attempt('error on fetchAllMyChannelsForAllTeams', serverUrl, async ({ client }) => {
    const { patience } = client;
    const [channels, memberships] = await Promise.all([
      patience.run(() =>
        client.getAllChannelsFromAllTeams({ lastDeleteAt: since, includeDeleted: since > 0, groupLabel }),
      ),
      fetchAllMyMemberships(client, groupLabel),
    ]);
    const teamIds = new Set(channels.flatMap(({ team_id }) => team_id || []));
    const fetchCategories = (teamId: string) => patience.run(() => client.getCategories('me', teamId, groupLabel));
    const categories = await Promise.all([...teamIds].map(fetchCategories));
    return { channels, memberships, categories: categories.flat() };
  });

/**
 * Fetches all pages. As long as the last page is full, asks for as many further pages as there are already, all at the
 * same time.
 */
async function fetchAllMyMemberships(client: Client, groupLabel?: GroupLabel): Promise<ApiChannelMembership[]> {
  const perPage = CHANNEL_MEMBERS_CHUNK_SIZE;
  const fetchPage = (page: number) =>
    client.patience.run(() => client.getAllMyChannelMembersFromAllTeams({ page, perPage, groupLabel }));
  const pages = [await fetchPage(0)];
  while (pages.at(-1)?.length === perPage) {
    const next = pages.map((_, at) => fetchPage(pages.length + at));
    pages.push(...(await Promise.all(next)));
  }
  return pages.flat();
}

function membershipsOf(channels: ApiChannel[], memberships: ApiChannelMembership[]) {
  const ids = new Set(channels.map(({ id }) => id));
  return memberships.filter(({ channel_id }) => ids.has(channel_id));
}

/** Fetches a channel with the current user's membership. */
export const fetchMyChannel = (
  serverUrl: string,
  channelId: string,
  { fetchOnly = false, groupLabel }: FetchOptions = {},
) =>
  attempt('error on fetchMyChannel', serverUrl, async ({ client }) => {
    // Not at the same time: a membership that is newer than the channel may count a mention whose message the channel
    // doesn't know yet. The message's event would count it again.
    const member = await client.getChannelMember(channelId, 'me', groupLabel);
    const channel = await client.getChannel(channelId, groupLabel);
    const fetched = { channels: [channel], memberships: [member] };
    if (!fetchOnly) {
      const { error } = await storeMyChannelsForTeam(serverUrl, [channel], { memberships: [member] });
      if (error) return { error };
    }
    return fetched;
  });

// Any channels.

/** Fetches a channel without storing it. */
export const fetchChannelById = (serverUrl: string, channelId: string) =>
  attempt('error on fetchChannelById', serverUrl, async ({ client }) => ({
    channel: await client.getChannel(channelId),
  }));

/** Also finds archived channels. */
export const fetchChannelByName = (
  serverUrl: string,
  teamId: string,
  { channelName, fetchOnly = false }: { channelName: string; fetchOnly?: boolean },
) =>
  attempt('error on fetchChannelByName', serverUrl, async ({ client, operator }) => {
    const channel = await client.getChannelByName(teamId, channelName, { includeDeleted: true });
    if (!fetchOnly) await operator.handleChannel({ channels: [channel], prepareRecordsOnly: false });
    return { channel };
  });

// Lists of channels for screens. None of them is stored.

type ListRoute = 'getChannels' | 'getArchivedChannels' | 'getSharedChannels';

const pagesOf =
  (route: ListRoute) =>
  (serverUrl: string, teamId: string, { page = 0, perPage = CHANNELS_CHUNK_SIZE }: PageOptions = {}) =>
    attempt(`error on ${route}`, serverUrl, async ({ client }) => ({
      channels: await client[route](teamId, { page, perPage }),
    }));

export const fetchChannels = pagesOf('getChannels');
export const fetchArchivedChannels = pagesOf('getArchivedChannels');
export const fetchSharedChannels = pagesOf('getSharedChannels');

/** `isSearch` also finds archived channels, for the filters of a message search. */
export const searchChannels = (
  serverUrl: string,
  term: string,
  { teamId, isSearch = false }: { teamId: string; isSearch?: boolean },
) =>
  attempt('error on searchChannels', serverUrl, async ({ client }) => ({
    channels: await askForTerm(term, (one) =>
      isSearch ? client.autocompleteChannelsForSearch(teamId, one) : client.autocompleteChannels(teamId, one),
    ),
  }));

/** Searches channels in all of the user's teams. */
export const searchAllChannels = (
  serverUrl: string,
  term: string,
  { archivedOnly = false }: { archivedOnly?: boolean } = {},
) =>
  attempt('error on searchAllChannels', serverUrl, async ({ client, database }) => {
    const teamIds = await queryMyTeams(database).fetchIds();
    const ask = (one: string) => client.searchAllChannels(one, teamIds, { deleted: archivedOnly });
    return { channels: await askForTerm(term, ask) };
  });

// Details of one channel.

/** Requests whose answers are stored run in turn, since otherwise an older answer could be stored last. */
export function fetchChannelStats(
  serverUrl: string,
  channelId: string,
  { fetchOnly = false, groupLabel }: FetchOptions = {},
) {
  const load = () =>
    attempt('error on fetchChannelStats', serverUrl, async ({ client, database, operator }) => {
      const stats = await client.getChannelStats(channelId, groupLabel);
      if (!fetchOnly && (await getChannelById(database, channelId))) {
        const { member_count, guest_count, pinnedpost_count: pinned_post_count, files_count } = stats;
        const channelInfos = [{ id: channelId, member_count, guest_count, pinned_post_count, files_count }];
        await operator.handleChannelInfo({ channelInfos, prepareRecordsOnly: false });
      }
      return { stats };
    });
  return fetchOnly ? load() : inNextTurn('channel stats', `${serverUrl} ${channelId}`, load);
}

/** `user` is undefined when the channel isn't stored or has no creator. */
export const fetchChannelCreator = (
  serverUrl: string,
  channelId: string,
  { fetchOnly = false }: { fetchOnly?: boolean } = {},
) =>
  attempt('error on fetchChannelCreator', serverUrl, async ({ client, database, operator }) => {
    const { creatorId } = (await getChannelById(database, channelId)) ?? {};
    if (!creatorId) return {};
    const user = await client.getUser(creatorId);
    if (fetchOnly) return { user };
    const channelMemberships = [{ channel_id: channelId, user_id: user.id }];
    const isOther = user.id !== (await getCurrentUserId(database));
    const models: Model[] = [
      ...(isOther ? await prepareUsers(operator, [user]) : []),
      ...(await operator.handleChannelMembership({ channelMemberships, prepareRecordsOnly: true })),
    ];
    await operator.batchRecords(models, 'fetchChannelCreator');
    return { user };
  });

export const fetchChannelMembersByIds = (
  serverUrl: string,
  channelId: string,
  { userIds, fetchOnly = false }: { userIds: string[]; fetchOnly?: boolean },
) =>
  attempt('error on fetchChannelMembersByIds', serverUrl, async ({ client, operator }) => {
    const members = await client.getChannelMembersByIds(channelId, userIds);
    if (!fetchOnly && members.length) {
      await operator.handleChannelMembership({ channelMemberships: members, prepareRecordsOnly: false });
    }
    return { members };
  });

export const fetchMemberInChannel = (
  serverUrl: string,
  channelId: string,
  { userId, fetchOnly = false }: { userId: string; fetchOnly?: boolean },
) =>
  attempt('error on fetchMemberInChannel', serverUrl, async ({ client, database, operator }) => {
    const member = await client.getChannelMember(channelId, userId);
    if (fetchOnly) return { member };
    if (userId === (await getCurrentUserId(database))) {
      const isCRTEnabled = await getIsCRTEnabled(database);
      const channels = [await client.getChannel(channelId)];
      await fetchRolesIfNeeded(serverUrl, member.roles.split(' '));
      await operator.handleMyChannel({ channels, myChannels: [member], isCRTEnabled, prepareRecordsOnly: false });
    } else {
      await operator.handleChannelMembership({ channelMemberships: [member], prepareRecordsOnly: false });
    }
    return { member };
  });

/**
 * Fetches a page of the channel's members, as users and as memberships. Both lists are empty when either request fails.
 */
export async function fetchChannelMemberships(
  serverUrl: string,
  channelId: string,
  { fetchOnly = false, ...options }: { fetchOnly?: boolean } & Record<string, boolean | number | string | undefined>,
): Promise<{ users: ApiUser[]; members: ApiChannelMembership[]; error?: unknown }> {
  const { users, error } = await fetchProfilesInChannel(serverUrl, channelId, { ...options, fetchOnly });
  if (!users?.length) return { users: [], members: [], error };
  const userIds = users.map(({ id }) => id);
  const answer = await fetchChannelMembersByIds(serverUrl, channelId, { userIds, fetchOnly: true });
  return answer.error ? { users: [], members: [], error: answer.error } : { users, members: answer.members };
}

/**
 * Counts the channel's members by group, without storing the result.
 * @public
 */
export const getChannelMemberCountsByGroup = (
  serverUrl: string,
  channelId: string,
  { includeTimezones }: { includeTimezones: boolean },
) =>
  attempt('error on getChannelMemberCountsByGroup', serverUrl, async ({ client }) => ({
    channelMemberCountsByGroup: await client.getChannelMemberCountsByGroup(channelId, { includeTimezones }),
  }));

export const getChannelTimezones = (serverUrl: string, channelId: string) =>
  attempt('error on getChannelTimezones', serverUrl, async ({ client }) => ({
    channelTimezones: await client.getChannelTimezones(channelId),
  }));
