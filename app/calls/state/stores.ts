/** Everything the app knows about calls. After each start it is loaded from the servers, not from the database. */

import {
  type CallPlace,
  type CurrentCall,
  DefaultCallsConfig,
  DefaultCallsState,
  DefaultGlobalCallsState,
  DefaultIncomingCalls,
  isAt,
} from '@/calls/utils/records';
import { appStore, keyedStore } from '@/state/store';
import { resetChannelsWithCalls } from './channels_with_calls';
import { resetNotices } from './notices';

const calls = keyedStore(DefaultCallsState);
const config = keyedStore(DefaultCallsConfig);
const flags = appStore(DefaultGlobalCallsState);
const incoming = appStore(DefaultIncomingCalls);
const current = appStore<CurrentCall | null>(null);

export const { get: getCallsState, set: setCallsState, observe: observeCallsState } = calls;
export const { get: getCallsConfig, set: setCallsConfig, observe: observeCallsConfig } = config;
export const { get: getGlobalCallsState, set: setGlobalCallsState, observe: observeGlobalCallsState } = flags;
export const { get: getIncomingCalls, set: setIncomingCalls, observe: observeIncomingCalls } = incoming;
export const { get: getCurrentCall, set: setCurrentCall, observe: observeCurrentCall } = current;

/** Undefined unless this device is in the call at that place, or joins it. */
export function getCurrentCallIn(place: CallPlace): CurrentCall | undefined {
  const call = getCurrentCall();
  return call && isAt(call, place) ? call : undefined;
}

/** Forgets a server's calls and their configuration. */
export function resetServerCalls(serverUrl: string): void {
  for (const reset of [calls.reset, config.reset, resetChannelsWithCalls]) reset(serverUrl);
}

/** @internal */
export function resetCallsStores(): void {
  for (const store of [calls, config, flags, incoming, current]) store.reset();
  resetChannelsWithCalls();
  resetNotices();
}
