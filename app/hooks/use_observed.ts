import { type DependencyList, useEffect, useState } from 'react';
import type { Observable } from 'rxjs';
import { emptyFunction } from '@/utils/general';

/**
 * The newest value of a stream, for a hook that can't wait to be drawn as `withObservables` does. It is `fallback` at
 * first and without a stream. A stream that fails, as all of a database do at a logout, leaves its last value.
 */
export function useObserved<Value>(
  observe: () => Observable<Value> | undefined,
  dependencies: DependencyList,
  { fallback }: { fallback: Value },
): Value {
  const [value, setValue] = useState(fallback);
  useEffect(() => {
    const subscription = observe()?.subscribe({ next: setValue, error: emptyFunction });
    if (!subscription) setValue(fallback);
    return () => subscription?.unsubscribe();
    // biome-ignore lint/correctness/useExhaustiveDependencies: the caller's dependencies say which stream it is.
  }, dependencies);
  return value;
}
