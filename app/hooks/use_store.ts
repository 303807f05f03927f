import { useCallback, useSyncExternalStore } from 'react';
import type { Observable } from 'rxjs';
import type { KeyedStore } from '@/state/store';

/** Reads a value that isn't stored. The component is rendered again when `get` gives another one after a change. */
export function useStore<Value>(
  get: (key: string) => Value,
  observe: (key: string) => Observable<unknown>,
  key = '',
): Value {
  const subscribe = useCallback(
    (onChange: () => void) => {
      const subscription = observe(key).subscribe(onChange);
      return () => subscription.unsubscribe();
    },
    [observe, key],
  );
  return useSyncExternalStore(subscribe, () => get(key));
}

/** Like `useState`, but the value outlives the component. All that name the same key share it. */
export function useKept<Value>({ get, set, observe }: KeyedStore<Value>, key: string) {
  const change = useCallback((value: Value) => set(key, value), [set, key]);
  return [useStore(get, observe, key), change] as const;
}
