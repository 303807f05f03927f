/*
 * Offers the requests for commands and interactive dialogs as functions bound to one `client`.
 * Each builds its path from the routes in `paths` or from `API_PATH`, hands it to the client with
 * a method and perhaps a body, and returns the client's promise as it is, so a failure reaches the
 * caller unchanged.
 */
import { API_PATH } from '@/constants/api';
import type {
  ApiCommand,
  ApiCommandSuggestion,
  ApiDialogSubmission,
  ApiDialogSubmissionResponse,
  CommandArgs,
  CommandResponse,
} from '@/types/integration';
import { buildQueryString } from '@/utils/url/query_string';
import { type PageOptions, PER_PAGE_DEFAULT } from './constants';
import { getCommandsRoute, getTeamRoute } from './paths';
import type { Requester } from './request';
import { queryValue } from './segment';

export const integrationRoutes = (client: Requester) => ({
  getCommandsList: (teamId: string) =>
    client.doFetchList<ApiCommand>(`${getCommandsRoute()}?team_id=${queryValue(teamId)}`, { method: 'get' }),

  // The team is named twice: in the path and as `team_id` in the query.
  getCommandAutocompleteSuggestionsList: (
    user_input: string,
    team_id: string,
    { channelId, rootId }: { channelId: string; rootId?: string },
  ) => {
    const query = buildQueryString({ user_input, team_id, channel_id: channelId, root_id: rootId });
    return client.doFetchList<ApiCommandSuggestion>(
      `${getTeamRoute(team_id)}/commands/autocomplete_suggestions${query}`,
      { method: 'get' },
    );
  },

  // Without options this asks for page 0 with `PER_PAGE_DEFAULT` entries.
  getAutocompleteCommandsList: (teamId: string, { page = 0, perPage = PER_PAGE_DEFAULT }: PageOptions = {}) =>
    client.doFetchList<ApiCommand>(
      `${getTeamRoute(teamId)}/commands/autocomplete${buildQueryString({ page, per_page: perPage })}`,
      { method: 'get' },
    ),

  // The fields of `args` lie beside `command` in the body, not in an object of their own.
  executeCommand: (command: string, args: Partial<CommandArgs> = {}) =>
    client.doFetch<CommandResponse>(`${getCommandsRoute()}/execute`, {
      method: 'post',
      body: { command, ...args },
    }),

  addCommand: (command: Partial<ApiCommand>) =>
    client.doFetch<ApiCommand>(getCommandsRoute(), { method: 'post', body: command }),

  submitInteractiveDialog: (submission: ApiDialogSubmission) =>
    client.doFetch<ApiDialogSubmissionResponse>(`${API_PATH}/actions/dialogs/submit`, {
      method: 'post',
      body: submission,
    }),
});
