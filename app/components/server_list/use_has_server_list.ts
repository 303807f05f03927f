import { useManagedConfig } from '@platform/device/managed_config';
import { useServerUrl } from '@/hooks/server_context';
import { isSameServer } from '@/utils/url/url';

/**
 * Whether people may see the list of servers. If the device's management allows a single server, only those who are on
 * another one do: it leads them there.
 */
export function useHasServerList(): boolean {
  const { allowOtherServers, serverUrl } = useManagedConfig();
  const current = useServerUrl();
  return allowOtherServers !== 'false' || Boolean(serverUrl && !isSameServer(current, serverUrl));
}
