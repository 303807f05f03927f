import { attemptLocally } from '@/actions/attempt';
import { inPostTurn } from '@/actions/local/post_turn';
import { prepareLoadedSettings, storeSettings } from '@/actions/local/system';
import { fetchDataRetentionPolicy } from '@/actions/remote/data_retention';
import { fetchAllMyChannelsForAllTeams } from '@/actions/remote/load_channels';
import { fetchMyPreferences } from '@/actions/remote/preference';
import { fetchRoles } from '@/actions/remote/role';
import { fetchConfig } from '@/actions/remote/system';
import { fetchMyTeam, fetchMyTeams } from '@/actions/remote/team';
import { fetchMe } from '@/actions/remote/user';
import { isRefusal, orResync, patiently } from '@/actions/resync';
import type { GroupLabel } from '@/client/rest/metrics';
import { General } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { notEq, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { getChannelById, queryAllChannels, queryAllMyChannel } from '@/database/queries/channel';
import { getConfigValue } from '@/database/queries/config';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { getServerCredentials } from '@/managers/server_credentials';
import type { ApiChannel } from '@/types/channel';
import type { ApiClientConfig } from '@/types/config';
import { logDebug } from '@/utils/log';
import { processIsCRTEnabled } from '@/utils/post/crt';
import { pluckUnique } from '@/utils/values';
import { prepareEntryModels, type ServerData } from './entry_models';
import { chooseInitialTeam, entryInitialChannelId } from './initial_screen';

/** The current team and channel when the sync began; "" if there was none. */
export interface TeamAndChannel {
  teamId: string;
  channelId: string;
}

export interface Entry extends ServerData {
  config: ApiClientConfig;
  /** The prepared records, to be written with `batchRecordsInSlices`. */
  models: Model[];
  /** Teams with channels that weren't stored yet. "" stands for direct and group messages. */
  widenedTeamIds: ReadonlySet<string>;
  initialTeamId: string;
  initialChannelId: string;
  /** Whether the current channel was a group message and has become a channel. */
  gmConverted: boolean;
  /** Ids of all channels that the user is a member of, including archived ones. */
  memberOf: ReadonlySet<string>;
  /** Archived channels that the server didn't list this time, but that the user may still read. */
  keptChannelIds: readonly string[];
}

interface EntryOptions {
  since: number;
  groupLabel?: GroupLabel;
}

/**
 * Fetches all of the user's teams and channels, including channels archived after `since`, and prepares the records. If
 * a request fails, the whole result is an error. Also starts to fetch the server's retention policies.
 */
export async function entry(serverUrl: string, before: TeamAndChannel, options: EntryOptions) {
  const loaded = await entryRest(serverUrl, before, options);
  if (loaded.config?.DataRetentionEnableMessageDeletion === 'true') {
    void fetchDataRetentionPolicy(serverUrl, { groupLabel: options.groupLabel });
  }
  return loaded;
}

/** Does the same as `entry`, without the retention policies. */
export const entryRest = (serverUrl: string, before: TeamAndChannel, { since, groupLabel }: EntryOptions) =>
  attemptLocally(`error on entry ${groupLabel}`, serverUrl, async ({ database, operator }): Promise<Entry> => {
    const { config, preferences, isNewMode, isNewDefault } = await loadSettings(serverUrl, database, groupLabel);
    const isActive = (await DatabaseManagerSingleton.getActiveServerUrl()) === serverUrl;
    const from = isNewMode && isActive ? 0 : since;
    const data = { preferences, ...(await loadMemberships(serverUrl, from, groupLabel)) };
    const { teamData, chData, user } = data;
    const settings = { preferences, hasAllPreferences: true, config };
    if (isNewMode || isNewDefault) {
      const { error } = await storeSettings(serverUrl, settings);
      if (error) throw new Error(`Resetting CRT on ${serverUrl} failed`, { cause: error });
    }
    const owners = { user, teamMemberships: teamData.memberships, channelMemberships: chData.memberships };
    void orResync(
      serverUrl,
      patiently(serverUrl, () => fetchRoles(serverUrl, { ...owners, force: true, groupLabel })),
    );

    const start = Date.now();
    const kept = await findKeptChannels(database, config, chData.channels);
    const keptChannelIds = kept.map(({ id }) => id);
    const widenedTeamIds = await findWidenedTeams(database, chData.channels);
    const screen = await chooseScreen(database, before, { data, config, kept });
    const models = await inPostTurn(serverUrl, async () => [
      ...(await prepareEntryModels(operator, data, { isCRTEnabled: await getIsCRTEnabled(database) })),
      ...(await prepareLoadedSettings(operator, settings)),
    ]);
    logDebug('Process models on entry', groupLabel, models.length, `${Date.now() - start}ms`);
    return { ...data, config, models, keptChannelIds, widenedTeamIds, ...screen };
  });

async function loadSettings(serverUrl: string, database: Database, groupLabel?: GroupLabel) {
  const [{ config, error: configError }, { preferences, error: preferencesError }] = await Promise.all([
    patiently(serverUrl, () => fetchConfig(serverUrl, { fetchOnly: true, groupLabel })),
    patiently(serverUrl, () => fetchMyPreferences(serverUrl, { fetchOnly: true, groupLabel })),
  ]);
  if (configError) throw configError;
  if (await getServerCredentials(serverUrl)) SecurityManagerSingleton.updateServer(serverUrl, config);
  if (preferencesError) throw preferencesError;
  const isNewMode = processIsCRTEnabled(preferences, config) !== (await getIsCRTEnabled(database));
  // A changed default counts as soon as it is prepared, but the user's first choice only once it is written.
  const isNewDefault = config.CollapsedThreads !== (await getConfigValue(database, 'CollapsedThreads'));
  return { config, preferences, isNewMode, isNewDefault };
}

async function loadMemberships(serverUrl: string, since: number, groupLabel?: GroupLabel) {
  const [teamData, me, chData] = await Promise.all([
    patiently(serverUrl, () => fetchMyTeams(serverUrl, { fetchOnly: true, groupLabel })),
    patiently(serverUrl, () => fetchMe(serverUrl, { fetchOnly: true, groupLabel })),
    fetchAllMyChannelsForAllTeams(serverUrl, since, groupLabel),
  ]);
  if (teamData.error) throw teamData.error;
  if (me.error) throw me.error;
  if (chData.error) throw chData.error;
  const { teams, archivedIds } = await findTeams(serverUrl, teamData);
  const isLive = ({ team_id }: { team_id: string }) => !archivedIds.includes(team_id);
  return {
    teamData: { teams, memberships: teamData.memberships.filter(isLive) },
    chData: {
      channels: chData.channels.filter(isLive),
      categories: chData.categories.filter(isLive),
      memberships: chData.memberships,
    },
    user: me.user,
  };
}

/**
 * Tells which of the user's teams are archived. The server doesn't list these, but still names their channels and the
 * user's memberships in them. If the server lists no team at all, that may be a mistake, so it is asked about each team
 * of which the user is a member.
 */
async function findTeams(serverUrl: string, { teams, memberships }: ServerData['teamData']) {
  const listed = new Set(pluckUnique('id')(teams));
  const others = memberships.flatMap(({ delete_at, team_id }) => (delete_at || listed.has(team_id) ? [] : team_id));
  if (teams.length) return { teams, archivedIds: others };
  const answers = await Promise.all(others.map((id) => fetchMyTeam(serverUrl, id, { fetchOnly: true })));
  const failure = answers.find(({ error }) => error && !isRefusal(error));
  if (failure) throw failure.error;
  const found = answers.flatMap((answer) => answer.teams ?? []);
  return {
    teams: found.filter(({ delete_at }) => !delete_at),
    archivedIds: found.flatMap(({ id, delete_at }) => (delete_at ? id : [])),
  };
}

/** Stored archived channels that aren't in the answer: the server only lists those archived after `since`. */
async function findKeptChannels(database: Database, config: ApiClientConfig, channels: ApiChannel[]) {
  if (config.ExperimentalViewArchivedChannels !== 'true') return [];
  const listed = new Set(channels.map(({ id }) => id));
  const archived = await queryAllChannels(database)
    .extend(where('delete_at', notEq(0)))
    .fetch();
  return archived.flatMap((channel) => (listed.has(channel.id) ? [] : channel.toApi()));
}

interface ChooseScreenOptions {
  data: ServerData;
  config: ApiClientConfig;
  kept: ApiChannel[];
}

async function chooseScreen(
  database: Database,
  { teamId, channelId }: TeamAndChannel,
  { data: { preferences, teamData, chData, user }, config, kept }: ChooseScreenOptions,
) {
  const known = [...chData.channels, ...kept];
  const current = known.find(({ id }) => id === channelId);
  const wasGroup = channelId !== '' && (await getChannelById(database, channelId))?.type === General.GM_CHANNEL;
  const gmConverted = wasGroup && (current?.type === General.OPEN_CHANNEL || current?.type === General.PRIVATE_CHANNEL);
  const wantedTeamId = gmConverted && current ? current.team_id : teamId;
  const { locale } = user;
  const initialTeamId = chooseInitialTeam(wantedTeamId, teamData, { preferences, config, locale });
  const memberOf = new Set([...chData.memberships.map(({ channel_id }) => channel_id), ...kept.map(({ id }) => id)]);
  const initialChannelId = await entryInitialChannelId(database, channelId, {
    wantedTeamId: teamId,
    initialTeamId,
    locale,
    channels: known,
    memberOf,
  });
  return { initialTeamId, initialChannelId, gmConverted, memberOf };
}

async function findWidenedTeams(database: Database, channels: ApiChannel[]): Promise<Set<string>> {
  const known = new Set(await queryAllMyChannel(database).fetchIds());
  return new Set(channels.flatMap(({ id, team_id }) => (known.has(id) ? [] : team_id)));
}
