import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { isOpenedByEnter } from '@platform/react_native/press';
import { type RefObject, useEffect } from 'react';

/**
 * Gives the focus to what somebody who has opened a screen by Enter goes on with: the lower end of a channel or thread,
 * since all its posts would lie between, or the only field of a form.
 */
export function useFocusAfterEnter(target: RefObject<{ focus(): void } | null>) {
  const isInFront = useIsInFront();
  useEffect(() => {
    if (isOpenedByEnter() && isInFront()) target.current?.focus();
  }, [target, isInFront]);
}
