/*
 * Checks who can open the list of servers under different device management settings. Each case
 * replaces the managed configuration and runs the hook for someone on Harbour.
 */
import { useManagedConfig } from '@platform/device/managed_config';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { ServerUrlProvider } from '@/hooks/server_context';
import { useHasServerList } from './use_has_server_list';

vi.mock('@platform/device/managed_config', { spy: true });

const harbour = { displayName: 'Harbour', url: 'https://harbour.example' };

// The second case gives Harbour's address without a scheme, which still has to match, so the list
// stays closed. The third permits only another server, so the list must open to lead there.
test.each([
  [{}, true],
  [{ allowOtherServers: 'false', serverUrl: 'harbour.example' }, false],
  [{ allowOtherServers: 'false', serverUrl: 'https://pier.example' }, true],
])('with the configuration %o, who is on Harbour can open the list of servers: %s', async (managed, expected) => {
  vi.mocked(useManagedConfig).mockReturnValue(managed);
  const wrapper = ({ children }: { children: ReactNode }) => (
    <ServerUrlProvider server={harbour}>{children}</ServerUrlProvider>
  );
  const { result } = await renderHook(() => useHasServerList(), { wrapper });
  expect(result.current).toBe(expected);
});
