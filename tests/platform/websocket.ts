import { getOrCreateWebSocketClient } from '@platform/websocket/websocket_connection';
import type { Block } from './Block';

export const websocket: Block = {
  title: 'Websocket',
  actions: {
    /** After this the block's answer is always the last event. */
    Open: async (url, tell) => {
      const { client } = await getOrCreateWebSocketClient(url, { timeoutInterval: 5000 });
      client.onOpen(() => tell('open'));
      client.onMessage(({ message }) => tell(message));
      client.onClose(({ message }) => tell(`closed: ${message.code} ${message.reason}`));
      client.open();
      return 'opening';
    },
  },
};
