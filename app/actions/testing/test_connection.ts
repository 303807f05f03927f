// A signed-in app that is connected to its server. The test needs the mocks that `test_app` names, and this one:
//
//   vi.mock('@platform/websocket/relay_socket', async () => (await import('@/actions/testing/test_platform')).sockets);

import { afterEach, beforeEach } from 'vitest';
import { connectionWork } from '@/actions/websocket/connection_work';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { openTestApp } from './test_app';

/** Opens an app in which bob is signed in, unless the test signs in as somebody else. */
export function openTestConnection() {
  const app = openTestApp();
  const { server } = app;

  beforeEach(() => WebsocketManagerSingleton.setUp(connectionWork));
  afterEach(() => WebsocketManagerSingleton.reset());

  return {
    ...app,

    /** Waits until the app hasn't sent a request for a while. */
    async settle() {
      for (let quiet = 0; quiet < 3; ) {
        await new Promise((resolve) => setTimeout(resolve, 20));
        const seen: unknown[] = await (await server.control('requests')).json();
        quiet = seen.length ? 0 : quiet + 1;
      }
    },

    /** How many requests with this path the app has sent since the last call. */
    async countRequests(path: string): Promise<number> {
      const seen: { path: string }[] = await (await server.control('requests')).json();
      return seen.filter((request) => request.path.includes(path)).length;
    },
  };
}
