import { attemptLocally } from '@/actions/attempt';
import { handleKickFromChannel } from '@/actions/remote/channel_membership';
import { handleKickFromTeam } from '@/actions/remote/team';
import { Screens } from '@/constants';
import { getCurrentChannelId, getCurrentTeamId, setCurrentTeamAndChannelId } from '@/database/queries/system';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { isTablet } from '@/utils/device';
import type { Entry, Place } from './entry';

/**
 * Corrects the current team and channel after a load: the user may have gone elsewhere meanwhile, and may no longer be
 * in the team or the channel on screen.
 */
export const handleEntryAfterLoadNavigation = (
  serverUrl: string,
  before: Place,
  { teamData, memberOf, initialTeamId, initialChannelId, gmConverted }: Entry,
) =>
  attemptLocally('could not manage the entry after load navigation', serverUrl, async ({ database, operator }) => {
    const [teamId, channelId] = await Promise.all([getCurrentTeamId(database), getCurrentChannelId(database)]);
    if (!teamId) return setCurrentTeamAndChannelId(operator, initialTeamId, isTablet() ? initialChannelId : '');

    if (teamId !== before.teamId) {
      const isMember = teamData.memberships.some(({ team_id, delete_at }) => team_id === teamId && delete_at === 0);
      return isMember ? {} : handleKickFromTeam(serverUrl, teamId);
    }
    if (teamId !== initialTeamId) {
      if (!gmConverted) return handleKickFromTeam(serverUrl, teamId);
      return setCurrentTeamAndChannelId(operator, initialTeamId, before.channelId);
    }
    const staysThere = channelId === before.channelId ? channelId === initialChannelId : memberOf.has(channelId);
    if (!channelId || staysThere) return {};
    if (isTablet() || isConversationOpen()) return handleKickFromChannel(serverUrl, channelId);
    return setCurrentTeamAndChannelId(operator, initialTeamId, initialChannelId);
  });

function isConversationOpen(): boolean {
  const screens = NavigationStoreSingleton.getScreensInStack();
  return screens.includes(Screens.CHANNEL) || screens.includes(Screens.THREAD);
}
