// A signed-in app with one channel, its server, and others who write there: for tests of what happens to posts. The
// test needs the mocks that `test_app` names, and this one, which keeps events from arriving:
//
//   vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);

import type { PlainClient } from '@server/testing/plain_client';
import { beforeEach } from 'vitest';
import { fetchMyChannel } from '@/actions/remote/load_channels';
import type { ApiChannel } from '@/types/channel';
import { openTestApp } from './test_app';

/**
 * Opens an app in which bob is signed in, and ann as another user. "boats" is the only channel that the device has
 * stored.
 */
export function openTestPosts() {
  const app = openTestApp();
  const { server, getStore } = app;
  let ann: PlainClient;
  let boats: ApiChannel;

  const posts = {
    ...app,
    getAnn: () => ann,
    getBoats: () => boats,

    async collapseThreads(isCollapsed: boolean) {
      const value = isCollapsed ? 'always_on' : 'disabled';
      const configs = [{ id: 'CollapsedThreads', value }];
      await server.control('config', { CollapsedThreads: value });
      await getStore().operator.handleConfigs({ configs, prepareRecordsOnly: false });
    },

    /** The requests that the app has sent since the last call, as "GET /path". */
    async requests(): Promise<string[]> {
      const seen: { method: string; path: string }[] = await (await server.control('requests')).json();
      return seen.map(({ method, path }) => `${method} ${path.replace('/api/v4', '')}`);
    },
  };

  beforeEach(async () => {
    await app.signIn();
    ann = await server.signIn('ann');
    boats = await ann.channel('boats');
    await fetchMyChannel(server.url, boats.id);
    await posts.collapseThreads(false);
    await posts.requests();
  });
  return posts;
}
