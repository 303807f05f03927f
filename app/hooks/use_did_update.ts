import { type DependencyList, type EffectCallback, useEffect, useRef } from 'react';

/** An effect for changes of the listed values, not for their first ones. */
export function useDidUpdate(effect: EffectCallback, values: DependencyList): void {
  const known = useRef<DependencyList>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the caller lists the values.
  useEffect(() => {
    const before = known.current;
    known.current = values;
    const isChanged = before?.some((value, index) => !Object.is(value, values[index]));
    return isChanged ? effect() : undefined;
  }, [...values]);
}
