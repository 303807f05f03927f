import { useMemo } from 'react';
import { useIntl } from 'react-intl';
import { AppCommandParser } from '@/actions/app_command/app_command_parser';
import type { CommandListProps } from '@/components/autocomplete/list_props';
import type { CommandScope } from './observe_command_scope';

/** Nothing on a server without apps. */
export function useAppCommandParser(props: CommandListProps & CommandScope): AppCommandParser | undefined {
  const { serverUrl, channelId, currentTeamId, rootId, isAppsEnabled } = props;
  const intl = useIntl();
  return useMemo(
    () => (isAppsEnabled ? new AppCommandParser(serverUrl, intl, channelId, currentTeamId, rootId) : undefined),
    [isAppsEnabled, serverUrl, intl, channelId, currentTeamId, rootId],
  );
}
