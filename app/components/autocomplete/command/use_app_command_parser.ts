/*
 * Builds a parser of app commands for the channel or thread in which the user types, importing its
 * code on demand and only where apps are enabled.
 */
import { useMemo } from 'react';
import { useIntl } from 'react-intl';
import type { CommandListProps } from '@/components/autocomplete/list_props';
import { useOnDemand } from '@/hooks/use_on_demand';
import { OnDemand } from '@/utils/async/on_demand';
import type { CommandScope } from './observe_command_scope';

const parserCode = new OnDemand('The parser of commands', () => import('@/actions/app_command/app_command_parser'));

/** Returns undefined while the parser is being loaded, and on a server without apps. */
export function useAppCommandParser(props: CommandListProps & CommandScope) {
  const { serverUrl, channelId, currentTeamId, rootId, isAppsEnabled } = props;
  const intl = useIntl();
  // Without apps `undefined` is passed instead of skipping the call, because React needs the same
  // hooks in each render.
  const Parser = useOnDemand(isAppsEnabled ? parserCode : undefined)?.AppCommandParser;
  return useMemo(
    () => Parser && new Parser(serverUrl, intl, { channelId, teamId: currentTeamId, rootId }),
    [Parser, serverUrl, intl, channelId, currentTeamId, rootId],
  );
}
