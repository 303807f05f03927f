import { attemptLocally } from '@/actions/attempt';
import { fetchMissingDirectChannelsInfo } from '@/actions/remote/direct_channel';
import { fetchGroupsForMember } from '@/actions/remote/group';
import { syncTeamThreads } from '@/actions/remote/load_threads';
import { fetchPostsForUnreadChannels } from '@/actions/remote/post';
import { fetchMissingAuthors } from '@/actions/remote/post_author';
import { fetchTeamsThreads, updateCanJoinTeams } from '@/actions/remote/team';
import { autoUpdateTimezone, updateAllUsersSince } from '@/actions/remote/user';
import { orResync } from '@/actions/resync';
import type { GroupLabel, Occasion } from '@/client/rest/metrics';
import { Preferences } from '@/constants';
import type { ApiTeam } from '@/types/team';
import { isDMorGM } from '@/utils/channel/channel';
import { processIsCRTEnabled } from '@/utils/post/crt';
import { sortTeamsByUserPreference } from '@/utils/team';
import { getPreferenceValue, getTeammateNameDisplaySetting } from '@/utils/user/preference';
import type { Entry } from './entry';

interface Load {
  loaded: Entry & { loadStart: number };
  occasion?: Occasion;
}

/** Starts the requests that the first screen doesn't need. Doesn't wait for them. */
export function deferredAppEntryActions(serverUrl: string, usersSince: number, load: Load): void {
  restDeferredAppEntryActions(serverUrl, usersSince, load);
  void autoUpdateTimezone(serverUrl, load.occasion);
}

/** Starts those of the requests that only load. */
export function restDeferredAppEntryActions(serverUrl: string, usersSince: number, { loaded, occasion }: Load): void {
  const { config, preferences, chData, user, loadStart } = loaded;
  const label: GroupLabel | undefined = occasion && `${occasion} Deferred`;
  const conversations = chData.channels.filter(isDMorGM);
  if (conversations.length) {
    const { LockTeammateNameDisplay, TeammateNameDisplay } = config;
    const setting = getTeammateNameDisplaySetting(preferences, LockTeammateNameDisplay, TeammateNameDisplay);
    void fetchMissingDirectChannelsInfo(serverUrl, conversations, {
      locale: user.locale,
      teammateDisplayNameSetting: setting,
      currentUserId: user.id,
      groupLabel: label,
    });
  }
  void orResync(serverUrl, updateAllUsersSince(serverUrl, usersSince, { loadStart, groupLabel: label }));
  void fetchMissingAuthors(serverUrl, { groupLabel: label });
  void updateCanJoinTeams(serverUrl, label);
  void loadTeams(serverUrl, loaded, label);
  void fetchGroupsForMember(serverUrl, user.id, { groupLabel: label });
}

/** Loads threads and unread channels: first of the open team, then of the others in the user's order. */
const loadTeams = (serverUrl: string, loaded: Entry, groupLabel?: GroupLabel) =>
  attemptLocally('error on loading the teams', serverUrl, async () => {
    const { config, preferences, teamData, chData, initialTeamId, user } = loaded;
    const isCRTEnabled = processIsCRTEnabled(preferences, config);
    const order = getPreferenceValue(preferences, Preferences.CATEGORIES.TEAMS_ORDER, { name: '' });
    const teams = sortTeamsByUserPreference(teamData.teams, user.locale, order);
    const isInitial = ({ id }: ApiTeam) => id === initialTeamId;
    const others = teams.filter((team) => !isInitial(team));
    if (initialTeamId && chData.channels.length) {
      if (isCRTEnabled) await syncTeamThreads(serverUrl, initialTeamId, { groupLabel });
      const ordered = [...teams.filter(isInitial), ...others];
      const { channels, memberships } = chData;
      void fetchPostsForUnreadChannels(serverUrl, ordered, {
        channels,
        memberships,
        excludedChannelId: '',
        isCRTEnabled,
        groupLabel,
      });
    }
    if (others.length) void fetchTeamsThreads(serverUrl, others, { isCRTEnabled, groupLabel });
    return {};
  });
