import { attemptLocally } from '@/actions/attempt';
import type { ChangedRows } from '@/actions/changed_rows';
import { endLeaving } from '@/actions/local/leaving';
import { handleKickFromChannel } from '@/actions/remote/channel_membership';
import { handleKickFromTeam } from '@/actions/remote/team';
import { Screens } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import { setCurrentTeamAndChannelId } from '@/database/operator/system_values';
import { getCurrentChannelId, getCurrentTeamId, getLeavingChannelId, getTeamHistory } from '@/database/queries/system';
import { getTeamById } from '@/database/queries/team';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { isTablet } from '@/utils/device';
import type { Entry, TeamAndChannel } from './entry';
import { agree } from './entry_models';

const { MY_CHANNEL, MY_TEAM } = VL_TABLES.SERVER;

interface HandleEntryAfterLoadNavigationOptions {
  entry: Entry;
  changed: ChangedRows;
}

/**
 * Corrects the current team and channel after a sync: the user may no longer be a member, or may have opened others
 * meanwhile. Leaves a team or channel open whose membership was written during the sync, since that is newer than the
 * sync's answer.
 */
export const handleEntryAfterLoadNavigation = (
  serverUrl: string,
  before: TeamAndChannel,
  {
    entry: { teamData, chData, memberOf, initialTeamId, initialChannelId, gmConverted },
    changed,
  }: HandleEntryAfterLoadNavigationOptions,
) =>
  attemptLocally('could not manage the entry after load navigation', serverUrl, async ({ database, operator }) => {
    const [teamId, channelId] = await Promise.all([getCurrentTeamId(database), getCurrentChannelId(database)]);
    const leavingId = await getLeavingChannelId(database);
    // The app may have been closed while the user was leaving a channel. The note about that stays if they have left it
    // and it is still the current channel: `handleKickFromChannel` then doesn't tell them that they were removed.
    if (leavingId && (leavingId !== channelId || memberOf.has(leavingId))) await endLeaving(operator, leavingId);
    if (!teamId) return setCurrentTeamAndChannelId(operator, initialTeamId, isTablet() ? initialChannelId : '');
    // The user was in no team before the sync either: the id is that of a team that was closed earlier. What is open
    // now can stay.
    if (!initialTeamId && !(await getTeamById(database, teamId))) return {};

    await changed.catchUp();
    const joined = new Set(teamData.memberships.flatMap(({ team_id, delete_at }) => (delete_at ? [] : team_id)));
    const kick = async () => {
      // The user may have been taken out of other stored teams as well.
      const lastId = (await getTeamHistory(database)).find((id) => id !== teamId && joined.has(id));
      const result = await handleKickFromTeam(serverUrl, teamId, lastId ?? initialTeamId);
      // The channels of a team that is new aren't stored yet, so the switch to it found none for a tablet.
      const isWithoutChannel = isTablet() && !(await getCurrentChannelId(database));
      if (!isWithoutChannel || (await getCurrentTeamId(database)) !== initialTeamId) return result;
      return setCurrentTeamAndChannelId(operator, initialTeamId, initialChannelId);
    };
    if (teamId !== before.teamId) return joined.has(teamId) || changed.idsOf(MY_TEAM).has(teamId) ? {} : kick();
    if (teamId !== initialTeamId) {
      if (!gmConverted) return kick();
      return setCurrentTeamAndChannelId(operator, initialTeamId, before.channelId);
    }
    const staysThere = channelId === before.channelId ? channelId === initialChannelId : memberOf.has(channelId);
    if (!channelId || staysThere || changed.idsOf(MY_CHANNEL).has(channelId)) return {};
    if (!agree(chData.channels, chData.memberships)) return {}; // one of the server's lists is empty by mistake
    if (isTablet() || isConversationOpen()) return handleKickFromChannel(serverUrl, channelId);
    return setCurrentTeamAndChannelId(operator, initialTeamId, initialChannelId);
  });

function isConversationOpen(): boolean {
  const screens = NavigationStoreSingleton.getScreensInStack();
  return screens.includes(Screens.CHANNEL) || screens.includes(Screens.THREAD);
}
