/** The stores of calls, for components. Each redraws whenever its store is set. */
import { useCallback, useSyncExternalStore } from 'react';
import type { Observable } from 'rxjs';
import { getChannelsWithCalls, observeChannelsWithCalls } from '@/calls/state/channels_with_calls';
import {
  getCallsConfig,
  getCurrentCall,
  getGlobalCallsState,
  getIncomingCalls,
  observeCallsConfig,
  observeCurrentCall,
  observeGlobalCallsState,
  observeIncomingCalls,
} from '@/calls/state/stores';

export const useCallsConfig = (serverUrl: string) => useStore(getCallsConfig, observeCallsConfig, serverUrl);

export const useChannelsWithCalls = (serverUrl: string) =>
  useStore(getChannelsWithCalls, observeChannelsWithCalls, serverUrl);

export const useGlobalCallsState = () => useStore(getGlobalCallsState, observeGlobalCallsState);

export const useIncomingCalls = () => useStore(getIncomingCalls, observeIncomingCalls);

/** Redraws only when what `pick` gives is another value, so `pick` must not build an object. */
export const useFromCurrentCall = <Value>(pick: (call: ReturnType<typeof getCurrentCall>) => Value) =>
  useStore(() => pick(getCurrentCall()), observeCurrentCall);

function useStore<Value>(
  get: (serverUrl: string) => Value,
  observe: (serverUrl: string) => Observable<unknown>,
  serverUrl = '',
): Value {
  const subscribe = useCallback(
    (onChange: () => void) => {
      const subscription = observe(serverUrl).subscribe(onChange);
      return () => subscription.unsubscribe();
    },
    [observe, serverUrl],
  );
  return useSyncExternalStore(subscribe, () => get(serverUrl));
}
