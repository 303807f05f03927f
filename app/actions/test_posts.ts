// A signed-in app with one channel, its server, and others who write there: for tests of what happens to posts. Beside
// the mocks that `test_app` names, the test keeps the server from speaking up by itself:
//
//   vi.mock('@/managers/websocket_manager', () => import('@/actions/test_silence'));

import { beforeEach } from 'vitest';
import { fetchMyChannel } from '@/actions/remote/load_channels';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { ApiChannel } from '@/types/channel';
// biome-ignore lint/style/noRestrictedImports: only tests know the server.
import type { PlainClient } from '../../server/plain_client';
import { openTestApp } from './test_app';

/** The app is bob's. Ann writes; "boats" is the channel that the device knows. */
export function openTestPosts() {
  const app = openTestApp();
  const { server } = app;
  const getStore = () => DatabaseManagerSingleton.getServerDatabaseAndOperator(server.url);
  let ann: PlainClient;
  let boats: ApiChannel;

  const posts = {
    server,
    getStore,
    getAnn: () => ann,
    getBoats: () => boats,

    /** Each row's values, with blanks between. */
    read: async (sql: string) => (await getStore().database.select(sql)).map((row) => Object.values(row).join(' ')),

    async collapseThreads(isCollapsed: boolean) {
      const value = isCollapsed ? 'always_on' : 'disabled';
      const configs = [{ id: 'CollapsedThreads', value }];
      await server.control('config', { CollapsedThreads: value });
      await getStore().operator.handleConfigs({ configs, prepareRecordsOnly: false });
    },

    /** The paths that the app has asked for since the last call, without the host. */
    async requests(): Promise<string[]> {
      const seen: { method: string; path: string }[] = await (await server.control('requests')).json();
      return seen.map(({ method, path }) => `${method} ${path.replace('/api/v4', '')}`);
    },

    /** The next fitting requests go wrong. */
    fault: (method: string, path: string, trouble: object) => server.control('fault', { method, path, ...trouble }),
  };

  beforeEach(async () => {
    await app.signIn();
    ann = await server.signIn('ann');
    boats = await ann.channel('boats');
    await fetchMyChannel(server.url, '', boats.id);
    await posts.collapseThreads(false);
    await posts.requests();
  });
  return posts;
}
