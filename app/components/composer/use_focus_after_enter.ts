import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { isOpenedByEnter } from '@platform/react_native/press';
import { type RefObject, useEffect } from 'react';

/**
 * A channel that was opened by Enter takes the focus at its lower end: from its list or top, all its posts would lie
 * between.
 */
export function useFocusAfterEnter(target: RefObject<{ focus(): void } | null>, { isThread = false } = {}) {
  const isInFront = useIsInFront();
  useEffect(() => {
    if (!isThread && isOpenedByEnter() && isInFront()) target.current?.focus();
  }, [target, isThread, isInFront]);
}
