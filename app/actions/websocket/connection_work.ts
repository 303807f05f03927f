import { loadOnce } from '@platform/device/load_patiently';
import { whenSeen } from '@platform/navigation/whole_view';
import { attempt } from '@/actions/attempt';
import { isRefusedSession } from '@/actions/remote/logout';
import { refreshWebsocketAddress } from '@/actions/remote/system';
import { getCallServer } from '@/calls/calls';
import type { ConnectionWork } from '@/managers/server_link';
import type { ApiUser } from '@/types/user';

/**
 * Loads code once the screens are seen. At a start, they are drawn from stored data first: the connection is made
 * meanwhile, but its events are handled only after that.
 */
const onceSeen = <Code>(load: () => Promise<Code>) => whenSeen().then(load);

const loadEvents = loadOnce(() => onceSeen(() => import('./events')));
const loadReconnect = () => onceSeen(() => import('@/actions/remote/entry/reconnect'));
const loadStatus = () => onceSeen(() => import('@/actions/remote/status'));

/** Doesn't repeat a failed request, since only a quick answer counts. */
async function isSessionOver(serverUrl: string) {
  const { error } = await attempt('error on isSessionOver', serverUrl, ({ client }) =>
    client.doFetch<ApiUser>(client.getUserRoute('me'), { method: 'get', noRetry: true }),
  );
  return isRefusedSession(error);
}

/**
 * What the websocket manager calls for connections and events. It is passed to the manager at the start, and its
 * modules load on first use.
 */
export const connectionWork: ConnectionWork = {
  handleWebSocketEvent: async (...of) => (await loadEvents()).handleWebSocketEvent(...of),
  handleFirstConnect: async (...of) => (await loadReconnect()).handleFirstConnect(...of),
  handleReconnect: async (...of) => (await loadReconnect()).handleReconnect(...of),
  fetchStatusByIds: async (...of) => (await loadStatus()).fetchStatusByIds(...of),
  removeEndedStatuses: async (...of) => (await import('@/actions/local/user')).removeEndedStatuses(...of),
  refreshWebsocketAddress,
  isSessionOver,
  setCurrentUserStatus: async (...of) => (await import('@/actions/local/user')).setCurrentUserStatus(...of),
  getCallServer,
};
