import { attemptLocally } from '@/actions/attempt';
import type { ChangedRows } from '@/actions/changed_rows';
import { endLeaving } from '@/actions/local/leaving';
import { handleKickFromChannel } from '@/actions/remote/channel_membership';
import { handleKickFromTeam } from '@/actions/remote/team';
import { Screens } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import { setCurrentTeamAndChannelId } from '@/database/operator/system_values';
import { getCurrentChannelId, getCurrentTeamId, getLeavingChannelId } from '@/database/queries/system';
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
 * meanwhile. Ignores memberships that were written meanwhile, since they are newer than the sync's answer.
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
    // A leave that the app was closed over: it has failed if the user is still a member, and only counts for what is open.
    if (leavingId && (leavingId !== channelId || memberOf.has(leavingId))) await endLeaving(operator, leavingId);
    if (!teamId) return setCurrentTeamAndChannelId(operator, initialTeamId, isTablet() ? initialChannelId : '');
    // Who is still in no team has nothing open that would have to close.
    if (!initialTeamId && !(await getTeamById(database, teamId))) return {};

    await changed.catchUp();
    if (teamId !== before.teamId) {
      const isMember = teamData.memberships.some(({ team_id, delete_at }) => team_id === teamId && delete_at === 0);
      return isMember || changed.idsOf(MY_TEAM).has(teamId) ? {} : handleKickFromTeam(serverUrl, teamId);
    }
    if (teamId !== initialTeamId) {
      if (!gmConverted) return handleKickFromTeam(serverUrl, teamId);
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
