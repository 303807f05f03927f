import { useState } from 'react';
import { setTeamLoading } from '@/actions/remote/load_channels';
import { useServerUrl } from '@/hooks/server_context';

/** Loads again at a press. After a success it goes on loading until what was loaded takes the error's place. */
export function useRetry(load: (serverUrl: string) => Promise<{ error?: unknown }>) {
  const serverUrl = useServerUrl();
  const [loading, setLoading] = useState(false);
  const onRetry = async () => {
    setLoading(true);
    setTeamLoading(serverUrl, true);
    const { error } = await load(serverUrl);
    setTeamLoading(serverUrl, false);
    if (error) setLoading(false);
  };
  return { loading, onRetry };
}
