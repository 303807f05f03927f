import * as stored from '@platform/credentials/credentials';
import type { Block } from './Block';

export const credentials: Block = {
  title: 'Credentials',
  actions: {
    'Save a token': (serverUrl) => stored.set(serverUrl, 'token'),
    Get: (serverUrl) => stored.get(serverUrl),
    List: () => stored.list(),
    Remove: (serverUrl) => stored.remove(serverUrl),
  },
};
