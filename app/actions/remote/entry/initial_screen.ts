import { General, Preferences, Screens } from '@/constants';
import type { Database } from '@/database/objects/database';
import { getTeamChannelHistory } from '@/database/queries/team';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import type { ApiChannel } from '@/types/channel';
import type { ApiClientConfig } from '@/types/config';
import type { ApiPreference } from '@/types/preference';
import type { ApiTeam, ApiTeamMembership } from '@/types/team';
import { isDMorGM, sortChannelsByDisplayName } from '@/utils/channel/channel';
import { selectDefaultTeam } from '@/utils/team';
import { getPreferenceValue } from '@/utils/user/preference';

interface Teams {
  teams: ApiTeam[];
  memberships: ApiTeamMembership[];
}

interface ChooseInitialTeamOptions {
  preferences: ApiPreference[];
  config: ApiClientConfig;
  locale?: string;
}

/** Gives the wanted team if the user is a member, else the first one in the user's order, or "" if there is none. */
export function chooseInitialTeam(
  wantedTeamId: string,
  { teams, memberships }: Teams,
  { preferences, config, locale = DEFAULT_LOCALE }: ChooseInitialTeamOptions,
): string {
  if (wantedTeamId && teams.some(({ id }) => id === wantedTeamId)) return wantedTeamId;
  const joined = new Set(memberships.flatMap(({ team_id, delete_at }) => (delete_at === 0 ? team_id : [])));
  const order = getPreferenceValue(preferences, Preferences.CATEGORIES.TEAMS_ORDER, { name: '' });
  const candidates = teams.filter(({ id }) => joined.has(id));
  return (
    selectDefaultTeam(candidates, { locale, teamsOrder: order, primaryTeamName: config.ExperimentalPrimaryTeam })?.id ??
    ''
  );
}

interface EntryInitialChannelIdOptions {
  wantedTeamId: string;
  initialTeamId: string;
  locale: string;
  channels: ApiChannel[];
  memberOf: ReadonlySet<string>;
}

/**
 * Gives the wanted channel if the user is a member. Otherwise a channel of the team: the last visited one, the default
 * one, or the first by name. "" if there is none.
 */
export async function entryInitialChannelId(
  database: Database,
  wantedChannelId: string,
  { wantedTeamId, initialTeamId, locale, channels, memberOf }: EntryInitialChannelIdOptions,
): Promise<string> {
  const wanted = channels.find(({ id }) => id === wantedChannelId && memberOf.has(id));
  if (wanted && (initialTeamId === wantedTeamId || isDMorGM(wanted))) return wanted.id;

  const history = await getTeamChannelHistory(database, initialTeamId);
  const visited = history.find((id) => memberOf.has(id) || id === Screens.GLOBAL_THREADS);
  if (visited) return visited;

  const inTeam = channels.filter(({ id, team_id }) => team_id === initialTeamId && memberOf.has(id));
  const first = inTeam.find(({ name }) => name === General.DEFAULT_CHANNEL) ?? firstOpen(inTeam, locale);
  return first?.id ?? '';
}

const firstOpen = (channels: ApiChannel[], locale: string) =>
  channels
    .filter(({ type }) => type === General.OPEN_CHANNEL)
    .sort((one, other) => sortChannelsByDisplayName(locale, one, other))[0];
