// Like `test_posts`, with all of bob's teams and channels: for tests of what happens to channels.

import type { PlainClient } from '@server/testing/plain_client';
import { afterEach, beforeEach, expect } from 'vitest';
import { fetchAllMyChannelsForAllTeams } from '@/actions/remote/load_channels';
import { handleWebSocketEvent } from '@/actions/websocket/events';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { prepareCategoriesAndCategoriesChannels } from '@/database/operator/category_preparation';
import { prepareAllMyChannels } from '@/database/operator/channel_preparation';
import { prepareMyTeams } from '@/database/operator/team_preparation';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { openTestPosts } from './test_posts';

export function openTestChannels() {
  const posts = openTestPosts();
  const { server, getStore } = posts;
  let bob: PlainClient;
  let handled = 0;

  beforeEach(async () => {
    const client = NetworkManagerSingleton.getClient(server.url);
    const { operator } = getStore();
    const teams = prepareMyTeams(operator, await client.getMyTeams(), await client.getMyTeamMembers());
    await operator.batchRecords((await Promise.all(teams)).flat(), 'teams');
    await operator.handleSystem({
      systems: [{ id: 'currentTeamId', value: (await client.getMyTeams())[0]?.id }],
      prepareRecordsOnly: false,
    });
    await storeAllMyChannels(server.url);
    bob = await server.signIn('bob');
    await bob.connect();
    handled = 0;
    await posts.requests();
  });
  afterEach(() => bob.disconnect());

  return {
    ...posts,

    /** Bob on another device. */
    getBob: () => bob,

    /** Passes all events since the last call to the app at once. Waits until the given event is among them. */
    async hear(event: string) {
      const news = () => bob.events.slice(handled);
      await expect.poll(() => news().map((message) => message.event)).toContain(event);
      const messages = news();
      handled += messages.length;
      await Promise.all(messages.map((message) => handleWebSocketEvent(server.url, message)));
    },

    /** The names of the channels in a category of the channel list, from top to bottom. */
    namesIn: (type: string) =>
      posts.read(
        `select c.name from CategoryChannel p join Category k on k.id = p.category_id join Channel c on c.id = p.channel_id
         where k.type = '${type}' order by p.sort_order`,
      ),
  };
}

/** Stores all of the user's channels, with their places in the channel list. */
export async function storeAllMyChannels(serverUrl: string) {
  const { operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  const { channels = [], memberships = [], categories = [] } = await fetchAllMyChannelsForAllTeams(serverUrl, 0);
  const records = await Promise.all([
    ...(await prepareAllMyChannels(operator, channels, { channelMembers: memberships, isCRTEnabled: false })),
    prepareCategoriesAndCategoriesChannels(operator, categories),
  ]);
  await operator.batchRecords(records.flat(), 'storeAllMyChannels');
}
