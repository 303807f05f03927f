/** What actions ask of calls, which load later and register themselves. Until then there are none. */
import type { GroupLabel } from '@/client/rest/metrics';
import type { WebSocketMessage } from '@/types/websocket';

export interface Calls {
  /** Loads what goes on in all channels of a server. */
  loadConfigAndCalls(serverUrl: string, userId: string, groupLabel?: GroupLabel): void;
  loadCallForChannel(serverUrl: string, channelId: string): void;
  /** The call that this device is in. */
  getCurrentCall(): { serverUrl: string; channelId: string } | undefined;
  leaveCall(reason?: Error): void;
  /** Gets every event that nobody else handles. */
  handleCallEvent(serverUrl: string, message: WebSocketMessage): void;
}

let calls: Calls | undefined;

export function registerCalls(registered: Calls | undefined) {
  calls = registered;
}

export const loadConfigAndCalls: Calls['loadConfigAndCalls'] = (...of) => calls?.loadConfigAndCalls(...of);
export const loadCallForChannel: Calls['loadCallForChannel'] = (...of) => calls?.loadCallForChannel(...of);
export const getCurrentCall: Calls['getCurrentCall'] = () => calls?.getCurrentCall();
export const leaveCall: Calls['leaveCall'] = (reason) => calls?.leaveCall(reason);
export const handleCallEvent: Calls['handleCallEvent'] = (...of) => calls?.handleCallEvent(...of);

/** Leaves the call that this device is in, if it is in that channel. */
export function leaveCallIn(serverUrl: string, channelId: string, reason: Error) {
  const call = getCurrentCall();
  if (call?.serverUrl === serverUrl && call.channelId === channelId) leaveCall(reason);
}
