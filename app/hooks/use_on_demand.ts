import { useEffect, useReducer } from 'react';
import type { OnDemand } from '@/utils/async/on_demand';

/** Returns the value of `part` if it is loaded. Otherwise returns undefined, loads it, and renders again. */
export function useOnDemand<Value>(part: OnDemand<Value> | undefined) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const value = part?.value;
  useEffect(() => {
    if (value === undefined) void part?.load().then(redraw);
  }, [part, value]);
  return value;
}
