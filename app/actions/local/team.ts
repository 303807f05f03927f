/** Changes the stored teams and their recent searches. The server isn't told. */
import { trueNow } from '@platform/device/clock';
import { attemptLocally } from '@/actions/attempt';
import { prepareDeleteTeam } from '@/database/operator/team_preparation';
import { removeTeamFromTeamHistory } from '@/database/operator/visited_places';
import {
  getMyTeamById,
  getTeamById,
  getTeamSearchHistoryById,
  queryTeamSearchHistoryByTeamId,
} from '@/database/queries/team';
import { inPostTurn } from './post_turn';

export const MAX_TEAM_SEARCHES = 15;

/** Deletes a team that the user has left, with all that belongs to it. */
export const removeUserFromTeam = (serverUrl: string, teamId: string) =>
  attemptLocally('Failed removeUserFromTeam', serverUrl, ({ database, operator }) =>
    inPostTurn(serverUrl, async () => {
      if (!(await getMyTeamById(database, teamId))) return {};
      const team = await getTeamById(database, teamId);
      if (!team) throw new Error('Team not found');
      const history = await removeTeamFromTeamHistory(operator, teamId, { prepareRecordsOnly: true });
      await operator.batchRecords([...(await prepareDeleteTeam(team)), ...(history ?? [])], 'removeUserFromTeam');
      return {};
    }),
  );

/** Stores a search as the team's most recent one. Each team keeps its last `MAX_TEAM_SEARCHES`. */
export const addSearchToTeamSearchHistory = (serverUrl: string, teamId: string, term: string) =>
  attemptLocally('Failed addSearchToTeamSearchHistory', serverUrl, async ({ database, operator }) => {
    const search = { created_at: trueNow(), display_term: term, term: term.trim(), team_id: teamId };
    const [searchModel] = await operator.handleTeamSearchHistory({
      teamSearchHistories: [search],
      prepareRecordsOnly: true,
    });
    if (!searchModel) throw new Error('The search has not been prepared');
    const stored = searchModel.isNew ? await queryTeamSearchHistoryByTeamId(database, teamId).fetch() : [];
    const forgotten = stored.slice(MAX_TEAM_SEARCHES - 1).map((old) => old.prepareDestroyPermanently());
    await operator.batchRecords([searchModel, ...forgotten], 'addSearchToTeamHistory');
    return { searchModel };
  });

export const removeSearchFromTeamSearchHistory = (serverUrl: string, searchId: string) =>
  attemptLocally('Failed removeSearchFromTeamSearchHistory', serverUrl, async ({ database, operator }) => {
    const teamSearch = await getTeamSearchHistoryById(database, searchId);
    if (!teamSearch) return {};
    await operator.batchRecords([teamSearch.prepareDestroyPermanently()], 'removeSearchFromTeamSearchHistory');
    return { teamSearch };
  });
