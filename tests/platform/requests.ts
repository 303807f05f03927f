import { getOrCreateAPIClient } from '@platform/http/api_client';
import { Cookies } from '@platform/http/cookies';
import type { Block } from './Block';

const withMetrics = { sessionConfiguration: { collectMetrics: true } };

export const requests: Block = {
  title: 'Requests',
  actions: {
    Ping: async (serverUrl) => {
      const { client } = await getOrCreateAPIClient(serverUrl, { configuration: withMetrics });
      return client.get('/api/v4/system/ping', { timeoutInterval: 5000 });
    },
    Cookies: (serverUrl) => Cookies.get(serverUrl),
  },
};
