import { loadOnce } from '@platform/device/load_patiently';
import { refreshWebsocketAddress } from '@/actions/remote/system';
import { getCallServer } from '@/calls/calls';
import type { ConnectionWork } from '@/managers/server_link';

const loadEvents = loadOnce(() => import('./events'));
const loadReconnect = () => import('@/actions/remote/entry/reconnect');

/**
 * What the websocket manager calls for connections and events. It is passed to the manager at the start, and its
 * modules load on first use.
 */
export const connectionWork: ConnectionWork = {
  handleWebSocketEvent: async (...of) => (await loadEvents()).handleWebSocketEvent(...of),
  handleFirstConnect: async (...of) => (await loadReconnect()).handleFirstConnect(...of),
  handleReconnect: async (...of) => (await loadReconnect()).handleReconnect(...of),
  fetchStatusByIds: async (...of) => (await import('@/actions/remote/status')).fetchStatusByIds(...of),
  refreshWebsocketAddress,
  setCurrentUserStatus: async (...of) => (await import('@/actions/local/user')).setCurrentUserStatus(...of),
  getCallServer,
};
