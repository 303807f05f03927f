import { type DependencyList, type EffectCallback, useEffect, useRef } from 'react';

/** Runs `effect` when one of `values` changes, but not after the first rendering. */
export function useDidUpdate(effect: EffectCallback, values: DependencyList): void {
  const known = useRef<DependencyList>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the caller lists `values`.
  useEffect(() => {
    const before = known.current;
    known.current = values;
    const isChanged = before?.some((value, index) => !Object.is(value, values[index]));
    return isChanged ? effect() : undefined;
  }, [...values]);
}
