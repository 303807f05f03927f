import { useEffect, useReducer } from 'react';
import type { OnDemand } from '@/utils/async/on_demand';

/** Gives what is loaded already at the first draw. Otherwise it gives nothing, loads, and draws again. */
export function useOnDemand<Value>(part: OnDemand<Value> | undefined) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const value = part?.value;
  useEffect(() => {
    if (value === undefined) void part?.load().then(redraw);
  }, [part, value]);
  return value;
}
