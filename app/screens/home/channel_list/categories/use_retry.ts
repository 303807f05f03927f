import { useState } from 'react';
import { setTeamLoading } from '@/actions/remote/load_channels';
import { useServerUrl } from '@/hooks/server_context';
import { useTeamsLoading } from '@/screens/home/channel_list/header/LoadingUnreads';

/**
 * For an error message with a button that calls `load`. After a success `loading` stays true, until the loaded data
 * replaces the message. It is also true while the app is loading by itself.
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
