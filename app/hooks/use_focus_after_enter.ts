import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { focusBeneathAlert } from '@platform/navigation/use_returning_focus';
import { getLastKeyed, isOpenedByEnter } from '@platform/react_native/key_focus';
import { type RefObject, useEffect } from 'react';

/**
 * What was opened by Enter takes the focus, so that one hears it and goes on from there. A channel or thread takes it at
 * its lower end: from its list or top, all its posts would lie between. In a form with a single field, that takes it.
 * Beneath an alert it follows once that is answered, if by a key.
 */
export function useFocusAfterEnter(target: RefObject<{ focus(): void } | null>) {
  const isInFront = useIsInFront();
  useEffect(() => {
    if (!isOpenedByEnter()) return;
    return focusBeneathAlert(() => void (getLastKeyed() && isInFront() && target.current?.focus()));
  }, [target, isInFront]);
}
