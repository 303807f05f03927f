/*
 * Chooses an error view from the id of the observed current team. With an id, the retry loads the
 * channel of that team only; without one, it loads team and channel for the server.
 */
import { useIntl } from 'react-intl';
import { map } from 'rxjs';
import { retryInitialChannel, retryInitialTeamAndChannel } from '@/actions/remote/initial_load';
import { LoadingError } from '@/components/LoadingError';
import { ServerLoadError } from '@/components/ServerLoadError';
import { observeCurrentTeam } from '@/database/queries/team';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { useRetry } from './use_retry';

interface Props {
  teamId?: string;
  teamDisplayName?: string;
}

/** Shown when the current team has no channels, or when there is no current team. */
export const LoadChannelsError = withObservables([], ({ database }) => {
  // Both props derive from this stream. Without a current team, `?.` makes both undefined, and
  // that selects `LoadTeamsError`.
  const team = observeCurrentTeam(database);
  return {
    teamId: team.pipe(map((current) => current?.id)),
    teamDisplayName: team.pipe(map((current) => current?.displayName)),
  };
})(({ teamId, teamDisplayName }: Props) =>
  teamId ? <TeamError key={teamId} teamId={teamId} teamDisplayName={teamDisplayName} /> : <LoadTeamsError />,
);

export const LoadTeamsError = () => <ServerLoadError isWholeServer {...useRetry(retryInitialTeamAndChannel)} />;

/**
 * The caller has checked `teamId`, so it is required here, while the name may still be undefined.
 */
function TeamError({ teamId, teamDisplayName }: Required<Pick<Props, 'teamId'>> & Props) {
  const { formatMessage } = useIntl();
  // Binds the team, since `useRetry` passes only the server's URL. The `key` above remounts this
  // component for another team, so a `loading` left true after a success isn't carried over.
  const retry = useRetry((serverUrl) => retryInitialChannel(serverUrl, teamId));
  const title = { id: t('load_channels_error.title'), defaultMessage: "Couldn't load {teamDisplayName}" };
  const message = {
    id: t('load_channels_error.message'),
    defaultMessage: 'There was a problem loading content for this team.',
  };
  return <LoadingError {...retry} title={formatMessage(title, { teamDisplayName })} message={formatMessage(message)} />;
}
