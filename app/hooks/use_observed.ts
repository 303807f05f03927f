import { type DependencyList, useEffect, useState } from 'react';
import type { Observable } from 'rxjs';
import { emptyFunction } from '@/utils/general';

/**
 * Returns the newest value of a stream, and `fallback` before the first one or without a stream. Unlike
 * `withObservables` it doesn't delay the first rendering. After an error, which all streams of a database have at a
 * logout, the last value stays.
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
    // biome-ignore lint/correctness/useExhaustiveDependencies: `dependencies` say which stream it is.
  }, dependencies);
  return value;
}
