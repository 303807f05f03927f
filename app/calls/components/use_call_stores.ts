/** Hooks that read the stores of calls. The component is rendered again whenever the store is set. */
import { getChannelsWithCalls, observeChannelsWithCalls } from '@/calls/state/channels_with_calls';
import {
  getCallsConfig,
  getCallsState,
  getCurrentCall,
  getGlobalCallsState,
  getIncomingCalls,
  observeCallsConfig,
  observeCallsState,
  observeCurrentCall,
  observeGlobalCallsState,
  observeIncomingCalls,
} from '@/calls/state/stores';
import { useStore } from '@/hooks/use_store';

/** @public */
export const useCallsState = (serverUrl: string) => useStore(getCallsState, observeCallsState, serverUrl);

export const useCallsConfig = (serverUrl: string) => useStore(getCallsConfig, observeCallsConfig, serverUrl);

export const useChannelsWithCalls = (serverUrl: string) =>
  useStore(getChannelsWithCalls, observeChannelsWithCalls, serverUrl);

export const useGlobalCallsState = () => useStore(getGlobalCallsState, observeGlobalCallsState);

export const useIncomingCalls = () => useStore(getIncomingCalls, observeIncomingCalls);

/**
 * Reads one value of the current call, and renders only when it changes. `pick` must not create an object, since a new
 * object counts as a change.
 */
export const useCurrentCall = <Value>(pick: (call: ReturnType<typeof getCurrentCall>) => Value) =>
  useStore(() => pick(getCurrentCall()), observeCurrentCall);
