import { useState } from 'react';
import { setTeamLoading } from '@/actions/remote/load_channels';
import { useServerUrl } from '@/hooks/server_context';
import { useTeamsLoading } from '@/screens/home/channel_list/header/LoadingUnreads';

/**
 * Loads again at a press. After a success it goes on loading until what was loaded takes the error's place. While the app
 * loads by itself, nothing has failed yet.
 */
export function useRetry(load: (serverUrl: string) => Promise<{ error?: unknown }>) {
  const serverUrl = useServerUrl();
  const isLoadingAnyway = useTeamsLoading(serverUrl);
  const [loading, setLoading] = useState(false);
  const onRetry = async () => {
    setLoading(true);
    setTeamLoading(serverUrl, true);
    const { error } = await load(serverUrl);
    setTeamLoading(serverUrl, false);
    if (error) setLoading(false);
  };
  return { loading: loading || isLoadingAnyway, onRetry };
}
