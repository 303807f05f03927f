import { retryInitialTeamAndChannel } from '@/actions/remote/initial_load';
import { ServerLoadError } from '@/components/ServerLoadError';
import { useRetry } from './use_retry';

/** Shown when there is no current team. */
export const LoadTeamsError = () => <ServerLoadError {...useRetry(retryInitialTeamAndChannel)} />;
