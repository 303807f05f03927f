/**
 * Fetches what the channel list needs, ahead of the first sync or after that has failed. Stores nothing unless all
 * requests succeed.
 */
import { attempt } from '@/actions/attempt';
import { prepareConfig } from '@/actions/local/system';
import { Preferences } from '@/constants';
import type { ServerDatabase } from '@/database/manager/database_manager';
import type { UserModel } from '@/database/models/user';
import type { Model } from '@/database/objects/model';
import { prepareCategoriesAndCategoriesChannels } from '@/database/operator/category_preparation';
import { prepareMyChannelsForTeam } from '@/database/operator/channel_preparation';
import { prepareMyPreferences } from '@/database/operator/preference';
import { prepareCommonSystemValues } from '@/database/operator/system_values';
import { prepareMyTeams } from '@/database/operator/team_preparation';
import { getConfig } from '@/database/queries/config';
import { queryDisplayNamePreferences } from '@/database/queries/preference';
import { getCurrentUser } from '@/database/queries/user';
import type { ApiCategory } from '@/types/category';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiClientConfig } from '@/types/config';
import type { ApiPreference } from '@/types/preference';
import { isDMorGM, selectDefaultChannelForTeam } from '@/utils/channel/channel';
import { isTablet } from '@/utils/device';
import { processIsCRTEnabled } from '@/utils/post/crt';
import { selectDefaultTeam } from '@/utils/team';
import { getPreferenceValue, getTeammateNameDisplaySetting } from '@/utils/user/preference';
import { fetchMissingDirectChannelsInfo } from './direct_channel';
import { fetchMyChannelsForTeam } from './load_channels';
import { fetchPostsForChannel } from './post';
import { fetchMyPreferences } from './preference';
import { fetchRolesIfNeeded } from './role';
import { fetchConfig } from './system';
import { fetchMyTeams } from './team';

interface TeamChannels {
  channels: ApiChannel[];
  memberships: ApiChannelMembership[];
  categories: ApiCategory[];
  defaultChannelId: string;
}

/** Fetches a team's channels, and makes the default one current. */
export const retryInitialChannel = (serverUrl: string, teamId: string) =>
  attempt('error on retryInitialChannel', serverUrl, async (server) => {
    const { database, operator } = server;
    const user = await demandUser(server);
    const [preferences, config] = await Promise.all([
      queryDisplayNamePreferences(database, { name: Preferences.NAME_NAME_FORMAT }).fetch(),
      getConfig(database),
    ]);
    const loaded = await loadTeamChannels(serverUrl, teamId, { locale: user.locale });

    const currentChannelId = loaded.defaultChannelId;
    const models: Model[] = [
      ...(await prepareTeamChannels(server, loaded)),
      ...(await prepareCommonSystemValues(operator, { currentChannelId })),
    ];
    await operator.batchRecordsInSlices(models, 'retryInitialChannel');
    followUp(serverUrl, user, { loaded, preferences, config });
    return {};
  });

/**
 * Stores the team that shows first, so that its channel list needn't wait for the channels of all other teams. Stores
 * nothing if the user has no other team.
 */
export const loadFirstTeam = (serverUrl: string) =>
  attempt('error on loadFirstTeam', serverUrl, async (server) => {
    const data = await loadServer(serverUrl);
    const isStored = data.teams.length > 1;
    if (isStored) await storeInitialTeam(serverUrl, server, { data, opensChannel: isTablet() });
    return { isStored };
  });

/** Fetches the user's teams and the channels of the default one, and makes both current. */
export const retryInitialTeamAndChannel = (serverUrl: string) =>
  attempt('error on retryInitialTeamAndChannel', serverUrl, async (server) => {
    const data = await loadServer(serverUrl);
    const { user, loaded } = await storeInitialTeam(serverUrl, server, { data, opensChannel: true });
    followUp(serverUrl, user, { loaded, ...data });
    return {};
  });

async function storeInitialTeam(
  serverUrl: string,
  server: ServerDatabase,
  { data, opensChannel }: { data: Awaited<ReturnType<typeof loadServer>>; opensChannel: boolean },
) {
  const { operator } = server;
  const user = await demandUser(server);
  const { config, preferences, teams, memberships } = data;
  const joined = new Set(memberships.map(({ team_id }) => team_id));
  const order = getPreferenceValue(preferences, Preferences.CATEGORIES.TEAMS_ORDER, { name: '' });
  const candidates = teams.filter(({ id }) => joined.has(id));
  const team = selectDefaultTeam(candidates, {
    locale: user.locale,
    teamsOrder: order,
    primaryTeamName: config.ExperimentalPrimaryTeam,
  });
  if (!team) throw new Error('There is no team to show');
  const roles = [user, ...memberships].map((owner) => owner.roles ?? '');
  const loaded = await loadTeamChannels(serverUrl, team.id, { locale: user.locale, roles });

  const current = { currentTeamId: team.id, currentChannelId: opensChannel ? loaded.defaultChannelId : undefined };
  const isCRTEnabled = processIsCRTEnabled(preferences, config);
  const models: Model[][] = await Promise.all([
    prepareMyPreferences(operator, preferences),
    prepareConfig(operator, config),
    ...prepareMyTeams(operator, teams, memberships),
    prepareTeamChannels(server, loaded, { isCRTEnabled }),
    prepareCommonSystemValues(operator, current),
  ]);
  await operator.batchRecordsInSlices(models.flat(), 'storeInitialTeam');
  return { user, loaded };
}

async function demandUser({ database }: ServerDatabase): Promise<UserModel> {
  const user = await getCurrentUser(database);
  if (!user) throw new Error('There is no current user');
  return user;
}

async function loadServer(serverUrl: string) {
  const [settings, own, joined] = await Promise.all([
    fetchConfig(serverUrl, { fetchOnly: true }),
    fetchMyPreferences(serverUrl, { fetchOnly: true }),
    fetchMyTeams(serverUrl, { fetchOnly: true }),
  ]);
  if (settings.error) throw settings.error;
  if (own.error) throw own.error;
  if (joined.error) throw joined.error;
  return {
    config: settings.config,
    preferences: own.preferences,
    teams: joined.teams,
    memberships: joined.memberships,
  };
}

/**
 * Each text in `roles` holds role names, separated by blanks. They are fetched together with the roles of the channels.
 */
async function loadTeamChannels(
  serverUrl: string,
  teamId: string,
  { locale, roles = [] }: { locale: string; roles?: string[] },
): Promise<TeamChannels> {
  const loaded = await fetchMyChannelsForTeam(serverUrl, teamId);
  if (loaded.error) throw loaded.error;
  const { channels, memberships, categories } = loaded;
  const owners = [...roles, ...memberships.map((membership) => membership.roles)];
  const names = new Set(owners.flatMap((owner) => owner.split(' ')));
  const { roles: fetched } = await fetchRolesIfNeeded(serverUrl, [...names]);
  const hasAny = channels.length > 0 && memberships.length > 0;
  const channel = hasAny && selectDefaultChannelForTeam(channels, memberships, { teamId, roles: fetched, locale });
  if (!channel) throw new Error('There is no channel to show');
  return { channels, memberships, categories, defaultChannelId: channel.id };
}

async function prepareTeamChannels(
  { operator }: ServerDatabase,
  { channels, memberships, categories }: TeamChannels,
  { isCRTEnabled }: { isCRTEnabled?: boolean } = {},
): Promise<Model[]> {
  const pending = await prepareMyChannelsForTeam(operator, channels, { channelMembers: memberships, isCRTEnabled });
  const rows = await Promise.all(pending);
  return [...rows.flat(), ...(await prepareCategoriesAndCategoriesChannels(operator, categories, { prune: true }))];
}

interface FollowUpOptions {
  loaded: TeamChannels;
  preferences: readonly Pick<ApiPreference, 'category' | 'name' | 'value'>[];
  config: ApiClientConfig;
}

/** Fetches what the channel list doesn't need at first, without waiting for it. */
function followUp(
  serverUrl: string,
  user: UserModel,
  {
    loaded: { channels, defaultChannelId },
    preferences,
    config: { LockTeammateNameDisplay, TeammateNameDisplay },
  }: FollowUpOptions,
) {
  const conversations = channels.filter(isDMorGM);
  if (conversations.length) {
    const display = getTeammateNameDisplaySetting(preferences, LockTeammateNameDisplay, TeammateNameDisplay);
    void fetchMissingDirectChannelsInfo(serverUrl, conversations, {
      locale: user.locale,
      teammateDisplayNameSetting: display,
      currentUserId: user.id,
    });
  }
  void fetchPostsForChannel(serverUrl, defaultChannelId);
}
